/*
 * Lets users create, edit, list, release and delete their own agents from the messenger. A
 * submitted form takes two paths: `readForm` turns it into what the shared agent functions store,
 * and `save` then puts the avatar and phone number directly on the agent. The agents live in
 * `state.agents` with all others, so phone numbers are checked against that whole map before
 * anything is created or changed. For editing, `describeForm` goes the other way and rebuilds the
 * form from the agent.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { readObjectList, readText } from '@/core/json'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { refuse } from '../../http/answers'
import type { Fields, Read } from '../../http/fields'
import type { Service } from '../../server'
import { rejectionOf } from '../../shared/agentReviews'
import { countFriends, signatureOf } from '../../shared/describeFriend'
import { describeReview } from '../../shared/describeReview'
import {
  changeAgent,
  deleteAgent,
  findOwnAgent,
  makeAgent,
  releaseAgent,
  type SavedAgent,
} from '../../shared/madeAgents'
import { settingOf } from '../../shared/settingOf'
import { type Phone, phoneNumberOf } from '../../world/phone'
import type { Agent } from '../../world/records'

const BY_ID = { query: { model_id: 'id' } } as const

const FORM = {
  model_name: 'text',
  model_prompt: 'text',
  dialogue_examples: 'list',
  model_introduce: 'text',
  model_sign: 'text?',
  phone_number: 'text',
  poke_text: 'text?',
  voice_id: 'id',
  voice_speed: 'number',
  voice_pitch: 'int',
  voiceWeightList: 'list',
  model_tag: 'list',
  avatar_url: 'text?',
  bg_url: 'text?',
  dezIVImages: 'list',
  status: 'bool',
  screenshot_protected: 'bool',
} as const satisfies Fields

/** If there is only one picture, it is used for both the avatar and the background. */
const readForm = (form: Read<typeof FORM>, old?: Agent): SavedAgent => ({
  name: form.model_name,
  introduction: form.model_introduce,
  greeting: old?.greeting ?? '你好，我是新来的。',
  gender: old?.gender ?? '其他',
  category: old?.category ?? '陪伴',
  tags: readObjectList(form.model_tag, ({ name }) => readText(name)),
  pictureUrl: form.bg_url ?? form.avatar_url ?? '',
  isPublic: form.status,
  // keeps fields of the app's own form, which this form doesn't have; there the description is called "promote"
  form: { ...old?.form, ...form, promote: form.model_prompt },
})

/** Agents that users create in the phone's messenger. They also appear in the rest of the app. */
export default function addOwnFriends(service: Service) {
  const { get, post, state } = service

  // `filter` returns a new array, so sorting it in place doesn't disturb the map. The newest agent
  // comes first.
  get('/phone/getDezIVManageList', ({ user }) =>
    [...state.agents.values()]
      .filter(({ authorId }) => authorId === user.id)
      .sort((one, other) => other.createdAt - one.createdAt)
      .map((agent) => describeManaged(agent, state.phone)),
  )
  post('/phone/deleteDezIV', BY_ID, ({ user, query }) => deleteAgent(service, user, query.model_id))
  post('/phone/releaseDezIV', BY_ID, ({ user, query }) => releaseAgent(service, user, query.model_id))

  // Runs after the agent is made or changed, because it writes to the agent itself. A missing
  // avatar is stored as an empty string here, while `readForm` uses the avatar as the picture if
  // there is no background.
  const save = (agent: Agent, { avatar_url, phone_number }: Read<typeof FORM>) =>
    Object.assign(agent, { avatarUrl: avatar_url ?? '', phoneNumber: phone_number })
  // A number must be unique among the agents of all users, not just this user's. When editing,
  // `own` is left out of the search, otherwise saving a form with an unchanged number would be
  // refused.
  const checkNumber = (number: string, own?: Agent) => {
    const isTaken = [...state.agents.values()].some((agent) => agent !== own && phoneNumberOf(agent) === number)
    if (isTaken) throw refuse(400, '这个手机号已经有智能体在用了，请换一个')
  }

  post('/phone/createDezIV', { body: FORM }, ({ user, body }) => {
    // Checked first, so that a refused number leaves no half-made agent behind.
    checkNumber(body.phone_number)
    const agent = makeAgent(service, user, 'STANDARD', readForm(body))
    save(agent, body)
    state.phone.befriend(user.id, agent.id)
    return { model_id: agent.id }
  })
  get('/phone/getEditInfo', BY_ID, ({ user, query }) => describeForm(findOwnAgent(service, user, query.model_id)))
  // `model_id` is split off because `readForm` copies all fields it gets into the agent's stored
  // form. The agent is looked up before the number check, which needs it to ignore the agent's own
  // number.
  post('/phone/updateQQ', { body: { ...FORM, model_id: 'id' } }, ({ user, body: { model_id, ...form } }) => {
    const agent = findOwnAgent(service, user, model_id)
    checkNumber(form.phone_number, agent)
    changeAgent(service, agent, readForm(form, agent))
    save(agent, form)
  })
}

/**
 * The order matters. Fields above the spread are defaults that the stored form replaces: `V01` is
 * only used if the form has no `voice_id`. Fields below it come from the agent and win over the
 * stored form, so later changes to the agent show up here.
 */
const describeForm = (agent: Agent) => ({
  model_sign: signatureOf(agent),
  voice_id: 'V01',
  dezIVImages: [{ id: `${agent.id}-1`, image_url: agent.pictureUrl, order: 1 }],
  ...agent.form,
  model_prompt: settingOf(agent),
  model_id: agent.id,
  model_name: agent.name,
  model_introduce: agent.introduction,
  model_tag: agent.tags.map((name) => ({ id: '', name })),
  phone_number: phoneNumberOf(agent),
  avatar_url: agent.avatarUrl,
  bg_url: agent.pictureUrl,
  status: agent.status !== 'PRIVATE',
})

/**
 * An entry of the management list, with the state of the review and some counts. Unlike in the
 * edit form, the introduction loses its markup here, since the form must give back the text as it
 * was entered.
 */
const describeManaged = (agent: Agent, phone: Phone) => ({
  ...describeReview(agent),
  model_id: agent.id,
  model_name: agent.name,
  model_type: agent.category,
  model_introduce: stripHtmlMarkup(agent.introduction),
  model_sign: signatureOf(agent),
  model_tag: agent.tags.map((name) => ({ name })),
  avatar_url: agent.avatarUrl,
  status: agent.status !== 'PRIVATE',
  pre_reason: rejectionOf(agent),
  chat_number: agent.lines,
  connect_number: countFriends(phone, agent),
  create_time: writeChinaTime(agent.createdAt),
})
