import type { OutboxEntry } from '@/shared/outbox'

/*
 * The turn that stands on a page before its save holds it:
 *
 *   read         this page reads its scene, and hears by itself how that ends
 *   awaited      no clear answer came, and the outbox finds out; until then nothing else can be sent
 *   undelivered  it can be repeated or taken back; it may still turn out that the service has it
 *   refused      it can be repeated or taken back
 */
export interface OpenTurn {
  /** The id of its request. */
  readonly id: string
  readonly stage: 'read' | 'awaited' | 'undelivered' | 'refused'
}

/** What the outbox tells of the save that is on the page. */
export interface TurnNews {
  /** The newest turn that is open there: also one that was sent before this page opened, or from another one. */
  readonly entry: Pick<OutboxEntry, 'id' | 'state'> | undefined
  /** The save holds that one with its scene. */
  readonly isPlayed: boolean
  /** The turn on the page is still open in the outbox. */
  readonly isOpen: boolean
  /** No other page lies above this one with the same save. */
  readonly isUppermost: boolean
}

export type TurnDeed =
  | 'nothing'
  /** It was played after all: the save is loaded with its scene. */
  | 'reload'
  /** The outbox hears that the save has it. */
  | 'confirm'
  /** The turn is shown as one that is on its way. */
  | 'await'
  /** The turn is shown as one that can be repeated. */
  | 'offer'
  /** The words go back into the input. */
  | 'giveBack'

/** What a page does when the outbox has news. */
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
      // the page above gives them back, where the user can see them
      return isOffered || !isUppermost ? 'nothing' : 'giveBack'
    case 'returned':
      return 'nothing'
  }
}
