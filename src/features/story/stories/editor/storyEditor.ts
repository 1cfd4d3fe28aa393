import { apiErrorTextOr } from '@/core/api'
import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { isGone } from '@/core/refusals'
import type { Page } from '@/core/router'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { createRepeatable, type OpenRequest } from '@/shared/outbox'
import { createPictureField, type PictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { createRestoredWork } from '@/shared/restoredWork'
import { mustWaitForSending, showToast, tellFailure } from '@/ui/feedback'
import { deleteAuthorStory, fetchAuthorStory, fetchStoryAgents, saveAndPublishStory, saveStoryDraft } from './api'
import type { AuthorStory } from './authorStory'
import { type StoryFault, validateStoryDraft } from './checkStory'
import { takeRolesAlong } from './keptRoles'
import { NEW_STORY, refreshAgents, type StoryAgentOption, type StoryDraft, undoUnsaved } from './storyDraft'
import { buildStorySaveBody, type StoryBodyInputs } from './storyJson'

export interface StoryEditorState {
  readonly phase: 'loading' | 'ready' | 'failed'
  /** Why the story couldn't be loaded. */
  readonly errorText: string
  /** The story is being saved or deleted. */
  readonly saving: boolean
  /** Undefined until the story has been saved for the first time. */
  readonly storyId: string | undefined
  readonly status: string
  readonly playCount: number
  /** The agents that the author can add. */
  readonly agents: readonly StoryAgentOption[]
  /** Why the last save wasn't possible. */
  readonly fault?: StoryFault
}

/** What a save sends. As JSON, it is the key of the request. */
interface Save extends StoryBodyInputs {
  readonly draft: StoryDraft
  readonly publish: boolean
}

const saveIn = (key: string) => JSON.parse(key) as Save

const sendSave = (key: string) => (requestId: string) => {
  const { draft, publish, ...inputs } = saveIn(key)
  return (publish ? saveAndPublishStory : saveStoryDraft)(buildStorySaveBody(draft, inputs), requestId)
}

/** What a save would send, without the pictures. Used to find unsaved changes. */
const contentOf = (draft: StoryDraft) => JSON.stringify(buildStorySaveBody(draft, { coverUrl: '', backgroundUrl: '' }))

function tellSaved(publish: boolean, before: string, status: string) {
  if (publish) return showToast(status === 'PENDING_REVIEW' ? '故事已提交审核' : '故事已发布')
  const endsReview = before === 'PENDING_REVIEW' && status !== before
  showToast(endsReview ? '草稿已保存，重新提交后才会发布' : '草稿已保存')
}

interface StoryEditorOptions {
  /** Undefined for a new story. */
  readonly storyId: string | undefined
  /** Asks whether to restore unsaved text although the story was changed elsewhere since. */
  readonly wantsUnsaved: () => Promise<boolean | undefined>
  readonly tools?: PictureFieldOptions['tools']
}

/** The state of the story editor. */
export function createStoryEditor(
  page: Pick<Page, 'alive' | 'onClose'>,
  { storyId: firstId, wantsUnsaved, tools }: StoryEditorOptions,
) {
  const draft = stateHolder(NEW_STORY)
  const state = stateHolder<StoryEditorState>({
    phase: 'loading',
    errorText: '',
    saving: false,
    storyId: firstId,
    status: 'DRAFT',
    playCount: 0,
    agents: [],
  })
  let version: number | undefined

  const makePicture = (title: string) =>
    createPictureField(page, {
      uploadLater: true,
      pick: { maxWidth: 2200, quality: 88 },
      crop: { title, ratios: [9 / 16], maxWidth: 1080, maxHeight: 1920, quality: 90 },
      tools,
    })
  const cover = makePicture('裁剪故事封面')
  const background = makePicture('裁剪故事背景')
  const fields = [cover, background]
  const readPictures = () => fields.map((field) => field.read())
  const putPictures = (pictures: readonly (string | File)[]) => {
    for (const [at, field] of fields.entries()) field.set(pictures[at] ?? '')
  }

  /** The content that the service has. */
  let savedDraft = NEW_STORY
  let saved = contentOf(savedDraft)
  let savedPictures = readPictures()
  const noteSaved = () => {
    savedDraft = draft.get()
    saved = contentOf(savedDraft)
    savedPictures = readPictures()
  }
  const isSaved = (content: string, pictures: readonly unknown[]) =>
    content === saved && savedPictures.every((picture, at) => picture === pictures[at])
  const saves = createRepeatable<AuthorStory>(
    async (made) => (await fetchAuthorStory(made.id)).version === made.version,
  )
  const kept = keepWork(page, {
    name: () => `story:${state.get().storyId ?? 'new'}`,
    state: derivedHolder<object>(() => [draft.get(), ...readPictures()], [draft, cover.state, background.state]),
    write() {
      const now = { draft: draft.get(), pictures: readPictures() }
      if (isSaved(contentOf(now.draft), now.pictures)) return undefined
      return writeWithFiles({ ...now, version, savedDraft, savedPictures, sent: saves.findOpen() })
    },
  })

  saves.onChange(kept.update)

  function adopt(story: AuthorStory) {
    version = story.version
    state.patch({ storyId: story.id, status: story.status, playCount: story.playCount })
  }

  function show(story: AuthorStory, agents: readonly StoryAgentOption[]) {
    adopt(story)
    const others = story.agents.filter(({ agentId }) => !agents.some((agent) => agent.agentId === agentId))
    state.patch({ agents: [...agents, ...others] })
    draft.set(refreshAgents(story.draft, agents))
    putPictures([story.coverUrl, story.backgroundUrl])
    noteSaved()
  }

  const restored = createRestoredWork()

  /** Restores unsaved changes. If the story was changed elsewhere since, the author decides which version counts. */
  async function restore() {
    const text = await kept.start().catch(() => undefined)
    const found = asJsonObject(await readWithFiles(text ?? 'null'))
    const rest = asJsonObject(found?.draft)
    if (!found || !rest || !page.alive) return
    const stored = draft.get()
    const last = found.sent as OpenRequest | undefined
    const isOutdated = found.version !== version && (!last || contentOf(saveIn(last.key).draft) !== saved)
    const left = { ...NEW_STORY, ...(rest as Partial<StoryDraft>) }
    const before = asJsonObject(found.savedDraft) as StoryDraft | undefined
    // what wasn't changed here comes from the newer version
    const joined = isOutdated && before ? undoUnsaved(before, stored, left) : left
    const unsaved = refreshAgents(joined, state.get().agents)
    const [leftPictures, picturesBefore] = [found.pictures, found.savedPictures] as (typeof savedPictures | undefined)[]
    const pictures = savedPictures.map((picture, at) => {
      const own = leftPictures?.[at] ?? picture
      return isOutdated && own === picturesBefore?.[at] ? picture : own
    })
    if (isSaved(contentOf(unsaved), pictures)) return kept.forget()
    if (isOutdated && !(await wantsUnsaved())) return kept.forget()
    // an existing story was just loaded, with everything that has arrived
    if (version === undefined && last) saves.resume(last, sendSave(last.key))
    draft.set(unsaved)
    putPictures(pictures)
    if (isOutdated) return
    restored.offer(() => {
      saves.forget()
      draft.set((now) => undoUnsaved(unsaved, stored, now))
      putPictures(readPictures().map((picture, at) => (picture === pictures[at] ? savedPictures[at] : picture) ?? ''))
    })
  }

  let hasStarted = false
  async function load() {
    state.patch({ phase: 'loading', errorText: '' })
    const { storyId } = state.get()
    try {
      const agents = await fetchStoryAgents()
      const story = storyId === undefined ? undefined : await fetchAuthorStory(storyId)
      if (!page.alive) return
      if (story) show(story, agents)
      else state.patch({ agents })
    } catch (error) {
      if (page.alive) state.patch({ phase: 'failed', errorText: apiErrorTextOr(error, '创作内容加载失败') })
      return
    }
    if (!hasStarted) await restore()
    hasStarted = true
    state.patch({ phase: 'ready' })
  }
  const ready = load()

  /**
   * A save whose answer got lost may have arrived. It is sent again first, because its answer contains the story's id
   * and version. Without these, the next save would create a second story or be refused as outdated.
   */
  async function send(publish: boolean, pictures: { coverUrl: string; backgroundUrl: string }): Promise<AuthorStory> {
    const writeKey = (story: Partial<Save> = { storyId: state.get().storyId, version }) => {
      const save: Save = { draft: draft.get(), publish, ...story, ...pictures }
      return JSON.stringify(save)
    }
    const run = (key: string) => saves.run(key, sendSave(key))
    const last = await saves.settle(writeKey())
    if (last) adopt(last)
    return run(writeKey()).catch((error) => {
      if (state.get().storyId === undefined || !isGone(error)) throw error
      // the story was deleted elsewhere, so save the text as a new one
      return run(writeKey({}))
    })
  }

  return {
    draft: draft as Watchable<StoryDraft>,
    state: state as Watchable<StoryEditorState>,
    restored,
    cover,
    background,
    ready,
    load,
    /** Call this when the editor is opened again. The story's review may have ended meanwhile. */
    revisit() {
      const { phase, saving } = state.get()
      if (phase === 'ready' && !saving && isSaved(contentOf(draft.get()), readPictures())) void load()
    },
    change: (edit: (draft: StoryDraft) => StoryDraft) => draft.set(edit),

    async choosePicture(field: PictureField) {
      if (state.get().saving) return
      const before = field.state.get().shown
      await field.choose()
      const { shown, url } = field.state.get()
      if (page.alive && shown !== before && shown !== url) showToast('图片已准备好，将在保存或发布时上传')
    },

    mayLeave(): boolean {
      if (mustWaitForSending(state.get().saving)) return false
      // without a clear answer, the story may be saved
      if (!saves.findOpen()) void kept.tellUnsaved()
      return true
    },

    /** The preview shows the story as it was saved last. */
    tellPreviewed: () => void kept.tellUnsaved('预览里还没有未保存的修改'),

    /** Returns the story if the editor can close, and undefined if it stays open. */
    async save(publish: boolean): Promise<AuthorStory | undefined> {
      const { phase, saving, storyId, agents, status } = state.get()
      if (phase !== 'ready' || saving) return undefined
      const hasPicture = (field: PictureField) => field.state.get().shown.trim() !== ''
      const pictures = { hasCover: hasPicture(cover), hasBackground: hasPicture(background) }
      const fault = validateStoryDraft(draft.get(), pictures, publish)
      if (fault) {
        // a new object each time, so that the form scrolls to the field again
        state.patch({ fault })
        return void showToast(fault.text)
      }

      state.patch({ saving: true, fault: undefined })
      restored.close()
      let failure = '保存失败'
      const upload = (field: PictureField, failed: string) =>
        field.settle().catch((error) => {
          failure = failed
          throw error
        })
      try {
        const [coverUrl, backgroundUrl] = await Promise.all([
          upload(cover, '封面上传失败'),
          upload(background, '故事背景上传失败'),
        ])
        const story = await send(publish, { coverUrl, backgroundUrl })
        kept.forget()
        if (storyId === undefined)
          await takeRolesAlong(story.id).catch((error) => console.debug('保留角色设定失败：', error))
        if (!page.alive) return undefined
        show(story, agents)
        tellSaved(publish, status, story.status)
        return publish || storyId !== story.id ? story : undefined
      } catch (error) {
        if (page.alive) tellFailure(error, failure, showToast)
        return undefined
      } finally {
        state.patch({ saving: false })
      }
    },

    /** Returns whether the story was deleted. */
    async remove(): Promise<boolean> {
      const { storyId, saving } = state.get()
      if (storyId === undefined || saving) return false
      state.patch({ saving: true })
      try {
        await deleteAuthorStory(storyId)
        noteSaved()
        kept.forget()
        showToast('草稿已删除')
        return true
      } catch (error) {
        tellFailure(error, '草稿删除失败', showToast)
        return false
      } finally {
        state.patch({ saving: false })
      }
    },
  }
}

export type StoryEditor = ReturnType<typeof createStoryEditor>
