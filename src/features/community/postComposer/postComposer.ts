import { ApiException, apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, textOf } from '@/core/json'
import type { Page } from '@/core/router'
import { communityFeed, deletePost } from '@/features/community/posts'
import { haptic } from '@/platform/phone'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { continuesText, createRepeatable, isRefusal, setSurely } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { type PostAgentRef, readPostAgentRef, writePostAgentRef } from '@/shared/records/references'
import { showSnack, showToast } from '@/ui/feedback'
import { checkEligibility, createPost, type NewPost, type PostDraft } from './api'
import { ineligibleText, reasonText } from './candidate'
import { canPublish, cleanPollOptions, FEWEST_OPTIONS, MOST_OPTIONS, type PollDraft, type PostForm } from './postForm'
import { draftIn, findPublished, hasReactions, isPublished, readSentPost } from './sentPost'

/**
 * The post that is being published. A composer that is opened meanwhile waits for it, because it would otherwise
 * restore the post as unsent.
 */
let publication: Promise<unknown> = Promise.resolve()

export type ComposerMode = 'checkingPreset' | 'pickAgent' | 'compose'

export interface ComposerState {
  readonly mode: ComposerMode
  /** False if the service doesn't support agents in posts. */
  readonly recommending: boolean
  /** The service only accepts posts that recommend an agent. */
  readonly recommendationRequired: boolean
  /** Tells the user why they have to choose an agent. */
  readonly pickerNotice: string
  /** The picker was opened from the form, so going back returns there. */
  readonly pickerFromCompose: boolean
  /**
   * The answer for the last post got lost. While the app is finding out whether it was published, the form is hidden.
   */
  readonly askingForLast: boolean
}

const PUBLISH_FAILED = '发布失败，请稍后再试'
const NEEDS_AGENT = 40061
const WRONG_AGENT = [40062, 40063, 40064]

/** Whether the user is still writing the last post, so that the new one replaces it. */
const isContinued = (last: PostDraft, { text, poll }: PostForm) =>
  continuesText(last.content, text) && (!last.poll || continuesText(last.poll.question, poll?.question ?? ''))

function publishErrorText(error: unknown): string {
  if (!isRefusal(error)) return '没等到回应，帖子可能已经发出。再点一次发布不会重复'
  const message = apiErrorTextOr(error, PUBLISH_FAILED)
  const known = error instanceof ApiException ? reasonText(error.code) : undefined
  return message === PUBLISH_FAILED ? (known ?? message) : message
}

