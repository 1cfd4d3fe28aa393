import type { Look } from '@/core/router'

const GAMES_AND_DATES = ['/simGomoku', '/simTurtleSoup', '/simUndercover', '/simDavinci', '/simDate']
const CALLS = ['/simPhoneOutgoingCall', '/simPhoneAiCall', '/dezIVAiCall']
/** These pages are always dark, and so is everything that opens above them. */
const DARK = [...GAMES_AND_DATES, ...CALLS]
const PREFIXES = ['/simPhone', '/dezIV', '/simTimeMail', '/simMicro', ...GAMES_AND_DATES]
const PATHS = ['/simManageAgent', '/simCreateQQ', '/globalSetting']

/** Whether a page belongs to the simulated phone, whose apps have their own look. */
export const isSimulatedAppPath = (path: string): boolean =>
  PATHS.includes(path) || PREFIXES.some((prefix) => path.startsWith(prefix))

export function findRouteLook(path: string): Look | undefined {
  if (!isSimulatedAppPath(path)) return undefined
  return DARK.some((prefix) => path.startsWith(prefix)) ? 'dark' : 'phone'
}
