import type { OutboxEntry } from '@/shared/outbox'

/*
 * The states of a turn that is visible on a page but not in its save yet:
 *
 *   read         the page is reading the scene, and notices by itself how it ends
 *   awaited      there was no clear answer, and the outbox is looking for one; nothing can be sent until then
 *   undelivered  the user can repeat it or take it back, but the service may still have received it
 *   refused      the user can repeat it or take it back
 */
export interface OpenTurn {
  /** The id of its request. */
  readonly id: string
  readonly stage: 'read' | 'awaited' | 'undelivered' | 'refused'
}

/** What the outbox knows about the save on the page. */
export interface TurnNews {
  /** The newest open turn of this save. It may have been sent before this page was opened, or from another page. */
  readonly entry: Pick<OutboxEntry, 'id' | 'state'> | undefined
  /** The save contains that turn with its scene. */
  readonly isPlayed: boolean
  /** The turn on the page is still open in the outbox. */
  readonly isOpen: boolean
  /** There is no newer page with the same save. */
  readonly isUppermost: boolean
}

export type TurnDeed =
  | 'nothing'
  /** The turn was played after all: load the save with its scene. */
  | 'reload'
  /** Tell the outbox that the save contains the turn. */
  | 'confirm'
  /** Show the turn as being sent. */
  | 'await'
  /** Show the turn as failed, so that the user can repeat it. */
  | 'offer'
  /** Put the text back into the input. */
  | 'giveBack'

/** Decides what a page does when the outbox has changed. */
export function answerNews(turn: OpenTurn | undefined, { entry, isPlayed, isOpen, isUppermost }: TurnNews): TurnDeed {
  if (turn?.stage === 'read') return 'nothing'
  const isUnsure = turn?.stage === 'awaited' || turn?.stage === 'undelivered'
  if (isUnsure && !isOpen) return 'reload'
  if (!entry) return 'nothing'
  if (isPlayed) return 'confirm'
  const isOffered = turn?.id === entry.id && turn.stage !== 'awaited'
  switch (entry.state) {
    case 'sending':
    case 'doubtful':
      return turn?.stage === 'awaited' ? 'nothing' : 'await'
    case 'undelivered':
      return isOffered ? 'nothing' : 'offer'
    case 'refused':
      // the newest page gives the text back, where the user can see it
      return isOffered || !isUppermost ? 'nothing' : 'giveBack'
    case 'returned':
      return 'nothing'
  }
}
