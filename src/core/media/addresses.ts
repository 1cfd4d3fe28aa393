import { type Settings, settings } from '../settings'

type Hosts = Pick<Settings, 'apiBaseUrl' | 'mediaHosts'>

const hostOf = (address: string): string => (URL.canParse(address) ? new URL(address).hostname : '')

/** Whether a file is on the service's own host or in its storage. A media host ".x.com" includes all its subdomains. */
export function isOwnMediaHost(address: string, { apiBaseUrl, mediaHosts }: Hosts = settings): boolean {
  const host = hostOf(address)
  if (host === '') return false
  const withoutWww = (name: string) => name.replace(/^www\./, '')
  if (withoutWww(host) === withoutWww(hostOf(apiBaseUrl))) return true
  return mediaHosts.some((own) => (own.startsWith('.') ? host.endsWith(own) : host === own))
}

export type PictureVariant = 'thumb' | 'medium'

/** The address of a smaller copy, which the object storage keeps beside each picture. Undefined for other pictures. */
export function variantUrl(address: string, variant: PictureVariant, hosts?: Hosts): string | undefined {
  const trimmed = address.trim()
  if (!/^https?:/i.test(trimmed) || trimmed.includes('?')) return undefined
  if (!isOwnMediaHost(trimmed, hosts) || !/\.(jpe?g|png|webp)$/i.test(trimmed)) return undefined
  return `${trimmed}.${variant}.jpg`
}

/** The full address of a picture. In answers it may be a path on the service. */
export function resolveMediaUrl(text: string, base = settings.apiBaseUrl): string {
  const trimmed = text.trim()
  if (trimmed === '' || /^(https?:\/\/|data:)/.test(trimmed)) return trimmed
  return URL.canParse(trimmed, base) ? new URL(trimmed, base).href : trimmed
}

/** The addresses to try for a picture, the smaller copy first, which may be missing. Empty without a picture. */
export function pictureAddresses(src: string, variant?: PictureVariant): readonly string[] {
  const stored = resolveMediaUrl(src)
  const smaller = variant && variantUrl(stored, variant)
  return smaller ? [smaller, stored] : stored ? [stored] : []
}
