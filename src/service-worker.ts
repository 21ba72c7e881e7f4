import { cleanupOutdatedCaches, createHandlerBoundToURL, precacheAndRoute } from 'workbox-precaching'
import { NavigationRoute, registerRoute } from 'workbox-routing'
import { respond } from '@/platform/files/serve'

declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: Parameters<typeof precacheAndRoute>[0] }

const FILES = /^\/TARVO\/files\//

for (const method of ['GET', 'HEAD'] as const) {
  registerRoute(
    ({ url, sameOrigin }) => sameOrigin && FILES.test(url.pathname),
    ({ request }) => respond(request),
    method,
  )
}

precacheAndRoute(self.__WB_MANIFEST)
cleanupOutdatedCaches()
registerRoute(new NavigationRoute(createHandlerBoundToURL('index.html'), { denylist: [/^\/screenservices/] }))

/** A new version waits until the page asks for it at a start, and stays away from windows that are at work. */
async function takeOver(): Promise<boolean> {
  const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  const isAlone = windows.filter((window) => window.frameType !== 'nested').length <= 1
  if (isAlone) await self.skipWaiting()
  return isAlone
}

self.addEventListener('message', (event) => {
  if (event.data?.type === 'TAKE_OVER') event.waitUntil(takeOver().then((done) => event.ports[0]?.postMessage(done)))
})

/** The first visit can go on offline. */
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))
