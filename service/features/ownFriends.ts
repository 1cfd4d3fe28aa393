/*
 * Lists a user's own STANDARD agents, newest first, and lets the user delete or release an agent.
 * The changes go through findOwnAgent and releaseAgent, and nothing is kept here, so each list
 * shows state.agents as it is at that moment.
 */
import type { Service } from '../server'
import { describeReview } from '../shared/describeReview'
import { findOwnAgent, releaseAgent } from '../shared/madeAgents'
import type { Agent } from '../world/records'

const BY_ID = { query: { model_id: 'id' } } as const

/** Agents that people make for the phone's messenger. They are the same as those of the app. */
export default function addOwnFriends(service: Service) {
  const { get, post, state } = service

  get('/phone/getDezIVManageList', ({ user }) =>
    [...state.agents.values()]
      .filter(({ authorId, kind }) => authorId === user.id && kind === 'STANDARD')
      .sort((one, other) => other.createdAt - one.createdAt)
      .map(describeManaged),
  )
  post('/phone/deleteDezIV', BY_ID, ({ user, query }) => {
    state.agents.delete(findOwnAgent(service, user, query.model_id).id)
  })
  post('/phone/releaseDezIV', BY_ID, ({ user, query }) => releaseAgent(service, user, query.model_id))
}

/**
 * The review fields come first, so a key repeated below wins over them. An agent with hasBeauty
 * gets an empty introduction and sign; otherwise the sign is the text before the first “。”, or the
 * whole introduction if there is none. PRIVATE alone makes status false.
 */
const describeManaged = (agent: Agent) => ({
  ...describeReview(agent),
  model_id: agent.id,
  model_name: agent.name,
  model_type: agent.category,
  model_introduce: agent.hasBeauty ? '' : agent.introduction,
  model_sign: agent.hasBeauty ? '' : agent.introduction.split('。')[0],
  model_tag: agent.tags.map((name) => ({ name })),
  avatar_url: agent.avatarUrl,
  status: agent.status !== 'PRIVATE',
  pre_reason: agent.status === 'REJECTED' ? '头像里的人物看起来未成年，请更换头像后重新提交。' : '',
  chat_number: agent.chats,
  connect_number: agent.likes,
  create_time: new Date(agent.createdAt).toISOString(),
})
