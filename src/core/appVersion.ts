import { version } from '../../package.json'

/** The version of this build, as the service counts them. */
export const appVersion: string = version

/** "1.10.0+45" is 1, 10 and 0; what isn't a whole number counts as 0. */
const partsOf = (text: string) =>
  (text.split('+')[0] ?? '').split('.').map((part) => (/^\d+$/.test(part.trim()) ? Number(part) : 0))

export function isVersionBelow(text: string, minimum: string): boolean {
  const [own, wanted] = [partsOf(text), partsOf(minimum)]
  for (let index = 0; index < Math.max(own.length, wanted.length); index++) {
    const difference = (own[index] ?? 0) - (wanted[index] ?? 0)
    if (difference !== 0) return difference < 0
  }
  return false
}
