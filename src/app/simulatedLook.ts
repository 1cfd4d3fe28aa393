const PREFIXES = [
  '/simPhone',
  '/dezIV',
  '/simGomoku',
  '/simTurtleSoup',
  '/simUndercover',
  '/simDavinci',
  '/simDate',
  '/simTimeMail',
  '/simMicro',
]
const PATHS = ['/simManageAgent', '/simCreateQQ', '/globalSetting']

/** Whether a page belongs to the simulated phone, whose apps have a look of their own. */
export const isSimulatedAppPath = (path: string): boolean =>
  PATHS.includes(path) || PREFIXES.some((prefix) => path.startsWith(prefix))
