import type { GomokuDialogue, GomokuMatch } from './gomokuMatch'

/** Removes what the agent does while speaking, which is written in brackets. */
export function cleanAgentLine(line: string): string {
  let depth = 0
  let said = ''
  for (const sign of line) {
    if ('(（'.includes(sign)) depth++
    else if (')）'.includes(sign)) depth = Math.max(0, depth - 1)
    else if (depth === 0) said += sign
  }
  return said
    .replace(/\s+/g, ' ')
    .replace(/^[，,。.!！?？;；:：、\s]+/, '')
    .trim()
}

export const textOfLine = ({ content, isAgents }: GomokuDialogue): string =>
  isAgents ? cleanAgentLine(content) : content.trim()

const UNWRITTEN = ['PENDING', 'PROCESSING', 'FAILED']

/** Whether the message is complete and contains a text. */
export const isReadable = (line: GomokuDialogue): boolean => !UNWRITTEN.includes(line.status) && textOfLine(line) !== ''

const CLOSING_TRIGGERS: Readonly<Record<string, string>> = {
  USER_WON: 'USER_WIN',
  AGENT_WON: 'AGENT_WIN',
  DRAW: 'DRAW',
  USER_RESIGNED: 'USER_RESIGN',
  DECLINED: 'INVITATION',
}

/** Returns the agent's newest message about the end of the match. */
export function findClosingLine({ status, dialogues }: Pick<GomokuMatch, 'status' | 'dialogues'>) {
  const trigger = CLOSING_TRIGGERS[status]
  return dialogues.findLast((line) => line.isAgents && line.trigger === trigger && isReadable(line))
}
