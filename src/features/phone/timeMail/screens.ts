import { later, type Screens } from '@/core/router'

export default {
  '/simTimeMail': later(() => import('./mailbox/PostOfficePage')),
  '/simTimeMailCompose': later(() => import('./desk/LetterWritingPage')),
  '/simTimeMailLetter/:letterId': later(() => import('./letter/LetterPage')),
} satisfies Screens
