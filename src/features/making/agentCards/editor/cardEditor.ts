import { apiErrorTextOr, newRequestId } from '@/core/api'
import { asyncHolder, type StateHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import type { Page } from '@/core/router'
import { fetchCategories } from '@/shared/agentCategories'
import { announceSavedAgent, fetchMyAgents } from '@/shared/agents'
import { joinChanges, joinKept, replacesNews, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { mayReplaceTexts } from '@/shared/mayReplaceTexts'
import { createRepeatable, isRefusal, type OpenRequest, setSurely } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { createRestoredWork } from '@/shared/restoredWork'
import { hideSnack, mustWaitForSending, showSnack, tellFailure } from '@/ui/feedback'
import type { SavedCard } from '../api'
import type { CardFace, CardFault } from './cardFace'

export interface CardEditorState {
  readonly phase: 'loading' | 'ready' | 'failed'
  /** Why the card could not be loaded. */
  readonly errorText: string
  /** Stays true after the card was saved, until the editor is closed. */
  readonly saving: boolean
  /** What the last attempt to save has found wrong. */
  readonly fault?: CardFault
}

const UNHEARD = '没有收到结果，卡片可能已经保存。请检查网络后再点一次，不会重复'

/** The request for a new card, as long as it is unknown whether the service has created the card. */
interface KeptRequest {
  readonly sentCard?: OpenRequest
}

const cardIn = ({ key }: OpenRequest) => asJsonObject(parseJson(key)) ?? {}

/** Leaves out the URLs of pictures, because the service may write them differently. */
const readWords = (card: JsonObject) =>
  JSON.stringify(card, (name, value) => (name.endsWith('_url') ? undefined : value))

export interface CardEditorOptions<C extends CardFace> {
  /** Empty for a new card. */
  readonly agentId: string
  readonly first: C
  readonly fetch: (agentId: string) => Promise<JsonObject>
  readonly read: (data: JsonObject) => C
  /** Returns what is wrong with the card, or undefined if it can be saved. */
  readonly check: (card: C) => CardFault | undefined
  /** Converts the card for the service. `agentId` is empty for a new card. */
  readonly toJson: (card: C, agentId: string) => JsonObject
  readonly send: (card: JsonObject, requestId: string) => Promise<SavedCard>
  readonly loadFailure: string
  readonly cropTitles: { readonly avatar: string; readonly background: string }
  /** The name under which unsaved changes are stored on the device. */
  readonly keptName: string
  readonly tools?: PictureFieldOptions['tools']
}

/** The common part of all card editors: loading, pictures, categories, saving, and storing unsaved changes. */
export function createCardEditor<C extends CardFace>(
  page: Pick<Page, 'alive' | 'onClose'>,
  options: CardEditorOptions<C>,
) {
  const { first, fetch, read, check, toJson, send, loadFailure, cropTitles, keptName, tools } = options
  let { agentId } = options
  const card: StateHolder<C> = stateHolder(first)
  const state = stateHolder<CardEditorState>({ phase: 'loading', errorText: '', saving: false })
  const categories = asyncHolder(fetchCategories)
  void categories.ensure()

  const patch = (fields: Partial<CardFace>) => card.set((old) => ({ ...old, ...fields }))
  const makePicture = (key: 'avatarUrl' | 'backgroundUrl', title: string, ratio: number, maxHeight: number) => {
    const field = createPictureField(page, {
      pick: { maxWidth: 2200, quality: 88 },
      crop: { title, ratios: [ratio], maxWidth: 1080, maxHeight, quality: 90 },
      failure: '图片上传失败',
      tools,
    })
    field.state.watch(({ url }) => {
      if (url !== card.get()[key]) patch({ [key]: url })
    })
    return field
  }
  const avatar = makePicture('avatarUrl', cropTitles.avatar, 1, 1080)
  const background = makePicture('backgroundUrl', cropTitles.background, 9 / 16, 1920)

  /** Sets fields of the card, and updates the picture fields. */
  const put = (fields: Partial<C>) => {
    card.set((old) => ({ ...old, ...fields }))
    if (fields.avatarUrl !== undefined) avatar.set(fields.avatarUrl)
    if (fields.backgroundUrl !== undefined) background.set(fields.backgroundUrl)
  }

  const fetchCard = async (id: string) => read(await fetch(id))
  /** Cards with the same key are the same for the service. For example, spaces at the end of a text don't matter. */
  const keyOf = (one: C) => JSON.stringify(toJson(one, ''))
  /** Returns false if the card was changed elsewhere since. */
  const isAsSent = async (id: string, sent: OpenRequest) =>
    id !== '' && readWords(toJson(await fetchCard(id), '')) === readWords(cardIn(sent))
  const makeCard = createRepeatable<SavedCard>((made, sent) => isAsSent(made.agentId, sent))
  let saved = first
  /** The card as it was sent, until the service has answered. */
  let unheard: C | undefined
  const kept = keepWork(page, {
    name: () => `${keptName}:${agentId || 'new'}`,
    state: card,
    write: () => {
      const sentCard = makeCard.findOpen()
      return writeChanges<C & KeptRequest>(saved, { ...card.get(), ...(sentCard && { sentCard }) })
    },
  })

  makeCard.onChange(kept.update)
  const restored = createRestoredWork()

  async function load() {
    state.patch({ phase: 'loading', errorText: '' })
    try {
      if (agentId) put(await fetchCard(agentId))
    } catch (error) {
      return state.patch({ phase: 'failed', errorText: apiErrorTextOr(error, loadFailure) })
    }
    const before = card.get()
    saved = before
    const text = await kept.start().catch(() => undefined)
    const stored = joinKept<C & KeptRequest>(text, before)
    if (stored && page.alive) {
      const { sentCard, ...rest } = stored
      const found = rest as unknown as Partial<C>
      if (sentCard && (await hasArrived(sentCard, { ...before, ...found }))) {
        void kept.forget()
        showSnack('上次写的卡片已经保存好了')
      } else {
        put(found)
        if (sentCard) makeCard.resume(sentCard, (id) => send(cardIn(sentCard), id))
        restored.offer(
          () => {
            makeCard.forget()
            put(undoChanges(found, before, card.get()))
          },
          replacesNews(text, before),
        )
      }
    }
    state.patch({ phase: 'ready' })
  }
  const ready = load()

  /**
   * Whether the service has created the stored card, and the user hasn't changed it since. The form then starts empty,
   * because changing it would overwrite that card.
   */
  const hasArrived = async (sent: OpenRequest, written: C): Promise<boolean> =>
    keyOf(written) === sent.key && (await isCardThere(sent).catch(() => false))

  /** Looks for a card with the same texts, because the service can't say what became of a request. */
  async function isCardThere(sent: OpenRequest): Promise<boolean> {
    const { name } = cardIn(sent)
    for (const { agentId, agentName } of await fetchMyAgents()) {
      // an agent of another kind may have the same name
      if (agentName === name && (await isAsSent(agentId, sent).catch(() => false))) return true
    }
    return false
  }

  /**
   * Takes over what another device has saved meanwhile. Otherwise it would be overwritten, because all fields are sent.
   * Returns false if the user doesn't want to save.
   */
  async function takeNews(): Promise<boolean> {
    const latest = await fetchCard(agentId)
    if (!(await mayReplaceTexts(saved, card.get(), latest, unheard))) return false
    put(joinChanges(saved, card.get(), latest, unheard))
    saved = latest
    return true
  }

  /** Returns whether something is wrong with the card, and tells the user. */
  function tellFault(): boolean {
    const fault = check(card.get())
    state.patch({ fault })
    if (fault) showSnack(fault.text)
    return fault !== undefined
  }

  function changeCard(sent: C, id: string): Promise<SavedCard> {
    const requestId = newRequestId()
    return setSurely(() => send(toJson(sent, id), requestId))
  }

  /**
   * Creates the card. If an earlier request has created it, although its answer got lost, that card is changed instead.
   */
  function make(sent: C): Promise<SavedCard> {
    return makeCard.save(
      keyOf(sent),
      (made) => changeCard(sent, made.agentId),
      (id) => send(toJson(sent, ''), id),
    )
  }

  return {
    card: card as Watchable<C>,
    state: state as Watchable<CardEditorState>,
    restored,
    ready,
    categories,
    avatar,
    background,
    load,
    isNew: agentId === '',
    change: (edit: (card: C) => C) => card.set((old) => edit(old)),
    /** Returns the saved card, or undefined if it wasn't saved. */
    async save(): Promise<SavedCard | undefined> {
      const { phase, saving } = state.get()
      if (phase !== 'ready' || saving) return undefined
      const isUploading = [avatar, background].some((field) => field.state.get().uploading)
      if (isUploading) return void showSnack('图片还在上传中，请稍后再保存')
      if (!card.get().categoryId) void categories.ensure()
      if (tellFault()) return undefined
      state.patch({ saving: true })
      restored.close()
      // beside the saved card, the message of an earlier failure would be wrong
      hideSnack()
      try {
        // afterwards both devices may have used the same name
        if (agentId && (!(await takeNews()) || tellFault())) return void state.patch({ saving: false })
        const sent = card.get()
        unheard = sent
        const answer = await (agentId ? changeCard(sent, agentId) : make(sent))
        agentId = answer.agentId || agentId
        saved = sent
        unheard = undefined
        kept.forget()
        announceSavedAgent(agentId)
        return { ...answer, agentId }
      } catch (error) {
        state.patch({ saving: false })
        tellFailure(error, '保存失败，请稍后再试', isRefusal(error) ? undefined : () => showSnack(UNHEARD))
        return undefined
      }
    },
    /** The user can't leave while the card is being saved, because a new editor could create the same card again. */
    mayLeave(): boolean {
      if (mustWaitForSending(state.get().saving && writeChanges(saved, card.get()) !== undefined)) return false
      // without a clear answer, the card may be saved
      if (!unheard) void kept.tellUnsaved()
      return true
    },
    /** Call this if the editor stays open after the card was saved. */
    endSaving: () => state.patch({ saving: false }),
  }
}

export type CardEditor<C extends CardFace> = ReturnType<typeof createCardEditor<C>>

/** The part of an editor that the sections for all kinds of cards need. */
export type FaceEditor = Pick<CardEditor<CardFace>, 'categories' | 'avatar' | 'background'> & {
  readonly card: Watchable<CardFace>
  change(edit: (card: CardFace) => CardFace): void
}

export const faceOf = <C extends CardFace>(editor: CardEditor<C>): FaceEditor => ({
  card: editor.card,
  categories: editor.categories,
  avatar: editor.avatar,
  background: editor.background,
  change: (edit) => editor.change((old) => ({ ...old, ...edit(old) })),
})
