import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { EndingRank, StoryEnding, StoryGameState } from '@/shared/stories'
import { isFromUser, isOpeningLine, type StoryMessage } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import { EMPTY_STATE, type StoryState } from '../records/storyState'
import type { StoryTurnKind } from '../records/turns'
import type { SavesAnswer, SavesInput } from '../saves/savesList'
import type { StoryModelChoice } from './models'
import { createTurnAssembler, withoutStreaming } from './turnAssembler'

/** All that is needed to send a turn once more. */
export interface StoryTurn {
  readonly kind: StoryTurnKind
  readonly text: string
  readonly twistId?: string
  /** The character that it is addressed to. */
  readonly targetId?: string
}

export interface FailedStoryTurn extends StoryTurn {
  readonly requestId: string
  readonly errorText: string
}

export interface StoryPlayState {
  readonly conversationId: string
  readonly save: StorySave | undefined
  readonly progress: StoryState
  /** Oldest first. */
  readonly messages: readonly StoryMessage[]
  /** Chosen for sharing; when there are any, taps choose more. */
  readonly selectedIds: ReadonlySet<string>
  readonly models: readonly StoryModelChoice[]
  readonly chosenModelId: number
  readonly loading: boolean
  readonly loadError: string | undefined
  /** A scene is being written, or taken back. */
  readonly sending: boolean
  /** Another save is on its way to this page: until then nothing may go into this one. */
  readonly switching: boolean
  readonly openingPlaying: boolean
  readonly loadingOlder: boolean
  readonly hasOlder: boolean
  /** Only a tap asks for them again. */
  readonly olderFailed: boolean
  readonly scenicMode: boolean
  readonly targetResponderId: string | undefined
  readonly failedTurn: FailedStoryTurn | undefined
  /** Another one with each turn: what shows a turn's changes shows them anew. */
  readonly stateToken: string
}

export interface StoryQuestion {
  readonly title: string
  readonly body: string
  readonly label: string
}

/** What a story asks and shows over its page. */
export interface StoryStage {
  confirm(question: StoryQuestion): Promise<boolean>
  showEnding(ending: StoryEnding, rank: EndingRank | undefined): void
  openSaves(input: SavesInput): Promise<SavesAnswer>
  /** True when the user wants to play again. */
  showSettlement(ending: StoryEnding, game: StoryGameState | undefined, rank: EndingRank | undefined): Promise<boolean>
}

interface StoryView {
  focusInput(): void
  blurInput(): void
  scrollToEnd(): void
}

const NO_VIEW: StoryView = { focusInput() {}, blurInput() {}, scrollToEnd() {} }

const firstState = (conversationId: string): StoryPlayState => ({
  conversationId,
  save: undefined,
  progress: EMPTY_STATE,
  messages: [],
  selectedIds: new Set(),
  models: [],
  chosenModelId: 1,
  loading: true,
  loadError: undefined,
  sending: false,
  switching: false,
  openingPlaying: false,
  loadingOlder: false,
  hasOlder: true,
  olderFailed: false,
  scenicMode: false,
  targetResponderId: undefined,
  failedTurn: undefined,
  stateToken: '',
})

/** The state without what changes many times a second while a scene is written. */
export type StoryControls = Omit<StoryPlayState, 'messages'>

/** Answers the same object until something beside the lines is another. */
function keepControls() {
  let last: StoryPlayState | undefined
  return (now: StoryPlayState): StoryControls => {
    const before = last
    const names = Object.keys(now) as (keyof StoryPlayState)[]
    if (!before || names.some((name) => name !== 'messages' && now[name] !== before[name])) last = now
    return last ?? now
  }
}

/** Nothing new may begin. */
export const isBusy = ({ sending, openingPlaying, switching }: StoryControls): boolean =>
  sending || openingPlaying || switching

export const isGameSave = (save: StorySave | undefined): boolean => save?.cardType === 'GAME'

/** The turn whose scene can be written anew: the last that somebody else has spoken in. */
export const latestTurnId = ({ messages }: Pick<StoryPlayState, 'messages'>): string | undefined =>
  messages.findLast(
    (line) => !isFromUser(line) && !isOpeningLine(line) && !line.streaming && (line.turnId ?? '').trim() !== '',
  )?.turnId

/** A reload gives lines other ids: what was chosen for sharing stays chosen. */
function followSelection(
  selected: ReadonlySet<string>,
  before: readonly StoryMessage[],
  now: readonly StoryMessage[],
): ReadonlySet<string> {
  if (selected.size === 0) return selected
  const ids = new Set(now.map(({ id }) => id))
  const kept = before
    .filter(({ id }) => selected.has(id))
    .map((line) =>
      ids.has(line.id)
        ? line.id
        : now.findLast(({ senderType, content }) => senderType === line.senderType && content === line.content)?.id,
    )
  return new Set(kept.filter((id) => id !== undefined))
}

/** What the actions of one open story share. Only they write it. */
export function createPlayStore(page: Page, conversationId: string, stage: StoryStage) {
  const state = stateHolder(firstState(conversationId))
  const pickControls = keepControls()
  let view = NO_VIEW
  let generation = 0
  return {
    page,
    stage,
    state,
    controls: derivedHolder(() => pickControls(state.get()), [state]),
    input: stateHolder(''),
    assembler: createTurnAssembler(conversationId),

    view: (): StoryView => view,
    attachView(next: StoryView): () => void {
      view = next
      return () => {
        if (view === next) view = NO_VIEW
      }
    },

    /** Every load, every save that comes onto the page and the end of an opening begin a new one. */
    beginGeneration(): () => boolean {
      generation++
      return this.joinGeneration()
    },
    /** Asked after each wait by what belongs to the save that is on the page now. */
    joinGeneration(): () => boolean {
      const mine = generation
      return () => page.alive && mine === generation
    },

    setMessages(
      change: (messages: readonly StoryMessage[]) => readonly StoryMessage[],
      more?: Partial<StoryPlayState>,
    ) {
      state.set((now) => {
        const messages = change(now.messages)
        if (messages === now.messages && !more) return now
        const selectedIds = followSelection(now.selectedIds, now.messages, messages)
        return { ...now, messages, selectedIds, ...more }
      })
    },

    /** A turn has ended, in whatever way. */
    endTurn() {
      this.setMessages(withoutStreaming, { sending: false })
    },

    /** Resolves when no scene is being written. */
    turnEnded: (): Promise<void> =>
      new Promise((done) => {
        const look = () => {
          if (state.get().sending) return
          unwatch()
          done()
        }
        const unwatch = state.watch(look)
        look()
      }),

    /** Gives a text back to the user without touching what was typed meanwhile. */
    returnText(text: string) {
      if (text) this.input.set((typed) => (typed.trim() ? `${text}\n${typed}` : text))
    },
  }
}

export type PlayStore = ReturnType<typeof createPlayStore>
