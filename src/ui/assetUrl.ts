/** Pictures and sounds that ship with the app, in the folder `assets` beside this file. */
const files = import.meta.glob<string>('./assets/**/*.*', { eager: true, import: 'default', query: '?url&no-inline' })

const stemOf = (path: string) => path.replace(/^(\.\/)?assets\//, '').replace(/\.[^./]+$/, '')

const urls = new Map(Object.entries(files).map(([path, url]) => [stemOf(path), url]))

/**
 * The address of a file that ships with the app, by the name that the service uses:
 * "assets/images/titles/veteran-player.png". The extension is ignored, so that a drawing can replace a photograph.
 * Undefined when there is no such file.
 */
export function assetUrl(path: string): string | undefined {
  const url = urls.get(stemOf(path.trim()))
  // as a full address, because paths are taken for files of the service
  return url && new URL(url, import.meta.url).href
}
