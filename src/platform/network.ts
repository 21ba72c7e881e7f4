interface Connection {
  readonly type?: string
}

/** "wifi", "cellular", "none", …; "unknown" where the browser does not tell, which counts as online. */
export function networkType(): string {
  if (!navigator.onLine) return 'none'
  return (navigator as { connection?: Connection }).connection?.type ?? 'unknown'
}

/** `GetNetworkStatus2`: both the connection and the browser have to say so. */
export const isOnline = () => networkType() !== 'none'

export const NETWORK_CHANGES = ['online', 'offline'] as const
export type NetworkChange = (typeof NETWORK_CHANGES)[number]

const changes = new EventTarget()

/** Only the page hears of changes from the browser: it tells the engine, whose parts listen here. */
export const tellNetworkChange = (change: NetworkChange) => changes.dispatchEvent(new Event(change))

export const onNetworkChange = (change: NetworkChange, listener: () => unknown) =>
  changes.addEventListener(change, listener)
