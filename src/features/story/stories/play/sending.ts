import { apiErrorTextOr, isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { prompts } from '@/core/prompts'
import { checkConversationSummary } from '@/shared/archives'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isRefusal, type OutboxEntry, tellUnheardRefusal } from '@/shared/outbox'
import type { StoryState } from '../records/storyState'
import { openTurnStream } from './api'
import { markOpeningSeen } from './openings'
import { type FailedStoryTurn, isBusy, isGameSave, type PlayStore, type StoryTurn } from './playStore'
import type { Saves } from './saves'
import { consumeStoryStream } from './sceneReading'
import { draftTurn, endHearing, holdsTurn, LEAVING_MS, noteHeard, turnOf, turnOutbox, whyUnheard } from './turnOutbox'

/** All pages that play, newest last. A notice can open the same save once more, over itself. */
const playing = new Set<{ readonly store: PlayStore; follow(): void }>()

/** Sends the user's turns and follows what becomes of them, also of those that were sent before the page opened. */
export function createSending(store: PlayStore, saves: () => Saves) {
  const { page, state } = store
  /** The turn whose scene is read into this page. */
  let listeningTo: string | undefined
  /** From the tap until its answer: what the outbox says of it meanwhile is known here. */
  let isSending = false
  /** A turn without a clear answer: the outbox finds out what came of it, also when it stands there to be repeated. */
  let waitingFor: string | undefined
  /** Where the story stood before the turn that runs: a turn that comes to nothing changes nothing. */
  let before: StoryState | undefined

  const leave = (id: string | undefined) => {
    if (id) setTimeout(() => turnOutbox.hangUp(id), LEAVING_MS)
  }
  page.onClose(() => {
    leave(listeningTo)
    listeningTo = undefined
  })
  page.onClose(turnOutbox.state.watch(() => followOutbox()))

  const self = { store, follow: () => followOutbox() }
  playing.add(self)
  page.onClose(() => {
    playing.delete(self)
    // words that failed up here are given back by the page below
    for (const { follow } of playing) follow()
  })
  const isUppermost = () =>
    [...playing].findLast((one) => one.store.state.get().conversationId === state.get().conversationId) === self

  const openEntry = (): OutboxEntry | undefined =>
    turnOutbox.state.get().findLast((entry) => entry.place === state.get().conversationId && entry.state !== 'returned')
  const isOpen = (id: string) => turnOutbox.state.get().some((entry) => entry.id === id && entry.state !== 'returned')

  const showOwnLine = ({ id }: { id: string }, { kind, text }: StoryTurn, failed: boolean) =>
    store.setMessages((messages) => {
      const line = messages.find(({ clientRequestId }) => clientRequestId === id)
      if (line) return messages.map((one) => (one === line ? { ...one, failed } : one))
      return [...messages, { ...store.assembler.makeUserLine(id, kind, text), failed }]
    })

  /** Also what others had said in that turn before it failed. */
  const dropLines = (requestId: string) =>
    store.setMessages((messages) => {
      const turnId = messages.find(({ clientRequestId }) => clientRequestId === requestId)?.turnId
      return messages.filter(
        (line) => line.clientRequestId !== requestId && (turnId === undefined || line.turnId !== turnId),
      )
    })

  /** Shows where the turn stands that was left without a clear answer. */
  function followOutbox() {
    const { save, openingPlaying, failedTurn, switching } = state.get()
    if (!save || isSending || openingPlaying || switching) return
    if (waitingFor && !isOpen(waitingFor)) {
      // It was played after all.
      waitingFor = undefined
      state.patch({ failedTurn: undefined })
      store.endTurn()
      void saves().reloadStorySave()
      return
    }
    const entry = openEntry()
    if (!entry) return
    if (holdsTurn(save, entry.id, Number(entry.details.turnNo))) {
      // The save has it: the outbox only needs to hear so.
      void turnOutbox.lookAgain((place) => place === entry.place)
      return
    }
    const turn = turnOf(entry)
    if (entry.state === 'sending' || entry.state === 'doubtful') {
      if (waitingFor && !failedTurn) return
      waitingFor = entry.id
      showOwnLine(entry, turn, false)
      state.patch({ sending: true, failedTurn: undefined })
    } else if (entry.state === 'refused' && failedTurn?.requestId !== entry.id) {
      // A page above shows the same save: the words belong where the user can see them.
      if (!isUppermost()) return
      // The user wasn't here to hear it: the words are theirs again.
      const taken = turnOutbox.take(entry.id)
      waitingFor = undefined
      dropLines(entry.id)
      undoTurn()
      store.returnText(taken?.text ?? '')
      if (taken) tellUnheardRefusal(taken, taken.text ? '上一句没有发送成功' : '上一幕没有写成')
    } else if (entry.state === 'undelivered' && failedTurn?.requestId !== entry.id) {
      waitingFor = entry.id
      fail(entry.id, turn, whyUnheard(entry.isOffline))
    }
  }

  function undoTurn() {
    store.endTurn()
    if (before) state.patch({ progress: before })
    before = undefined
  }

  function fail(requestId: string, turn: StoryTurn, errorText: string) {
    undoTurn()
    showOwnLine({ id: requestId }, turn, true)
    state.patch({ failedTurn: { ...turn, requestId, errorText } })
  }

  /** The failed turn leaves the page; its words go back into the input when they are wanted there. */
  function putAside({ requestId }: FailedStoryTurn, isWanted: boolean) {
    state.patch({ failedTurn: undefined })
    waitingFor = undefined
    dropLines(requestId)
    // Nothing when the service has them after all, or another tab was faster.
    const taken = turnOutbox.take(requestId)
    if (isWanted) store.returnText(taken?.text ?? '')
  }

  async function sendTurn(turn: StoryTurn): Promise<void> {
    const { save, failedTurn, chosenModelId, conversationId } = state.get()
    if (!save || isBusy(state.get())) return
    // A new line takes the place of the one that failed. Nothing else costs anybody their words.
    if (failedTurn) putAside(failedTurn, turn.kind !== 'message')
    waitingFor = undefined
    before = state.get().progress
    state.patch({ sending: true, failedTurn: undefined, progress: { ...before, suggestions: [] } })
    markOpeningSeen(conversationId)
    isSending = true
    let mine = ''
    try {
      await turnOutbox.send(draftTurn(save, turn), async (entry, line) => {
        mine = entry.id
        // The page may have been closed while the entry was written down.
        if (page.alive) listeningTo = mine
        else leave(mine)
        noteHeard(mine)
        showOwnLine(entry, turn, false)
        store.view().scrollToNewest()
        const { kind, text, twistId, targetId } = turn
        const request = { conversationId, kind, text, twistId, targetId, modelType: chosenModelId, requestId: mine }
        await consumeStoryStream(store, openTurnStream(request, line.signal), {
          requestId: mine,
          heard() {
            noteHeard(mine)
            line.heard()
          },
          isListening: () => listeningTo === mine,
        }).finally(() => endHearing(mine))
      })
      isSending = false
      if (listeningTo !== mine) return
      listeningTo = undefined
      store.endTurn()
      await saves().reloadStorySave()
      checkConversationSummary(`story:${conversationId}`).catch(console.debug)
    } catch (error) {
      isSending = false
      if (listeningTo !== mine) return
      listeningTo = undefined
      if (isPhoneBindRequired(error)) withdraw(mine, turn, error)
      else if (isRefusal(error)) {
        fail(mine, turn, apiErrorTextOr(error, '故事推进失败'))
        tellEnergyShortage(error)
      } else {
        store.setMessages((messages) => messages.filter(({ streaming }) => !streaming))
        waitingFor = mine
        followOutbox()
      }
    }
  }

  /** The service wants a phone number first: as if nothing had been sent. */
  function withdraw(requestId: string, { kind, text }: StoryTurn, error: unknown) {
    turnOutbox.take(requestId)
    dropLines(requestId)
    undoTurn()
    if (kind === 'message') store.returnText(text)
    prompts.bindPhone(phoneBindMessage((error as { data?: unknown }).data))
  }

  return {
    /** A save has come onto the page: what was sent there before is looked up. */
    saveOpened() {
      // a turn that still runs belongs to the save that was here
      leave(listeningTo)
      listeningTo = undefined
      isSending = false
      waitingFor = undefined
      before = undefined
      followOutbox()
      // this asks about scenes that were written anew, too
      void turnOutbox.lookAgain((place) => place === state.get().conversationId)
    },

    /** With what the user has chosen on the page. */
    send: (turn: StoryTurn) => {
      const { save, targetResponderId } = state.get()
      return sendTurn({ ...turn, targetId: isGameSave(save) ? undefined : targetResponderId })
    },

    /**
     * The same turn once more, under the same id while nobody knows what came of it. The save may have it by now: then
     * nothing is sent.
     */
    async retryFailedTurn(): Promise<void> {
      const { failedTurn, save } = state.get()
      if (!failedTurn || !save || isBusy(state.get())) return
      const { requestId, errorText, ...turn } = failedTurn
      const isOpen = store.joinRun()
      state.patch({ sending: true })
      const now = await saves().fetchOpenSave()
      if (!isOpen()) return
      state.patch({ sending: false, targetResponderId: turn.targetId })
      if (now && holdsTurn(now, requestId, save.turnNo)) {
        state.patch({ failedTurn: undefined })
        void turnOutbox.lookAgain((place) => place === now.conversationId)
        saves().showReloaded(now)
      } else {
        // it is the same one, not a new one that takes its place
        dropLines(requestId)
        state.patch({ failedTurn: undefined })
        await sendTurn(turn)
      }
    },

    dismissFailedTurn() {
      const { failedTurn } = state.get()
      // What was typed since then goes before it.
      if (failedTurn) putAside(failedTurn, !store.input.get().trim())
    },

    /** Something else begins that was not meant to cost the user the line that failed. */
    putFailedTurnAside() {
      const { failedTurn } = state.get()
      if (failedTurn) putAside(failedTurn, true)
    },
  }
}
