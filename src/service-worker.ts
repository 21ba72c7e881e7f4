import { setCacheNameDetails } from 'workbox-core'
import { addPlugins, cleanupOutdatedCaches, createHandlerBoundToURL, precacheAndRoute } from 'workbox-precaching'
import { NavigationRoute, registerRoute } from 'workbox-routing'
import { isStored } from '@/platform/files/paths'
import { respond } from '@/platform/files/serve'
import { askForRoom } from '@/platform/room'

declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: Parameters<typeof precacheAndRoute>[0] }

for (const method of ['GET', 'HEAD'] as const) {
  registerRoute(
    ({ url, sameOrigin }) => sameOrigin && isStored(url.pathname),
    ({ request }) => respond(request),
    method,
  )
}

/** What the browser itself has kept saves a way, but for a file of another version: that would come again and again. */
async function passOverWrongFile({ request }: { request: Request }) {
  if (request.cache !== 'default') return request
  const isRight = await fetch(request, { cache: 'only-if-cached', mode: 'same-origin' }).then(
    ({ ok }) => ok,
    () => false,
  )
  return isRight ? request : new Request(request, { cache: 'reload' })
}

/** Other pages of the same address have no engine. */
const isAppOpen = async () =>
  (await self.clients.matchAll({ includeUncontrolled: true })).some(({ url }) =>
    url.startsWith(self.registration.scope),
  )

let room: Promise<boolean> | undefined

/** A new version's file that finds no room can cost all that the app has stored. The engine can try it unharmed. */
async function makeSureOfRoom({ request, event }: { request: Request; event?: ExtendableEvent }) {
  if (event?.type !== 'install') return request
  room ??= askForRoom(isAppOpen)
  if (!(await room)) throw new Error('The phone’s storage is full')
  return request
}

/**
 * A browser can lose a file when the phone is full. To store it again would fail then, too: the app would not open, and the
 * browser could delete all that it has stored. So a file that is missing is only passed on.
 */
const storeOnlyAtInstallation = async ({ event, response }: { event?: ExtendableEvent; response: Response }) =>
  event?.type === 'install' ? response : null

// Older clients did not check what they kept, under another name.
setCacheNameDetails({ precache: 'precache-checked' })
addPlugins([
  { requestWillFetch: makeSureOfRoom },
  { requestWillFetch: passOverWrongFile, cacheWillUpdate: storeOnlyAtInstallation },
])
precacheAndRoute(self.__WB_MANIFEST)
cleanupOutdatedCaches()
registerRoute(new NavigationRoute(createHandlerBoundToURL('index.html')))

/** The first visit can go on offline. */
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

/** Where the version at work cannot start, nothing is lost when the next one takes over. */
self.addEventListener('message', ({ data }) => data === 'takeOver' && self.skipWaiting())
