/** Pictures and sounds that ship with the app, in the folder `assets` beside this file. */
const files = import.meta.glob<string>('./assets/**/*.*', { eager: true, import: 'default', query: '?url&no-inline' })

const stemOf = (path: string) => path.replace(/^(\.\/)?assets\//, '').replace(/\.[^./]+$/, '')

const urls = new Map(Object.entries(files).map(([path, url]) => [stemOf(path), url]))

/**
 * The address of a shipped file, named as records of the service name it: "assets/images/titles/veteran-player.png".
 * The ending doesn't count, so that a drawing can stand in for a photograph. Nothing when there is no such file.
 */
export function assetUrl(path: string): string | undefined {
  const url = urls.get(stemOf(path.trim()))
  // in full, or it would pass for a path on the service
  return url && new URL(url, import.meta.url).href
}
