import { shallowRef } from 'vue'

interface Notice {
  readonly title: string
  readonly text: string
}

/** What the trainee has yet to read. */
export const notices = shallowRef<readonly Notice[]>([])

/** Says something that must not be missed: it stays until "Ok", whatever screen comes. Twice the same is said once. */
export function showNotice(title: string, text: string) {
  if (notices.value.some((notice) => notice.title === title && notice.text === text)) return
  notices.value = [...notices.value, { title, text }]
}

export function closeNotice() {
  notices.value = notices.value.slice(1)
}
