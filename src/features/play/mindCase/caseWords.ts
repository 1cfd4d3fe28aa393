import { typedLines } from '@/shared/talk/typedLines'

/** In visible characters. */
export const LONGEST_STATEMENT = 160

/** The user's unsent statement in each game. */
export const statementDrafts = typedLines('mind case')

/** The key in `unsavedTexts` for a question that couldn't be sent. The next opening of the sheet restores it. */
export const questionPlace = (sessionId: string, isSecret: boolean) =>
  `mind case ${sessionId} ${isSecret ? 'whisper' : 'question'}`
