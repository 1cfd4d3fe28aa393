/*
 * Handles the life of a standard agent's form: choosing or proposing a category, keeping drafts,
 * creating the agent and editing it later. Create and edit both go through readForm, which checks
 * the name and turns the app's fields into the values an agent needs, with the raw form kept
 * beside them. The edit page merges that raw form with the agent's current values. Drafts hold
 * forms unchecked, and creating an agent from a draft removes the draft.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { readObjectList, readText } from '@/core/json'
import { refuse } from '../../http/answers'
import type { Fields, Read } from '../../http/fields'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { changeAgent, findOwnAgent, makeAgent, type SavedAgent } from '../../shared/madeAgents'
import { categoriesIn } from '../../shared/making/categories'
import { mottoOf } from '../../shared/mottoOf'
import { settingOf } from '../../shared/settingOf'
import type { AgentDraft, Person } from '../../world/records'

/**
 * The fields that creating, editing and drafts have in common. editModel also uses these names to
 * tell which stored fields its own form replaces.
 */
const FORM = {
  model_name: 'text?',
  sex: 'text',
  model_introduction: 'text?',
  model_motto: 'text?',
  model_opening_remarks: 'text?',
  promote: 'text?',
  prompt_preset: 'text',
  dialogue_examples: 'list',
  world_book: 'list',
  first_type_id: 'id?',
  tag_names: 'list',
  background_music_id: 'id?',
  background_music_name: 'text?',
  status: 'int',
  allow_user_story: 'bool',
  force_token_billing: 'bool',
  screenshot_protected: 'bool',
  has_beauty: 'int',
  allow_script: 'int',
  speed: 'number',
  pitch: 'int',
  voice_name: 'text?',
  voice_id: 'id?',
  voiceWeightList: 'list',
  background_url: 'text?',
  avatar_url: 'text?',
  background_video_url: 'text?',
} as const satisfies Fields

/**
 * Adds what is sent on creating and in drafts but not on editing.
 */
const NEW_FORM = {
  ...FORM,
  draft_id: 'id?',
  agent_commands: 'list',
  classify_id: 'id?',
  background_type: 'int',
  has_voice: 'bool',
  has_more_voice: 'bool',
} as const satisfies Fields

