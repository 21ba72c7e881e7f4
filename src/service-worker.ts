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

/** The first visit can go on offline. */
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))
