import type { StateHolder, Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import type { AgentDetail } from '@/shared/agents'
import type { AgentCommand } from '@/shared/commands'
import type { DisplayRuleSet } from '@/shared/displayRules'
import type { TalkView } from '@/shared/talk/talkStore'
import type { ChatCommands } from './commands'
import type { InsightType } from './entries'
import type { InspirationState } from './inspiration'
import type { ReadAloudState } from './readAloud'
import type { AffinityInfo } from './records/affinity'
import type { ChatMessage } from './records/message'

export type LoadStatus = 'loading' | 'success' | 'error'

export interface ChatState {
  /** The timeline, newest first. A reply grows in its place while it is written. */
  readonly messages: readonly ChatMessage[]
  readonly status: LoadStatus
  /** Why the chat can't be shown, when `status` is "error". */
  readonly errorText: string
  /** A reply is being written: nothing else may be sent, cleared or rewound meanwhile. */
  readonly busy: boolean
}

export interface OlderPages {
  readonly hasMoreHistory: boolean
  readonly hasMoreGifts: boolean
  readonly loadingMore: boolean
  /** The last page that was asked for didn't come. */
  readonly failed?: boolean
}

export type ChatPanel = 'tools' | 'inspiration'

/** Other wordings of the newest reply, for the user to choose from. */
export interface RetellCandidates {
  readonly candidates: readonly string[]
  readonly status: LoadStatus
}

/** Ways from the chat to elsewhere, and to a new beginning. Each closes the panels. */
export interface ChatTools {
  /** Asks first, then deletes all that was said. */
  clearChat(): Promise<void>
  /** Asks first; the messages stay, but the agent no longer knows them. */
  resetChat(): Promise<void>
  reportAgent(): void
  /** Lets the user choose a gift, and follows it until the agent has answered. */
  sendGift(): Promise<void>
  openCreatePostForAgent(): void
  openPhoneInspection(): void
  openCharacterInsight(type: InsightType): void
  openEnergyPage(): void
  startVoiceCall(): void
}

/**
 * One open chat. Where two pages with the same agent's chat lie over one another, both show this one. Screens watch its
 * holders and call its actions; none of these ever rejects.
 */
export interface ChatController {
  readonly agentId: string
  /** All pages that show this chat, as one. */
  readonly page: Page
  readonly state: Watchable<ChatState>
  readonly agent: Watchable<AgentDetail>
  /** How the agent's author wants texts to look. */
  readonly displayRules: Watchable<DisplayRuleSet>
  /** Undefined while nothing is known, null when the agent has none. */
  readonly affinity: Watchable<AffinityInfo | null | undefined>
  readonly older: Watchable<OlderPages>
  /** The text in the message input. Typing sets it; drafts and failed messages come back through it. */
  readonly input: StateHolder<string>
  /** At most one of the two panels below the input is open. */
  readonly openPanel: Watchable<ChatPanel | undefined>
  /** False while the user looks at the background alone. */
  readonly chatUiVisible: Watchable<boolean>

  /** The page gives its view while it is drawn; answers the way to take it back. */
  attachView(view: TalkView): () => void
  /** Loads everything anew; also the way to try again after a failure. */
  loadChat(): Promise<void>
  /** The chat was opened once more, on a page above this one. */
  revisit(): void
  /** The user has come near the oldest message. Does nothing when there is no more, or a load runs. */
  loadOlder(): Promise<void>
  /** Something is about to be sent, but what it depends on has not been loaded yet. */
  readonly preparing: Watchable<boolean>
  /** Sends the text of the input. */
  sendMessage(): Promise<void>
  /** Tries once more what has come to nothing, with the settings of now. */
  sendAgain(message: ChatMessage): Promise<void>
  /** Puts the words of such a message back into the input. */
  takeBack(message: ChatMessage): void
  /** Lets the agent go on without a new message. */
  continueReply(): Promise<void>
  /** Asks first, then takes back all that came after this reply. */
  rewindTo(reply: ChatMessage): Promise<void>
  /** The service is taking it back: nothing may be touched meanwhile. */
  readonly rewinding: Watchable<boolean>

  readonly retelling: Watchable<RetellCandidates>
  /** What the user has chosen or written; it stays when the sheet is closed. */
  readonly retellText: StateHolder<string>
  /** Turns to the newest reply and forgets what belonged to another one; false while a reply is being written. */
  openRetelling(): boolean
  loadRetellCandidates(): Promise<void>
  /** Puts this text in place of the newest reply; true when it is done. */
  applyRetell(text: string): Promise<boolean>

  /** Asks what the next reply will cost, after so many milliseconds; `contextEstimate` then has the answer. */
  scheduleContextEstimate(delay?: number): void

  readonly commands: Watchable<ChatCommands>
  reorderCommands(from: number, to: number): Promise<void>
  /** `confirm` asks the user, who pays for it. */
  runCommand(command: AgentCommand, confirm: () => Promise<boolean>): Promise<void>

  readonly inspiration: Watchable<InspirationState>
  loadInspirations(): Promise<void>
  pickInspiration(text: string): void

  readonly readingAloud: Watchable<ReadAloudState>
  /** A second tap on the reply that is being read stops it. */
  readAloud(reply: ChatMessage): Promise<void>

  readonly tools: ChatTools

  togglePanel(panel: ChatPanel): void
  closePanels(): void
  toggleChatUi(): void
}
