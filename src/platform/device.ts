/** "phone", "tablet", or empty where the browser does not tell. */
export function deviceType(): string {
  const { userAgent } = navigator
  if (/iPad|Tablet/.test(userAgent) || /Android(?!.*Mobile)/.test(userAgent)) return 'tablet'
  return /Mobile/.test(userAgent) ? 'phone' : ''
}
