const APP = document.title

/**
 * The screen's heading names the page, and takes the focus, so that a screen reader tells of the new screen. Before Ionic
 * has drawn the bar around it, in the next frame, it cannot have the focus.
 */
export function announce(heading: HTMLElement | null | undefined, title = '') {
  document.title = title ? `${title} – ${APP}` : APP
  if (!heading) return
  heading.tabIndex = -1
  requestAnimationFrame(() => heading.focus({ preventScroll: true }))
}
