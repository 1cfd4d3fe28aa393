/*
 * Answers with the full description of one agent and passes on an author's wish to release it. The
 * first route looks up the agent and its author, refuses if the user may not see it, and then
 * joins the agent's own fields with the frame, title and review parts that shared helpers
 * describe. The second leaves everything to releaseAgent.
 */
import { chinaDate } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeReview } from '../../shared/describeReview'
import { describeTitle } from '../../shared/describeTitle'
import { TOKEN_BILLED_AGENT } from '../../shared/languageModels'
import { releaseAgent } from '../../shared/madeAgents'
import { mottoOf } from '../../shared/mottoOf'

/** Everything about one agent, for its page, its chat and its comments. */
export default function addAgentDetail(service: Service) {
  const { get, post, state } = service
  get('/model/getModelInfo', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = state.agents.get(query.model_id)
    const author = state.people.get(agent?.authorId ?? '')
    // An agent with any status set is visible to its author alone, and people whom the author has
    // blocked never see it. Both cases get the same answer as an unknown id, so the reply does not
    // tell that the agent exists.
    const isHidden = author?.blocked.has(user.id) || (agent?.status && author !== user)
    if (!agent || isHidden) throw refuse(404, '智能体不存在')
    const frame = describeFrame(author)
    // The author can be undefined here. author_released looks at the agent's author id alone,
    // while author_deleted also needs the lookup to have failed, so the two are never true
    // together.
    return {
      model_id: agent.id,
      model_name: agent.name,
      model_introduction: agent.introduction,
      model_motto: mottoOf(agent),
      model_opening_remarks: agent.greeting,
      avatar_url: agent.pictureUrl,
      background_video_url: agent.videoUrl ?? '',
      tag_names: agent.tags.map((name, index) => ({ id: index + 1, name })),
      author_id: agent.authorId,
      author_name: author?.name ?? '',
      author_deleted: author === undefined && agent.authorId !== '',
      author_released: agent.authorId === '',
      author_avatar_url: author?.avatarUrl ?? '',
      author_avatar_frame_key: frame.avatar_frame_key,
      author_avatar_frame_url: frame.avatar_frame_url,
      // true if the user is the author
      has_author: agent.authorId === user.id,
      ...describeTitle(author),
      create_at: chinaDate(agent.createdAt),
      connect_count: agent.connections,
      chat_number: agent.lines,
      like_count: agent.likes,
      vote_status: agent.likedBy.has(user.id),
      card_type: agent.kind === 'STANDARD' ? null : agent.kind,
      ...describeReview(agent),
      comments_closed: agent.commentsClosed === true,
      has_beauty: agent.hasBeauty ?? false,
      has_voice: true,
      allow_script: agent.allowsScripts ?? false,
      force_token_billing: agent.name === TOKEN_BILLED_AGENT,
    }
  })

  post('/model/releaseAgent', { query: { model_id: 'id' } }, ({ user, query }) =>
    releaseAgent(service, user, query.model_id),
  )
}
