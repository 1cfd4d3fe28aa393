/** Where the service keeps its pictures, videos and sounds. */
export interface MediaHosts {
  /** The service's web host, without "www." */
  readonly web: string
  /** The host of its own bucket in the object storage */
  readonly bucket: string
  /** The storage provider's domain, with the dot in front: every host below it is trusted */
  readonly storageSuffix: string
}

/** Until the settings say more, the only host that is surely ours is the one that the app itself came from. */
const known: MediaHosts = { web: globalThis.location?.hostname ?? '', bucket: '', storageSuffix: '' }

function parseAddress(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined
}

export function isOwnMediaHost(address: string, hosts: MediaHosts = known): boolean {
  const host = parseAddress(address)?.hostname ?? ''
  if (host === '') return false
  if ([hosts.web, `www.${hosts.web}`, hosts.bucket].includes(host)) return true
  return hosts.storageSuffix !== '' && host.endsWith(hosts.storageSuffix)
}

export type PictureVariant = 'thumb' | 'medium'

/** The address of a smaller copy, which the object storage keeps beside each picture; nothing when there is none. */
export function variantUrl(address: string, variant: PictureVariant, hosts?: MediaHosts): string | undefined {
  const trimmed = address.trim()
  const url = parseAddress(trimmed)
  if (!url || !/^https?:$/.test(url.protocol) || trimmed.includes('?')) return undefined
  if (!isOwnMediaHost(trimmed, hosts) || !/\.(jpe?g|png|webp)$/i.test(trimmed)) return undefined
  return `${trimmed}.${variant}.jpg`
}

/** Answers name pictures by full address or by a path on the service. */
export function resolveMediaUrl(text: string, base: string = globalThis.location?.origin ?? ''): string {
  const trimmed = text.trim()
  if (trimmed === '' || /^(https?:\/\/|data:)/.test(trimmed)) return trimmed
  return URL.canParse(trimmed, base) ? new URL(trimmed, base).href : trimmed
}
