import type { Look } from '@/core/router'

/** Games and dates are always dark, and so is everything that opens above them. */
const DARK = ['/simGomoku', '/simTurtleSoup', '/simUndercover', '/simDavinci', '/simDate']
const PREFIXES = ['/simPhone', '/dezIV', '/simTimeMail', '/simMicro', ...DARK]
const PATHS = ['/simManageAgent', '/simCreateQQ', '/globalSetting']

/** Whether a page belongs to the simulated phone, whose apps have their own look. */
export const isSimulatedAppPath = (path: string): boolean =>
  PATHS.includes(path) || PREFIXES.some((prefix) => path.startsWith(prefix))

export function findRouteLook(path: string): Look | undefined {
  if (!isSimulatedAppPath(path)) return undefined
  return DARK.some((prefix) => path.startsWith(prefix)) ? 'dark' : 'phone'
}
