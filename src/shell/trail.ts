import { onMounted, onUnmounted, type ShallowRef, watch } from 'vue'

/** An ellipsis takes the place of whole letters. What is left of the last one would stand as a hole before the arrow. */
function closeUp(link: HTMLElement) {
  link.style.maxWidth = ''
  const room = link.clientWidth
  const text = link.firstChild
  const pen = document.createElement('canvas').getContext('2d')
  if (!(text instanceof Text) || !pen || link.scrollWidth <= room) return
  pen.font = getComputedStyle(link).font
  const dots = pen.measureText('…').width
  const letters = document.createRange()
  letters.selectNodeContents(text)
  const width = () => letters.getBoundingClientRect().width + dots
  while (letters.endOffset && width() > room) letters.setEnd(text, letters.endOffset - 1)
  link.style.maxWidth = `${Math.ceil(width())}px`
}

/** Keeps the steps of a trail close together, also when the phone is turned or the last step gets another name. */
export function useCloseSteps(trail: Readonly<ShallowRef<HTMLElement | null>>, here: () => string) {
  const closeAll = () => trail.value?.querySelectorAll('a').forEach(closeUp)
  const observer = new ResizeObserver(closeAll)
  onMounted(() => trail.value && observer.observe(trail.value))
  onUnmounted(() => observer.disconnect())
  watch(here, closeAll, { flush: 'post' })
}
