import type { Service } from '../server'
import type { Friend, Group } from '../world/phone'

/** Whom the person knows in the messenger: friends, groups, and requests to become friends. */
export default function addFriends({ get, state: { phone } }: Service) {
  get('/user/getQQList', ({ user }) =>
    phone.friendsOf(user.id).map((friend) => describeContact(friend, friend.agent.authorId === user.id)),
  )
  get('/deziv/group/contact-list', ({ user }) => phone.groupsOf(user.id).map(describeGroup))
}

const describeContact = ({ agent, remark }: Friend, isOwner: boolean) => ({
  model_id: agent.id,
  model_name: agent.name,
  remark,
  // that of some is a whole page
  model_introduce: agent.hasBeauty ? '' : agent.introduction,
  avatar_url: agent.avatarUrl,
  has_add: 1,
  pre_status: agent.status ? 0 : 1,
  is_owner: isOwner,
})

const describeGroup = ({ id, name, notice, members }: Group) => ({
  id,
  groupName: name,
  notice,
  memberCount: members.length,
  members: members.map(({ id: modelId, name: modelName }) => ({ modelId, name: modelName })),
})
