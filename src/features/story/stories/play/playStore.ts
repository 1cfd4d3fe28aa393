import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { EndingRank, StoryEnding, StoryGameState } from '@/shared/stories'
import { createSelection } from '@/shared/talk/selection'
import { createTalkStore } from '@/shared/talk/talkStore'
import { showToast } from '@/ui/feedback'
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
  readonly models: readonly StoryModelChoice[]
  readonly chosenModelId: number
  readonly loading: boolean
  readonly loadError: string | undefined
  /** A scene is being written. */
  readonly sending: boolean
  /** Another save is on its way to this page, or an earlier scene of this one: until then nothing may go into it. */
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
  /** Until it is closed. */
  showEnding(ending: StoryEnding, rank: EndingRank | undefined): Promise<void>
  openSaves(input: SavesInput): Promise<SavesAnswer>
  /** True when the user wants to play again. */
  showSettlement(ending: StoryEnding, game: StoryGameState | undefined, rank: EndingRank | undefined): Promise<boolean>
}

const firstState = (conversationId: string): StoryPlayState => ({
  conversationId,
  save: undefined,
  progress: EMPTY_STATE,
  messages: [],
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

/** A reload gives lines other ids: which of them is one that was there before? */
function findAgain(id: string, before: readonly StoryMessage[], now: readonly StoryMessage[]): string | undefined {
  if (now.some((line) => line.id === id)) return id
  const known = before.find((line) => line.id === id)
  return now.findLast(({ senderType, content }) => senderType === known?.senderType && content === known.content)?.id
}

/** What the actions of one open story share. Only they write it. */
export function createPlayStore(page: Page, conversationId: string, stage: StoryStage) {
  const state = stateHolder(firstState(conversationId))
  const pickControls = keepControls()
  const selection = createSelection(page)
  return {
    ...createTalkStore(page),
    stage,
    state,
    controls: derivedHolder(() => pickControls(state.get()), [state]),
    /** Lines chosen for sharing. */
    selection,
    assembler: createTurnAssembler(conversationId),

    setMessages(
      change: (messages: readonly StoryMessage[]) => readonly StoryMessage[],
      more?: Partial<StoryPlayState>,
    ) {
      const before = state.get().messages
      const messages = change(before)
      if (messages === before && !more) return
      if (selection.isOn()) selection.rename((id) => findAgain(id, before, messages))
      state.patch({ messages, ...more })
    },

    /** Whether a turn or another save may begin. Whoever taps too early hears why nothing happens. */
    mayBegin(): boolean {
      const { sending, switching } = state.get()
      const isWaiting = sending || switching
      if (isWaiting) showToast('剧情还在进行，请稍等')
      return !isWaiting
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
  }
}

export type PlayStore = ReturnType<typeof createPlayStore>