/** The user first chooses the agent that the post recommends, and then writes the post. */
export function createPostComposer(
  page: Pick<Page, 'alive' | 'onClose' | 'close'>,
  preset: PostAgentRef | undefined,
  pictureTools?: PictureFieldOptions['tools'],
) {
  const state = stateHolder<ComposerState>({
    mode: preset ? 'checkingPreset' : 'pickAgent',
    recommending: true,
    recommendationRequired: false,
    pickerNotice: '',
    pickerFromCompose: false,
    askingForLast: false,
  })
  const form = stateHolder<PostForm>({
    text: '',
    publishing: false,
    errorText: '',
    poll: undefined,
    agent: undefined,
  })
  const picture = createPictureField(page, {
    pick: { maxWidth: 2048, quality: 85 },
    failure: '图片选择失败',
    tools: pictureTools,
  })
  const hasPicture = () => picture.state.get().shown !== ''
  const publishing = createRepeatable<NewPost>()
  const edit = (fields: Partial<PostForm>) => {
    form.patch({ ...fields, errorText: '' })
    // the user has begun a new text, which must not replace the old post
    const sent = publishing.findOpen()
    if (sent && !isContinued(draftIn(sent), form.get())) publishing.forget()
  }
  const editPoll = (change: (poll: PollDraft) => PollDraft) => {
    const { poll } = form.get()
    if (poll) edit({ poll: change(poll) })
  }

  /** The stored form of the last visit. It stays stored until it is clear whether it was published. */
  let left: string | undefined
  const draftNow = (): PostDraft => {
    const { text, poll, agent } = form.get()
    return {
      content: text,
      imageUrl: picture.state.get().url,
      modelId: state.get().recommending ? agent?.agentId : undefined,
      poll: poll && { question: poll.question.trim(), options: cleanPollOptions(poll) },
    }
  }
  const kept = keepWork(page, {
    name: () => 'post',
    state: form,
    write() {
      if (left) return left
      const { text, poll, agent } = form.get()
      const url = picture.read()
      if (!text && !url && !poll) return undefined
      const open = publishing.findOpen()
      const sent = open && { ...open, isChanged: open.key !== JSON.stringify(draftNow()) }
      return writeWithFiles({ text, poll, agent: agent && writePostAgentRef(agent), url, sent })
    },
  })
  page.onClose(picture.state.watch(kept.update))
  publishing.onChange(kept.update)

  /** Restores what the user hadn't published on the last visit. */
  async function restore() {
    await publication
    const stored = await kept.start()
    const work = stored ? asJsonObject(await readWithFiles(stored)) : undefined
    if (!work || !page.alive) return
    const sent = readSentPost(work.sent)
    // if the text was changed after sending, it can't have been published as it is now
    if (sent && !sent.isChanged) {
      left = stored
      state.patch({ askingForLast: true })
      const isThere = await isPublished(sent, () => page.alive)
      left = undefined
      state.patch({ askingForLast: false })
      if (isThere) {
        showSnack('上次写的帖子已经发出')
        void communityFeed.refresh()
        return kept.forget()
      }
      if (!page.alive) return
    }
    const agent = preset ?? readPostAgentRef(work.agent)
    const now = form.get()
    form.patch({
      // in front of what the user has typed meanwhile
      text: [textOf(work.text), now.text].filter(Boolean).join('\n'),
      poll: now.poll ?? (work.poll as PollDraft | undefined),
      agent: now.agent ?? agent,
    })
    if (!hasPicture()) picture.set(work.url instanceof File ? work.url : textOf(work.url))
    if (sent) publishing.resume(sent, (id) => createPost(draftIn(sent), id), findPublished)
    if (agent && !preset) returnToCompose()
    showSnack('已恢复上次没发出的内容')
  }

  const returnToCompose = () => state.patch({ mode: 'compose', pickerFromCompose: false, pickerNotice: '' })
  const openAgentPicker = (pickerNotice = '') =>
    state.patch({ mode: 'pickAgent', pickerNotice, pickerFromCompose: true })

  async function checkPreset(agent: PostAgentRef) {
    let pickerNotice: string
    try {
      const eligibility = await checkEligibility(agent.agentId)
      pickerNotice = eligibility.eligible ? '' : ineligibleText(eligibility)
    } catch (error) {
      pickerNotice = apiErrorTextOr(error, '校验失败，请稍后再试')
    }
    if (state.get().mode !== 'checkingPreset') return
    if (pickerNotice) return state.patch({ mode: 'pickAgent', pickerNotice })
    edit({ agent })
    returnToCompose()
  }

  async function deliver() {
    await picture.settle()
    const draft = draftNow()
    const key = JSON.stringify(draft)
    const last = publishing.findOpen()
    // with another picture, it is another post
    if (last && !['', draft.imageUrl].includes(draftIn(last).imageUrl)) publishing.forget()
    // Posts can't be changed. If an earlier version was published after all, it is deleted, unless others have reacted.
    const replace = async ({ id }: NewPost) => {
      if (id && !(await hasReactions(id))) await deletePost(id)
      return undefined
    }
    return publishing.save(key, replace, (id) => setSurely(() => createPost(draft, id)), findPublished)
  }

  function handleFailure(error: unknown) {
    const errorText = isFailureTold(error) ? '' : publishErrorText(error)
    form.patch({ publishing: false, errorText })
    if (!errorText) return
    if (!page.alive) return showSnack(isRefusal(error) ? `帖子没有发出：${errorText}` : errorText)
    if (!state.get().recommending) return
    if (hasCode(error, NEEDS_AGENT)) state.patch({ recommendationRequired: true })
    else if (hasCode(error, ...WRONG_AGENT)) form.patch({ agent: undefined })
    else return
    openAgentPicker(errorText)
  }

  void restore()
  if (preset) void checkPreset(preset)

  return {
    state: state as Watchable<ComposerState>,
    form: form as Watchable<PostForm>,
    picture,
    write: (text: string) => edit({ text }),
    openAgentPicker,

    addPoll() {
      if (!form.get().poll) edit({ poll: { question: '', options: ['', ''] } })
    },
    removePoll: () => edit({ poll: undefined }),
    editPollQuestion: (question: string) => editPoll((poll) => ({ ...poll, question })),
    editPollOption: (index: number, text: string) =>
      editPoll((poll) => ({
        ...poll,
        options: poll.options.map((option, place) => (place === index ? text : option)),
      })),
    addPollOption: () =>
      editPoll((poll) => (poll.options.length < MOST_OPTIONS ? { ...poll, options: [...poll.options, ''] } : poll)),
    removePollOption: (index: number) =>
      editPoll((poll) =>
        poll.options.length > FEWEST_OPTIONS
          ? { ...poll, options: poll.options.filter((_, place) => place !== index) }
          : poll,
      ),

    pickRecommendedAgent(agent: PostAgentRef) {
      edit({ agent })
      returnToCompose()
    },
    postWithoutAgent() {
      edit({ agent: undefined })
      returnToCompose()
    },
    /** Call this if the service doesn't support agents in posts. */
    stopRecommending() {
      state.patch({ recommending: false })
      returnToCompose()
    },

    async publish() {
      if (!canPublish(form.get(), hasPicture())) return
      haptic('medium')
      form.patch({ publishing: true, errorText: '' })
      try {
        const delivery = deliver()
        publication = delivery.then(kept.forget, kept.update)
        const { reviewStatus } = await delivery
        const isPending = reviewStatus === 'PENDING_REVIEW'
        showToast(isPending ? '已提交，审核通过后大家就能看到' : '发布成功', { place: 'centre' })
        void communityFeed.refresh()
        if (page.alive) page.close(true)
      } catch (error) {
        handleFailure(error)
      }
    },

    /** Returns whether the page may be closed. From the picker, going back may lead to the form instead. */
    async mayLeave(askToGiveUp: () => Promise<boolean>): Promise<boolean> {
      const { mode, pickerFromCompose } = state.get()
      if (mode === 'pickAgent' && pickerFromCompose) {
        returnToCompose()
        return false
      }
      const { text, publishing } = form.get()
      if (publishing || (text === '' && !hasPicture())) return true
      if (!(await askToGiveUp())) return false
      kept.forget()
      return true
    },
  }
}

export type PostComposer = ReturnType<typeof createPostComposer>
