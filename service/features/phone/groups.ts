/*
 * Creates and removes groups of agents and edits their settings, members and stored messages.
 * Handlers fetch the group under the caller's id and change that object in place. Member changes
 * are checked completely before the assignment, so a refused request leaves the group as it was.
 * Changes to the profile, nickname or members answer with the whole updated group.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { signatureOf } from '../../shared/describeFriend'
import type { Group } from '../../world/phone'
import type { Agent, Person } from '../../world/records'

/**
 * MOST limits both creating a group and adding to it; LEAST is checked only when a member is
 * removed.
 */
const [LEAST, MOST] = [2, 4]

/** Members and settings of groups in the phone's messenger. `microChat.ts` has their messages. */
export default function addGroups({ get, post, put, delete: remove, state }: Service) {
  const { phone } = state
  const describeAgent = (agent: Agent, user: Person) => ({
    modelId: agent.id,
    name: phone.nameFor(user.id, agent),
    avatarUrl: agent.avatarUrl,
    subtitle: signatureOf(agent),
  })
  // Optional settings are sent as empty strings when unset. Availability is asked for anew at each
  // call, since it isn't stored with the group.
  const describe = (group: Group, user: Person) => ({
    id: group.id,
    groupName: group.name,
    myNickname: group.nickname ?? '',
    avatarUrl: group.avatarUrl ?? '',
    chatBackgroundUrl: group.backgroundUrl ?? '',
    members: group.members.map((agent) => ({
      ...describeAgent(agent, user),
      available: phone.isAvailable(user.id, agent),
    })),
  })
  // Returns the stored message itself, so callers can edit it in place or find its index.
  const messageOf = (group: Group, messageId = '') => {
    const message = group.messages.find(({ id }) => id === messageId)
    if (!message) throw refuse(404, '消息不存在')
    return message
  }

  post('/deziv/group/create', { body: { groupName: 'text', modelIds: 'list' } }, ({ user, body }) => {
    // A single agent is enough to start a group, although removal later stops at two. The length
    // is that of the raw list, so an id given twice counts twice.
    if (body.modelIds.length < 1 || body.modelIds.length > MOST) throw refuse(400, '请选择 1 至 4 个智能体')
    return describe(phone.makeGroup(user.id, body.groupName, body.modelIds.map(String)), user)
  })
  get('/deziv/group/:id', ({ user, params: { id = '' } }) => describe(phone.groupOf(user.id, id), user))
  remove('/deziv/group/:id', ({ user, params: { id = '' } }) => phone.removeGroup(user.id, id))
  const profile = { groupName: 'text?', avatarUrl: 'text?' } as const
  put('/deziv/group/:id/profile', { body: profile }, ({ user, body, params: { id = '' } }) => {
    const group = phone.groupOf(user.id, id)
    // The two fields treat blanks differently. A blank name is trimmed to nothing and `||` keeps
    // the old one, while `??` accepts an empty avatar address, which clears the picture; only a
    // missing address keeps it.
    group.name = body.groupName?.trim() || group.name
    group.avatarUrl = body.avatarUrl ?? group.avatarUrl
    return describe(group, user)
  })
  put('/deziv/group/:id/my-nickname', { body: { nickname: 'text' } }, ({ user, body, params: { id = '' } }) => {
    const group = phone.groupOf(user.id, id)
    group.nickname = body.nickname
    return describe(group, user)
  })

  get('/deziv/group/:id/available-agents', ({ user, params: { id = '' } }) => {
    const { members } = phone.groupOf(user.id, id)
    const friends = phone.friendsOf(user.id).map(({ agent }) => agent)
    // Offers friends who could be added: not yet members, and available to this user.
    return friends
      .filter((agent) => !members.includes(agent) && phone.isAvailable(user.id, agent))
      .map((agent) => describeAgent(agent, user))
  })
  post('/deziv/group/:id/members', { body: { modelIds: 'list' } }, ({ user, body, params: { id = '' } }) => {
    const group = phone.groupOf(user.id, id)
    // Looks the ids up among the user's friends, not among all agents.
    const agents = body.modelIds.map((agentId) => phone.friendOf(user.id, String(agentId)).agent)
    // The Set removes duplicates before the limit is checked. Three members plus one of them again
    // and one new agent make four, which is allowed. Present members keep their places and new
    // ones follow.
    const members = [...new Set([...group.members, ...agents])]
    if (members.length > MOST) throw refuse(400, '群聊最多支持 4 个智能体')
    group.members = members
    return describe(group, user)
  })
  remove('/deziv/group/:id/members/:agentId', ({ user, params: { id = '', agentId } }) => {
    const group = phone.groupOf(user.id, id)
    // Comes before the membership check, so in a group of two even an unknown id gets 400 and not
    // 404.
    if (group.members.length <= LEAST) throw refuse(400, '群聊至少需要保留 2 个智能体')
    if (!group.members.some((agent) => agent.id === agentId)) throw refuse(404, '智能体不在群聊中')
    group.members = group.members.filter((agent) => agent.id !== agentId)
    return describe(group, user)
  })

  put('/deziv/group/:id/messages/:messageId', { body: { content: 'text' } }, ({ user, body, params }) => {
    messageOf(phone.groupOf(user.id, params.id ?? ''), params.messageId).text = body.content
  })
  remove('/deziv/group/:id/messages/:messageId', ({ user, params }) => {
    const { messages } = phone.groupOf(user.id, params.id ?? '')
    // `messageOf` throws for an unknown id before splice runs; otherwise the index -1 would delete
    // the last message. Both `groupOf` calls must give the same list, as indexOf compares by
    // identity.
    messages.splice(messages.indexOf(messageOf(phone.groupOf(user.id, params.id ?? ''), params.messageId)), 1)
  })
}
