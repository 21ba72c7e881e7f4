interface Connection {
  readonly type?: string
}

/** "wifi", "cellular", "none", …; "unknown" where the browser does not tell, which counts as online. */
export function networkType(): string {
  if (!navigator.onLine) return 'none'
  return (navigator as { connection?: Connection }).connection?.type ?? 'unknown'
}

export const isOnline = () => networkType() !== 'none'
