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
  /** The timeline, newest first. A reply is visible while it is being written. */
  readonly messages: readonly ChatMessage[]
  readonly status: LoadStatus
  /** Why the chat can't be shown, when `status` is "error". */
  readonly errorText: string
  /**
   * A reply is being written, or the conversation is being changed. Nothing can be sent, cleared or rewound meanwhile.
   */
  readonly busy: boolean
}

export interface OlderPages {
  readonly hasMoreHistory: boolean
  readonly hasMoreGifts: boolean
  readonly loadingMore: boolean
  /** The last older page couldn't be loaded. */
  readonly failed?: boolean
}

export type ChatPanel = 'tools' | 'inspiration'

/** Other wordings of the newest reply, for the user to choose from. */
export interface RetellCandidates {
  readonly candidates: readonly string[]
  readonly status: LoadStatus
}

/** The actions of the tools panel. Each closes the panels. */
export interface ChatTools {
  /** Asks the user, then deletes all messages. */
  clearChat(): Promise<void>
  /** Asks the user, then makes the agent forget the messages. They stay visible. */
  resetChat(): Promise<void>
  reportAgent(): void
  /** Lets the user choose a gift, and shows in the chat what becomes of it. */
  sendGift(): Promise<void>
  openCreatePostForAgent(): void
  openPhoneInspection(): void
  openCharacterInsight(type: InsightType): void
  openEnergyPage(): void
  startVoiceCall(): void
}

/**
 * One open chat. If several pages show the chat with the same agent, they share it. Screens watch its holders and call
 * its actions, which never reject.
 */
export interface ChatController {
  readonly agentId: string
  /** Lives until the last page with this chat is closed. */
  readonly page: Page
  readonly state: Watchable<ChatState>
  readonly agent: Watchable<AgentDetail>
  /** How the agent's author wants texts to look. */
  readonly displayRules: Watchable<DisplayRuleSet>
  /** Undefined until it is loaded, null if the agent has none. */
  readonly affinity: Watchable<AffinityInfo | null | undefined>
  readonly older: Watchable<OlderPages>
  /** The text in the message input. Typing sets it, and drafts and failed messages return to it. */
  readonly input: StateHolder<string>
  /** At most one of the two panels below the input is open. */
  readonly openPanel: Watchable<ChatPanel | undefined>
  /** False while the user only wants to see the background. */
  readonly chatUiVisible: Watchable<boolean>

  /** Gives the chat access to the page's input and list. Returns a function that removes it. */
  attachView(view: TalkView): () => void
  /** Loads everything again, also after a failure. */
  loadChat(): Promise<void>
  /** Call this when the chat was opened again, on another page. */
  revisit(): void
  /**
   * Call this when the user comes near the oldest message. Does nothing if there are no more or if a load is running.
   */
  loadOlder(): Promise<void>
  /** True while a message waits for settings that are still being loaded. */
  readonly preparing: Watchable<boolean>
  /** Sends the text of the input. */
  sendMessage(): Promise<void>
  /** Sends a failed message again, with the current settings. */
  sendAgain(message: ChatMessage): Promise<void>
  /** Puts the text of a failed message back into the input. */
  takeBack(message: ChatMessage): void
  /** Lets the agent continue without a new message. */
  continueReply(): Promise<void>
  /** Asks the user, then deletes all messages after this reply. */
  rewindTo(reply: ChatMessage): Promise<void>
  /** True while the service is deleting the messages. The chat can't be used meanwhile. */
  readonly rewinding: Watchable<boolean>

  readonly retelling: Watchable<RetellCandidates>
  /** The text that the user has chosen or written. It is kept when the sheet is closed. */
  readonly retellText: StateHolder<string>
  /** Prepares the sheet for the newest reply. Returns false while a reply is being written. */
  openRetelling(): boolean
  loadRetellCandidates(): Promise<void>
  chooseRetelling(wording: string): void
  /** Replaces the text of the newest reply. Returns whether it worked. */
  applyRetell(text: string): Promise<boolean>

  /** Updates `contextEstimate` after a delay in milliseconds. */
  scheduleContextEstimate(delay?: number): void

  readonly commands: Watchable<ChatCommands>
  reorderCommands(from: number, to: number): Promise<void>
  /** `confirm` asks the user to accept the cost. */
  runCommand(command: AgentCommand, confirm: () => Promise<boolean>): Promise<void>

  readonly inspiration: Watchable<InspirationState>
  loadInspirations(): Promise<void>
  pickInspiration(text: string): void

  readonly readingAloud: Watchable<ReadAloudState>
  /** A second tap on the same reply stops it. */
  readAloud(reply: ChatMessage): Promise<void>

  readonly tools: ChatTools

  togglePanel(panel: ChatPanel): void
  closePanels(): void
  toggleChatUi(): void
}
