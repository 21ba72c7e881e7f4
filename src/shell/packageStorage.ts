const OWNER = 'trainee'

/**
 * Packages run at the client's own address, where some keep a trainee's place in the browser's storage. The next trainee
 * finds it empty, also when the phone ended the app after the logout. The client has nothing else there.
 */
export function claimPackageStorage(userId: number) {
  for (const storage of [localStorage, sessionStorage]) {
    if (storage.getItem(OWNER) === String(userId)) continue
    storage.clear()
    storage.setItem(OWNER, String(userId))
  }
}

/** Somebody has logged in here before. A package can have emptied the storage since, so that only a yes is certain. */
export const isClaimed = () => localStorage.getItem(OWNER) !== null
