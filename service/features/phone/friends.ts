/*
 * Serves the user's contacts and groups, friend requests, and a searchable directory of agents.
 * Handlers read the caller's records from `phone` and `state` and shape them with the describing
 * functions below, where `describeAgent` supplies the fields that contacts, recommendations and
 * the detail page share. A friend request is recorded at once but decided by a timer, so the
 * client has to fetch the list again to learn the outcome.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { countComments } from '../../shared/commentBoard'
import { countFriends, signatureOf } from '../../shared/describeFriend'
import { describeReview } from '../../shared/describeReview'
import type { Friend, FriendRequest, Group } from '../../world/phone'
import type { Agent, Person } from '../../world/records'

/** How long an agent thinks about a friend request, in milliseconds. */
const THINKING = 2500

/**
 * The user's contacts in the messenger: friends, groups, requests, and agents to make friends with. Agents accept every
 * request that doesn't begin with "#拒绝".
 */
export default function addFriends(service: Service) {
  const { get, post, state } = service
  const { phone, agents } = state
  // Compares agent objects by identity, not by id.
  const areFriends = (user: Person, agent: Agent) => phone.friendsOf(user.id).some((friend) => friend.agent === agent)

  get('/user/getQQList', ({ user }) =>
    phone.friendsOf(user.id).map((friend) => describeContact(friend, friend.agent.authorId === user.id)),
  )
  const describeGroup = ({ id, userId, name, notice, avatarUrl, members }: Group) => ({
    id,
    groupName: name,
    avatarUrl,
    notice,
    memberCount: members.length,
    members: members.map((agent) => ({ modelId: agent.id, modelName: phone.nameFor(userId, agent) })),
  })
  get('/deziv/group/contact-list', ({ user }) => phone.groupsOf(user.id).map(describeGroup))

  // `reverse` works in place, but on the new array from `map`, so the stored requests keep their
  // order.
  get('/phone/getVerifyList', ({ user }) => phone.requestsOf(user.id).map(describeRequest).reverse())
  const letter = { verify_content: 'text', b_name: 'text', model_id: 'id' } as const
  post('/phone/sendVerify', { body: letter }, ({ user, body: { verify_content: words, b_name, model_id } }) => {
    if (!words.trim()) throw refuse(400, '请填写验证信息', { wrong: 'a request without words' })
    // An unknown id yields undefined here and is refused just like an agent of another kind.
    if (agents.get(model_id)?.kind !== 'STANDARD') throw refuse(400, '卡片不能加为好友')
    const request = phone.askToBeFriends(user.id, model_id, words, b_name)
    // The `s` flag lets the reason run over several lines. "#拒绝 太忙" gives the reason "太忙"; "#拒绝"
    // alone captures an empty string, which `||` replaces with the stock sentence. Passing
    // undefined as the reason means acceptance.
    const refusal = /^#拒绝\s*(.*)/s.exec(words)
    const answer = () => phone.answerRequest(request, refusal ? refusal[1] || '今天不想认识新朋友。' : undefined)
    setTimeout(answer, THINKING).unref()
  })

  const wanted = { page: 'int', type: 'int', pageSize: 'int', category: 'text?', keyword: 'text?' } as const
  get('/phone/getRecommendQQList', { query: wanted }, ({ user, query }) => {
    const { page, pageSize, category, keyword = '' } = query
    // Kept apart from `found` so that the categories sent back stay complete while a filter is
    // active.
    const all = state.publicAgents(user).filter(({ kind }) => kind === 'STANDARD')
    // A category matches either the agent's own category or one of its tags. The keyword is looked
    // for, case-sensitively, in one joined string, so a keyword containing a space can match
    // across the end of the name and the start of the introduction.
    const found = all
      .filter((agent) => !category || agent.category === category || agent.tags.includes(category))
      .filter(({ name, introduction, tags }) => [name, introduction, ...tags].join(' ').includes(keyword))
      .sort((one, other) => other.connections - one.connections)
    // With 45 hits and a page size of 20, page 2 is slice(20, 40) and has more, since 40 < 45;
    // page 3 holds the last five, and 60 < 45 is false. `total` counts all hits, not just this
    // page.
    return {
      records: found.slice((page - 1) * pageSize, page * pageSize).map((agent) => ({
        ...describeAgent(agent),
        model_tag: agent.tags,
        chat_number: agent.lines,
        connect_number: countFriends(phone, agent),
        has_add: areFriends(user, agent),
      })),
      total: found.length,
      hasMore: page * pageSize < found.length,
      categories: [...new Set(all.map((agent) => agent.category))],
    }
  })

  get('/phone/getQQInfo', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = agents.get(query.model_id)
    // An agent with a truthy `status` can be opened only by its author. Others get the same 404 as
    // for an unknown id, which doesn't reveal that the agent exists.
    if (!agent || (agent.status && agent.authorId !== user.id)) throw refuse(404, '智能体不存在')
    const friend = phone.friendsOf(user.id).find((one) => one.agent === agent)
    // For a stranger `friend` is undefined, so there is no remark and `has_add` is 0. The fallback
    // for `featuredImages` applies only if the form has no list at all: an empty list stays empty.
    return {
      ...describeAgent(agent),
      ...describeReview(agent),
      remark_name: friend?.remark,
      author_id: agent.authorId,
      model_type: agent.category,
      bg_url: agent.pictureUrl,
      featuredImages: agent.form?.dezIVImages ?? [agent.pictureUrl, agent.avatarUrl].filter(Boolean),
      comment_count: countComments(agent, user),
      has_add: friend ? 1 : 0,
    }
  })
}

/**
 * This constant and the two below are set only after the function above is defined. That works
 * because its handlers use them later, once the module has been evaluated.
 */
const describeAgent = (agent: Agent) => ({
  model_id: agent.id,
  model_name: agent.name,
  model_sign: signatureOf(agent),
  model_introduce: stripHtmlMarkup(agent.introduction),
  avatar_url: agent.avatarUrl,
  pre_status: agent.status ? 0 : 1,
})

/**
 * `has_add` can be fixed at 1 because the input is already a friend.
 */
const describeContact = ({ agent, remark }: Friend, isOwner: boolean) => ({
  ...describeAgent(agent),
  remark,
  has_add: 1,
  is_owner: isOwner,
})

const describeRequest = ({ id, agent, words, remark, state, refusal, createdAt }: FriendRequest) => ({
  id,
  model_id: agent.id,
  model_name: agent.name,
  avatar_url: agent.avatarUrl,
  verify_message: words,
  remark,
  status: state,
  reject_message: refusal,
  create_time: writeChinaTime(createdAt),
})
