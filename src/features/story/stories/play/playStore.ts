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

/** Everything that is needed to send a turn again. */
export interface StoryTurn {
  readonly kind: StoryTurnKind
  readonly text: string
  readonly twistId?: string
  /** The character that the user has addressed. */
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
  /** Another save is being opened, or this one is being rewound. Nothing can be sent until then. */
  readonly switching: boolean
  readonly openingPlaying: boolean
  readonly loadingOlder: boolean
  readonly hasOlder: boolean
  /** Older lines couldn't be loaded. They are only loaded again after a tap. */
  readonly olderFailed: boolean
  readonly scenicMode: boolean
  readonly targetResponderId: string | undefined
  readonly failedTurn: FailedStoryTurn | undefined
  /** Changes with each turn, so that the turn's changes are animated again. */
  readonly stateToken: string
}

export interface StoryQuestion {
  readonly title: string
  readonly body: string
  readonly label: string
}

/** The dialogs and sheets that a story shows above its page. */
export interface StoryStage {
  confirm(question: StoryQuestion): Promise<boolean>
  /** Resolves when the user closes it. */
  showEnding(ending: StoryEnding, rank: EndingRank | undefined): Promise<void>
  openSaves(input: SavesInput): Promise<SavesAnswer>
  /** Returns true if the user wants to play again. */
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

/** The state without the lines, which change many times per second while a scene is being written. */
export type StoryControls = Omit<StoryPlayState, 'messages'>

/** Returns the same object as long as only the lines change. */
function keepControls() {
  let last: StoryPlayState | undefined
  return (now: StoryPlayState): StoryControls => {
    const before = last
    const names = Object.keys(now) as (keyof StoryPlayState)[]
    if (!before || names.some((name) => name !== 'messages' && now[name] !== before[name])) last = now
    return last ?? now
  }
}

/** Nothing new can be started. */
export const isBusy = ({ sending, openingPlaying, switching }: StoryControls): boolean =>
  sending || openingPlaying || switching

export const isGameSave = (save: StorySave | undefined): boolean => save?.cardType === 'GAME'

/** The turn whose scene can be written again: the last one with an answer. */
export const latestTurnId = ({ messages }: Pick<StoryPlayState, 'messages'>): string | undefined =>
  messages.findLast(
    (line) => !isFromUser(line) && !isOpeningLine(line) && !line.streaming && (line.turnId ?? '').trim() !== '',
  )?.turnId

/** Finds a line again after a reload, which may have changed its id. */
function findAgain(id: string, before: readonly StoryMessage[], now: readonly StoryMessage[]): string | undefined {
  if (now.some((line) => line.id === id)) return id
  const known = before.find((line) => line.id === id)
  return now.findLast(({ senderType, content }) => senderType === known?.senderType && content === known.content)?.id
}

/** The state that the actions of one open story share. Only they change it. */
export function createPlayStore(page: Page, conversationId: string, stage: StoryStage) {
  const state = stateHolder(firstState(conversationId))
  const pickControls = keepControls()
  const selection = createSelection(page)
  return {
    ...createTalkStore(page),
    stage,
    state,
    controls: derivedHolder(() => pickControls(state.get()), [state]),
    /** The lines that the user has selected for sharing. */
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

    /** Returns whether a turn or another save can be started. If not, the user is told why. */
    mayBegin(): boolean {
      const { sending, switching } = state.get()
      const isWaiting = sending || switching
      if (isWaiting) showToast('剧情还在进行，请稍等')
      return !isWaiting
    },

    /** Call this when a turn has ended, whether it worked or not. */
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
