import { shallowRef } from 'vue'

interface Notice {
  readonly title: string
  readonly text: string
}

/** What the trainee has yet to read. */
export const notices = shallowRef<readonly Notice[]>([])

/** Says something that must not be missed: it stays until "Ok", whatever screen comes. */
export function showNotice(title: string, text: string) {
  notices.value = [...notices.value, { title, text }]
}

export function closeNotice() {
  notices.value = notices.value.slice(1)
}
