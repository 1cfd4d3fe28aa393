import { settings } from '../settings'

/**
 * Starts the service worker that caches pictures. Without it, as on pages without TLS, pictures just load from the
 * network.
 */
export async function keepPictures() {
  if (!import.meta.env.PROD || !navigator.serviceWorker) return
  const hosts = new URLSearchParams({ api: settings.apiBaseUrl })
  for (const host of settings.mediaHosts) hosts.append('media', host)
  await navigator.serviceWorker.register(`/pictureWorker.js?${hosts}`).catch(console.debug)
}
