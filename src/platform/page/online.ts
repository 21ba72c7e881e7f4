import { shallowRef } from 'vue'
import { isOnline } from '../network'

/** Whether the phone is online. The page's connection keeps it up to date. */
export const online = shallowRef(isOnline())
