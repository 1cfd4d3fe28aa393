/*
 * Lets authors write stories: it lists the agents they may cast and their own stories, saves the
 * editor's form, and moves a story between draft, review and published. Each route that takes a
 * story id goes through findOwn, which also brings reviews up to date before the story is read.
 * Saving builds a whole new record under the same id, while publishing and unpublishing change the
 * stored record in place. Version numbers keep two open editors from overwriting each other.
 */
import { type JsonObject, readObjectList, readText } from '@/core/json'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { describeStory, describeStoryAgent, describeStoryDetail, finishReviews } from '../../shared/describeStory'
import { missingIn, storyForm, tellsTheSame } from '../../shared/storyForm'
import type { Person, Story } from '../../world/records'

/**
 * The form helper returns what is lacking, and that text is put into the refusal, so the author
 * learns what to add. An empty result lets the form pass.
 */
function refuseIncomplete(form: JsonObject) {
  const missing = missingIn(form)
  if (missing) throw refuse(400, `故事还不完整，发布前请先补上${missing}`)
}

/** Writing stories: the author's list, the editor and publishing. */
export default function addStoryAuthor({ get, post, delete: remove, state, now }: Service) {
  const once = answerOnce()

  const findOwn = (user: Person, id = ''): Story => {
    finishReviews(state, now())
    const story = state.stories.get(id)
    // An unknown id makes the left side undefined, so it gets the same answer as a story of
    // somebody else.
    if (story?.authorId !== user.id) throw refuse(404, '故事不存在')
    return story
  }
  const describe = (story: Story, user: Person) => describeStoryDetail(state, story, user, 'author')

  get('/story/author/agents', ({ user }) => {
    const own = [...state.agents.values()].filter(({ authorId, kind }) => authorId === user.id && kind === 'STANDARD')
    // The user's own agents are left out here because they are already in the first list. A
    // friend's agent counts as allowed unless its form says false explicitly, so one without a
    // form or without the setting can be cast.
    const friends = state.phone
      .friendsOf(user.id)
      .map(({ agent }) => agent)
      .filter(({ authorId, kind, status }) => authorId !== user.id && kind === 'STANDARD' && !status)
      .filter(({ form }) => form?.allow_user_story !== false)
    return [...own, ...friends].map((agent) => ({ ...describeStoryAgent(agent), owned: agent.authorId === user.id }))
  })

  get('/story/author/list', { query: { page: 'int', size: 'int' } }, ({ user, query: { page, size } }) => {
    finishReviews(state, now())
    const own = [...state.stories.values()]
      .filter(({ authorId }) => authorId === user.id)
      .sort((a, b) => b.updatedAt - a.updatedAt)
    const end = page * size
    const items = own.slice(end - size, end).map((story) => describeStory(state, story))
    return { items, page, size, has_more: end < own.length }
  })

  get('/story/author/:id', ({ user, params }) => describe(findOwn(user, params.id), user))

  /** Stories are reviewed before they are published, unless this version has already been. */
  function publish(story: Story) {
    // The mark is set when a published story is withdrawn and is lost with the next save, so only
    // an unchanged story skips the review.
    story.status = story.isReviewed ? 'PUBLISHED' : 'PENDING_REVIEW'
    story.reviewReason = undefined
    story.updatedAt = now()
  }

  function save(user: Person, { request_id, ...form }: JsonObject, status: Story['status']): Story {
    const id = readText(form.story_id)
    const known = id ? findOwn(user, id) : undefined
    // The form must name the version it was loaded from; a record without a number counts as
    // version 1. If two editors load version 3, the first save stores version 4 and the second,
    // still sending 3, is refused.
    if (known && form.version !== (known.version ?? 1)) throw refuse(409, '故事已在别处修改，请重新打开后再保存')
    // What isn't listed here is dropped from the old record, including the review mark and the
    // review reason. The edition rises only when the old record was published or already reviewed:
    // a published edition 1 becomes 2, and further saves of that draft stay at 2. The plot
    // survives only while the new form still tells the same story, and the former endings, once
    // noted, are carried along unchanged.
    const story: Story = {
      id: known?.id ?? state.nextId(),
      authorId: user.id,
      title: readText(form.title, '未命名故事'),
      introduction: readText(form.introduction),
      coverUrl: readText(form.cover_url),
      agentIds: readObjectList(form.characters, ({ model_id }) => readText(model_id)).filter((one) =>
        state.agents.has(one),
      ),
      status,
      plays: known?.plays ?? 0,
      comments: known?.comments ?? [],
      updatedAt: now(),
      form,
      version: known ? (known.version ?? 1) + 1 : 1,
      edition: (known?.edition ?? 1) + (known?.status === 'PUBLISHED' || known?.isReviewed ? 1 : 0),
      plot: known && tellsTheSame(form, storyForm(known, state.agents)) ? known.plot : undefined,
      formerEndings: known?.formerEndings ?? known?.plot?.endings.map(({ kind }) => kind),
    }
    state.stories.set(story.id, story)
    return story
  }

  const STORY = {
    request_id: 'text',
    story_id: 'id?',
    version: 'int?',
    title: 'text?',
    cover_url: 'text?',
    background_url: 'text?',
    background_music_id: 'text?',
    background_music_name: 'text?',
    background_music_url: 'text?',
    introduction: 'text?',
    scene_setting: 'text?',
    default_model_type: 'int',
    story_type: 'text',
    player_role: 'text?',
    director_rules: 'text?',
    characters: 'list',
    chapters: 'list',
    opening_messages: 'list',
  } as const

  // The request id matters for retries: saving the same form twice would fail the version check,
  // or create a second story if it has no id yet.
  post('/story/author/save', { body: STORY }, ({ user, body }) =>
    once(user, body.request_id, () => describe(save(user, body, 'DRAFT'), user)),
  )
  post('/story/author/save-and-publish', { body: STORY }, ({ user, body }) => {
    // Checked before the save, so an incomplete form leaves the stored story as it was.
    refuseIncomplete(body)
    return once(user, body.request_id, () => describe(save(user, body, 'PENDING_REVIEW'), user))
  })

  post('/story/author/:id/publish', ({ user, params }) => {
    const story = findOwn(user, params.id)
    // There is no form in this request, so the check runs on one rebuilt from the stored story.
    refuseIncomplete(storyForm(story, state.agents))
    publish(story)
    return describe(story, user)
  })
  post('/story/author/:id/unpublish', ({ user, params }) => {
    const story = findOwn(user, params.id)
    // Must be read before the next line overwrites the status. A story withdrawn while still
    // waiting for its review doesn't get the mark.
    if (story.status === 'PUBLISHED') story.isReviewed = true
    story.status = 'DRAFT'
    return describe(story, user)
  })
  remove('/story/author/:id', ({ user, params }) => {
    state.stories.delete(findOwn(user, params.id).id)
  })
}
