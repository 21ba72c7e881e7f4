/** How far down a finger has to come before the header does. */
const MARGIN = 60
const STEPS = ['hide-big-header', 'header-on-scroll']

/** Takes a header that may hide out of the way in two steps while a finger pushes its screen up, and brings it back. */
export function init(wrapperId: string) {
  const header = document.getElementById(wrapperId)
  const content = header?.parentElement?.querySelector<HTMLElement>('.content')
  if (!header?.classList.contains('hide') || !content) return
  let startY = 0
  let stepper = 0

  const pageY = ({ touches }: TouchEvent) => touches[0]?.pageY ?? startY
  const follow = (event: TouchEvent) => {
    const y = pageY(event)
    if (y < startY && stepper < STEPS.length) header.classList.add(STEPS[stepper++] as string)
    else if (y > startY + MARGIN && stepper > 0) header.classList.remove(STEPS[--stepper] as string)
  }
  content.addEventListener(
    'touchstart',
    (event) => {
      startY = pageY(event)
    },
    { passive: true },
  )
  content.addEventListener('touchmove', follow, { passive: true })
}