/** Creating and editing agents, with drafts and categories. */
export default function addAgentForms(service: Service) {
  const { get, post, delete: remove, state, now } = service
  const categories = categoriesIn(state)
  const drafts = state.agentDrafts

  /**
   * Proposed categories wait for an administrator, who doesn't exist here. Until then only the user who proposed them
   * can use them.
   */
  const describeCategory = ({ id, name, proposedBy }: (typeof categories)[number]) => ({
    first_type_id: Number(id),
    first_type_name: name,
    pending: proposedBy !== '',
  })
  // Categories with an empty proposedBy are open to everybody; a proposed one is listed only for
  // its proposer.
  get('/model/getFirstType', ({ user }) =>
    categories.filter(({ proposedBy }) => !proposedBy || proposedBy === user.id).map(describeCategory),
  )
  post('/model/first-type/submissions', { body: { name: 'text' } }, ({ user, body }) => {
    // Compares with the whole list, so a name proposed by another user is taken too, though this
    // user doesn't see it.
    if (categories.some(({ name }) => name === body.name)) throw refuse(400, '这个分类已经有了')
    const category = { id: state.nextId(), name: body.name, proposedBy: user.id }
    // readForm searches this same array, so the new category can be used in a form right away.
    categories.push(category)
    return describeCategory(category)
  })

  // Throws on a blank name, so callers must run it before they change anything. The name is
  // trimmed: " Lin " is saved as "Lin". An empty greeting gets the default text, whereas an empty
  // introduction stays empty. Any other sex than the two known values becomes 其他, and an unknown
  // category id becomes an empty name.
  const readForm = (form: Read<typeof FORM>): SavedAgent => {
    if (!form.model_name?.trim()) throw refuse(400, '请填写智能体姓名')
    return {
      name: form.model_name.trim(),
      introduction: form.model_introduction ?? '',
      greeting: form.model_opening_remarks || '你好。',
      gender: form.sex === '男' || form.sex === '女' ? form.sex : '其他',
      category: categories.find(({ id }) => id === form.first_type_id)?.name ?? '',
      tags: readObjectList(form.tag_names, ({ name }) => readText(name)),
      pictureUrl: form.background_url ?? '',
      videoUrl: form.background_video_url,
      hasBeauty: form.has_beauty === 1,
      allowsScripts: form.allow_script === 1,
      isPublic: form.status === 1,
      form,
    }
  }

  const once = answerOnce()
  post('/model/createModel', { body: { ...NEW_FORM, request_id: 'text' } }, ({ user, body }) =>
    once(user, body.request_id, () => {
      // Comes before the draft is deleted, so a form that readForm refuses leaves the draft in
      // place.
      const { id } = makeAgent(service, user, 'STANDARD', readForm(body))
      // The draft id comes from the request, so the owner is compared first. A draft that is gone
      // or belongs to another user is passed over, and the agent is still created.
      if (body.draft_id && drafts.get(body.draft_id)?.userId === user.id) drafts.delete(body.draft_id)
      return id
    }),
  )

  // Builds the answer in three layers. Values derived from the agent come first, as defaults for
  // agents whose form is missing or incomplete. The stored form then overrides them. Name,
  // introduction, status and kind come last, so the agent's current values win over an older form.
  get('/model/getEditModelInfo', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = findOwnAgent(service, user, query.model_id)
    return {
      sex: agent.gender === '其他' ? '未设定' : agent.gender,
      model_motto: mottoOf(agent),
      model_opening_remarks: agent.greeting,
      promote: settingOf(agent),
      first_type_id: categories.find(({ name }) => name === agent.category)?.id ?? '1',
      tag_names: agent.tags.map((name) => ({ id: name, name })),
      background_url: agent.pictureUrl,
      background_video_url: agent.videoUrl ?? null,
      has_beauty: agent.hasBeauty ? 1 : 0,
      allow_script: agent.allowsScripts ? 1 : 0,
      allow_user_story: true,
      ...agent.form,
      model_name: agent.name,
      model_introduction: agent.introduction,
      status: agent.status === 'PRIVATE' ? 0 : 1,
      card_type: agent.kind === 'STANDARD' ? null : agent.kind,
    }
  })
  post('/model/editModel', { body: { ...FORM, model_id: 'id' } }, ({ user, body }) => {
    const agent = findOwnAgent(service, user, body.model_id)
    const saved = readForm(body)
    // keeps fields of the simulated phone's own form, which this form doesn't have
    const others = Object.entries(agent.form ?? {}).filter(([name]) => !(name in FORM))
    // The new form replaces the stored one, so fields it doesn't know must be carried over by
    // hand. For example, classify_id is sent on creating but isn't in FORM, so an edit keeps it.
    // Where both have a field, the newly sent value wins.
    changeAgent(service, agent, { ...saved, form: { ...Object.fromEntries(others), ...saved.form } })
  })

  // A missing draft has no userId, so one comparison covers both cases, and another user's draft
  // gets the same 404 as an unknown id.
  const findDraft = (user: Person, id: string | undefined): AgentDraft => {
    const draft = drafts.get(id ?? '')
    if (draft?.userId !== user.id) throw refuse(404, '草稿不存在')
    return draft
  }
  post('/model/createDraft', { body: { ...NEW_FORM, request_id: 'text' } }, ({ user, body }) =>
    once(user, body.request_id, () => {
      const id = state.nextId()
      drafts.set(id, { id, userId: user.id, updatedAt: now(), form: body })
      return { draft_id: id }
    }),
  )
  post('/model/updateDraft', { body: { ...NEW_FORM, draft_id: 'id', request_id: 'text?' } }, ({ user, body }) => {
    // Swaps the whole form instead of merging fields; the draft keeps its id and owner. findDraft
    // throws before anything is assigned.
    Object.assign(findDraft(user, body.draft_id), { updatedAt: now(), form: body })
  })
  get('/model/getDraftInfo', { query: { draft_id: 'id' } }, ({ user, query }) => findDraft(user, query.draft_id).form)
  // The form may carry a draft_id of its own, so the real id is written after the spread.
  get('/model/getDraftList', ({ user }) =>
    [...drafts.values()]
      .filter(({ userId }) => userId === user.id)
      .map(({ id, updatedAt, form }) => ({ ...form, draft_id: id, update_time: writeChinaTime(updatedAt) })),
  )
  remove('/model/drafts/:id', ({ user, params }) => {
    drafts.delete(findDraft(user, params.id).id)
  })
}
