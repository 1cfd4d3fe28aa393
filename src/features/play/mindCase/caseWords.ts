import { typedLines } from '@/shared/talk/typedLines'

/** In characters as people see them. */
export const LONGEST_STATEMENT = 160

/** What the user will say of their memory, for each game. */
export const statementDrafts = typedLines('mind case')

/** Where a question that never got through waits for the next opening of its sheet. */
export const questionPlace = (sessionId: string, isSecret: boolean) =>
  `mind case ${sessionId} ${isSecret ? 'whisper' : 'question'}`
