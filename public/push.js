// Runs inside the service worker. A push message is JSON: { title, body, payload }; the payload goes to the
// app when the user taps the notice.
self.addEventListener('push', (event) => {
  const { title = 'Velmora', body = '', payload } = event.data?.json() ?? {}
  const shown = self.registration.showNotification(title, {
    body,
    icon: 'icon-192.png',
    data: payload,
  })
  event.waitUntil(shown)
})

self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(openApp().then((app) => app?.postMessage({ pushTap: event.notification.data })))
})

async function openApp() {
  const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  // Pages that the app shows in a frame count as windows, too.
  const open = windows.find((client) => client.frameType === 'top-level')
  return open ? open.focus().catch(() => open) : self.clients.openWindow('./')
}
