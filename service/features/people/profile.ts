/*
 * Shows and edits the user's own profile, and lists and pins their agents. agentsOf takes agents
 * from the whole of state.agents, whatever their review status, so the figures cover more than
 * what is public. A pin is a time in pinnedAt, which the pin route sets and the list sorts by.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeReview } from '../../shared/describeReview'
import { describeTitle } from '../../shared/describeTitle'

/** The user's own profile and agents. */
export default function addProfile({ get, post, put, state, now }: Service) {
  const agentsOf = (authorId: string) => [...state.agents.values()].filter((agent) => agent.authorId === authorId)

  get('/user/getUserInfo', ({ user }) => ({
    user_id: user.id,
    display_id: user.displayId,
    user_name: user.name,
    avatar_url: user.avatarUrl,
    user_introduce: user.introduction,
    connection_count: agentsOf(user.id).reduce((sum, { connections }) => sum + connections, 0),
    model_number: agentsOf(user.id).length,
    fan_count: [...state.people.values()].filter((person) => person.follows.has(user.id)).length,
    concern_count: user.follows.size,
    background_url: user.backgroundUrl ?? '',
    background_video_url: user.backgroundVideoUrl ?? '',
    ...describeFrame(user),
    equipped_title: describeTitle(user),
  }))

  const edited = { user_name: 'text', user_introduce: 'text?', avatar_url: 'text?', background_url: 'text?' } as const
  // An edit replaces all four fields: an optional one that is left out is emptied, not kept, so a
  // caller must send the old values along. The name is checked first, so a refused edit changes
  // nothing.
  post('/user/editUser', { body: edited }, ({ user, body }) => {
    if (body.user_name.includes('官方')) throw refuse(400, '昵称里不能有“官方”')
    user.name = body.user_name
    user.introduction = body.user_introduce ?? ''
    user.avatarUrl = body.avatar_url ?? ''
    user.backgroundUrl = body.background_url
  })

  /** Pinned agents first, then the newest. */
  get('/model/getMyModel', ({ user }) =>
    agentsOf(user.id)
      .sort((a, b) => (b.pinnedAt ?? 0) - (a.pinnedAt ?? 0) || b.createdAt - a.createdAt)
      .map((agent) => ({
        model_id: agent.id,
        model_name: agent.name,
        avatar_url: agent.pictureUrl,
        model_introduction: agent.introduction,
        connect_count: agent.connections,
        ...describeReview(agent),
        status: 1,
        report_hidden: 0,
        profile_pinned_at: agent.pinnedAt ? writeChinaTime(agent.pinnedAt) : null,
        card_type: agent.kind === 'STANDARD' ? null : agent.kind,
      })),
  )

  put('/model/profile-pin', { query: { model_id: 'id', pinned: 'bool' } }, ({ user, query }) => {
    const agent = state.agents.get(query.model_id)
    // An unknown id gives undefined here and is refused with 403, just like somebody else's agent.
    // Below this line the agent is certain to exist.
    if (agent?.authorId !== user.id) throw refuse(403, '只能置顶自己的智能体')
    // Pinning again renews the time and moves the agent to the front. Undefined unpins it, as the
    // sort counts that as 0.
    agent.pinnedAt = query.pinned ? now() : undefined
  })
}
