import { apiErrorTextOr, encodePathSegment, isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { prompts } from '@/core/prompts'
import { router } from '@/core/router'
import { checkConversationSummary } from '@/shared/archives'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isRefusal, type OutboxEntry, tellUnheardRefusal } from '@/shared/outbox'
import { followStranded } from '@/shared/talk/strandedWords'
import type { StoryState } from '../records/storyState'
import { openTurnStream } from './api'
import { markOpeningSeen } from './openings'
import { answerNews, type OpenTurn } from './openTurn'
import { isPlaying, joinPlayingPages } from './playingPages'
import { type FailedStoryTurn, isBusy, isGameSave, type PlayStore, type StoryTurn } from './playStore'
import type { Saves } from './saves'
import { consumeStoryStream } from './sceneReading'
import { draftTurn, endHearing, holdsTurn, LEAVING_MS, noteHeard, turnOf, turnOutbox, whyUnheard } from './turnOutbox'

const isStrandingTold = followStranded(turnOutbox, {
  hasPage: isPlaying,
  open: (place) => void router.show(`/stories/chat/${encodePathSegment(place)}`),
})

interface ShownTurn extends OpenTurn {
  /** The state before this turn, which is restored if the turn fails. */
  readonly before?: StoryState | undefined
}

/** Sends the user's turns and shows their results, also for turns that were sent before the page was opened. */
export function createTurnSender(store: PlayStore, saves: () => Saves) {
  const { page, state } = store
  let shown: ShownTurn | undefined

  /** The service continues without a connection. */
  const hangUpLater = (id: string) => setTimeout(() => turnOutbox.hangUp(id), LEAVING_MS)
  function forgetTurn() {
    if (shown?.stage === 'read' && shown.id) hangUpLater(shown.id)
    shown = undefined
  }
  page.onClose(forgetTurn)
  page.onClose(turnOutbox.state.watch(() => follow()))
  const isUppermost = joinPlayingPages({ store, follow: () => follow() })

  const showOwnLine = (id: string, { kind, text }: StoryTurn, failed = false) =>
    store.setMessages((messages) => {
      const line = messages.find(({ clientRequestId }) => clientRequestId === id)
      if (line) return messages.map((one) => (one === line ? { ...one, failed } : one))
      return [...messages, { ...store.assembler.makeUserLine(id, kind, text), failed }]
    })

  /** Also removes the answers that were shown before the turn failed. */
  const dropLines = (requestId: string) =>
    store.setMessages((messages) => {
      const turnId = messages.find(({ clientRequestId }) => clientRequestId === requestId)?.turnId
      return messages.filter(
        (line) => line.clientRequestId !== requestId && (turnId === undefined || line.turnId !== turnId),
      )
    })

  function undoTurn() {
    store.endTurn()
    if (shown?.before) state.patch({ progress: shown.before })
    shown = undefined
  }

  /** Shows the turn as failed, so that the user can repeat it or take it back. */
  function offer(id: string, stage: 'undelivered' | 'refused', turn: StoryTurn, errorText: string) {
    undoTurn()
    shown = { id, stage }
    showOwnLine(id, turn, true)
    state.patch({ failedTurn: { ...turn, requestId: id, errorText } })
  }

  /** For turns that were refused while the page was closed. */
  function giveBack({ id }: OutboxEntry) {
    undoTurn()
    dropLines(id)
    const taken = turnOutbox.take(id)
    store.returnText(taken?.text ?? '')
    if (taken && !isStrandingTold(taken))
      tellUnheardRefusal(taken, taken.text ? '上一句没有发送成功' : '上一幕没有写成')
  }

  /** Shows what the outbox has found out. */
  function follow() {
    const { save, openingPlaying, switching } = state.get()
    if (!save || openingPlaying || switching) return
    const open = turnOutbox.state.get().filter((entry) => entry.state !== 'returned')
    const entry = open.findLast(({ place }) => place === save.conversationId)
    const deed = answerNews(shown, {
      entry,
      isPlayed: entry !== undefined && holdsTurn(save, entry.id, Number(entry.details.turnNo)),
      isOpen: open.some(({ id }) => id === shown?.id),
      isUppermost: isUppermost(),
    })
    if (deed === 'reload') {
      shown = undefined
      state.patch({ failedTurn: undefined })
      store.endTurn()
      void saves().reloadStorySave()
    }
    if (!entry) return
    if (deed === 'confirm') void turnOutbox.lookAgain((place) => place === entry.place)
    if (deed === 'giveBack') giveBack(entry)
    if (deed === 'offer') offer(entry.id, 'undelivered', turnOf(entry), whyUnheard(entry.isOffline))
    if (deed === 'await') {
      shown = { ...shown, id: entry.id, stage: 'awaited' }
      showOwnLine(entry.id, turnOf(entry))
      state.patch({ sending: true, failedTurn: undefined })
    }
  }

  /** Removes the failed turn from the page. If `isWanted` is true, its text returns to the input. */
  function putAside({ requestId }: FailedStoryTurn, isWanted: boolean) {
    state.patch({ failedTurn: undefined })
    shown = undefined
    dropLines(requestId)
    // Undefined if the service has received it after all, or if another tab has already taken it.
    const taken = turnOutbox.take(requestId)
    if (isWanted) store.returnText(taken?.text ?? '')
  }

  async function sendTurn(turn: StoryTurn): Promise<void> {
    const { save, failedTurn, chosenModelId, conversationId, progress } = state.get()
    if (!save || isBusy(state.get())) return
    // The failed text returns to the input, unless the user has just written the same again.
    if (failedTurn) putAside(failedTurn, turn.text !== failedTurn.text)
    state.patch({ sending: true, failedTurn: undefined, progress: { ...progress, suggestions: [] } })
    markOpeningSeen(conversationId)
    let mine: ShownTurn = { id: '', stage: 'read', before: progress }
    shown = mine
    /** False if the page was closed or shows another save. */
    const isMine = () => shown === mine
    try {
      await turnOutbox.send(draftTurn(save, turn), async ({ id }, line) => {
        noteHeard(id)
        if (isMine()) {
          mine = { ...mine, id }
          shown = mine
          showOwnLine(id, turn)
          store.view().scrollToNewest()
        } else hangUpLater(id)
        const { kind, text, twistId, targetId } = turn
        const request = { conversationId, kind, text, twistId, targetId, modelType: chosenModelId, requestId: id }
        await consumeStoryStream(store, openTurnStream(request, line.signal), {
          requestId: id,
          heard() {
            noteHeard(id)
            line.heard()
          },
          isListening: isMine,
        }).finally(() => endHearing(id))
      })
      if (!isMine()) return
      shown = undefined
      store.endTurn()
      await saves().reloadStorySave()
      checkConversationSummary(`story:${conversationId}`).catch(console.debug)
    } catch (error) {
      if (!isMine()) return
      if (isPhoneBindRequired(error)) withdraw(mine.id, turn, error)
      else if (isRefusal(error)) {
        offer(mine.id, 'refused', turn, apiErrorTextOr(error, '故事推进失败'))
        tellEnergyShortage(error)
      } else {
        store.setMessages((messages) => messages.filter(({ streaming }) => !streaming))
        shown = { ...mine, stage: 'awaited' }
        follow()
      }
    }
  }

  /** The service requires a phone number first, so the page looks as if nothing had been sent. */
  function withdraw(requestId: string, { kind, text }: StoryTurn, error: unknown) {
    undoTurn()
    dropLines(requestId)
    turnOutbox.take(requestId)
    if (kind === 'message') store.returnText(text)
    prompts.bindPhone(phoneBindMessage((error as { data?: unknown }).data))
  }

  return {
    /** Call this when a save is shown. Checks the turns that were sent there before. */
    saveOpened() {
      forgetTurn()
      follow()
      // this also checks the scenes that are being written again
      void turnOutbox.lookAgain((place) => place === state.get().conversationId)
    },

    /** Adds the character that the user has chosen to answer. */
    send: (turn: StoryTurn) => {
      const { save, targetResponderId } = state.get()
      return sendTurn({ ...turn, targetId: isGameSave(save) ? undefined : targetResponderId })
    },

    /**
     * Sends the failed turn again, with the same request id if its outcome is unknown. If the save already contains the
     * turn, nothing is sent.
     */
    async retryFailedTurn(): Promise<void> {
      const { failedTurn, save } = state.get()
      if (!failedTurn || !save || isBusy(state.get())) return
      const { requestId, errorText, ...turn } = failedTurn
      const isOpen = store.joinRun()
      state.patch({ sending: true })
      const now = await saves().fetchOpenSave()
      // meanwhile it may have been found, or repeated from another page
      if (!isOpen() || state.get().failedTurn !== failedTurn) return
      state.patch({ sending: false, targetResponderId: turn.targetId, failedTurn: undefined })
      if (now && holdsTurn(now, requestId, save.turnNo)) {
        void turnOutbox.lookAgain((place) => place === now.conversationId)
        saves().showReloaded(now)
      } else {
        // the turn itself is sent again, so only its old lines are removed
        dropLines(requestId)
        await sendTurn(turn)
      }
    },

    dismissFailedTurn() {
      const { failedTurn } = state.get()
      // Text that was typed since then has priority.
      if (failedTurn) putAside(failedTurn, !store.input.get().trim())
    },

    /** Call this when something else begins. The failed text then returns to the input. */
    putFailedTurnAside() {
      const { failedTurn } = state.get()
      if (failedTurn) putAside(failedTurn, true)
    },
  }
}
