import { settings } from '../settings'

/** Lets a worker keep the pictures that the app shows. Without it, as on pages without TLS, they simply load. */
export async function keepPictures() {
  if (!import.meta.env.PROD || !navigator.serviceWorker) return
  const hosts = new URLSearchParams({ api: settings.apiBaseUrl })
  for (const host of settings.mediaHosts) hosts.append('media', host)
  await navigator.serviceWorker.register(`/pictureWorker.js?${hosts}`).catch(console.debug)
}
