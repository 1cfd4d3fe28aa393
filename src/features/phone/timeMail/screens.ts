/*
 * Maps the three routes of the feature to pages whose code is imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simTimeMail': lazyScreen(() => import('./mailbox/PostOfficePage')),
  '/simTimeMailCompose': lazyScreen(() => import('./desk/LetterWritingPage')),
  '/simTimeMailLetter/:letterId': lazyScreen(() => import('./letter/LetterPage')),
} satisfies Screens
