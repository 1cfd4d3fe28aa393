import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { agentDetails, ownAgents, parseAgentDetail } from '.'
import { fetchAgentDetail } from './agentDetail'
import { parseMyAgent } from './ownAgents'

const kit = runTestService()

test.each([
  [
    { author_released: true, author_deleted: true },
    { authorName: '作者已离开', authorHandle: '@作者已离开' },
  ],
  [{}, { authorName: '神秘旅客', authorHandle: '', reviewState: 'normal', contentReviewState: undefined }],
  [{ author_name: '已注销用户' }, { authorDeleted: true, authorReleased: false }],
  [{ pre_status: 2 }, { reviewState: 'rejected', isPrivate: false }],
  [{ pre_status: 5 }, { reviewState: 'normal', isPrivate: true }],
  [{ content_review_state: 'x', contentReviewState: '3 ' }, { contentReviewState: 3 }],
  [{ comments_closed: null, commentsClosed: 'YES' }, { commentsClosed: true }],
  [{ comments_closed: false, commentsClosed: true }, { commentsClosed: false }],
])('the agent record %j is read as %j', (answer, expected) =>
  expect(parseAgentDetail('1', answer)).toMatchObject(expected),
)

test.each([
  [{ pre_status: '1' }, { review: 'nomal', listedPublicly: true, boostable: false, pinned: false }],
  [{ status: '1' }, { review: 'private', listedPublicly: false, boostable: true }],
  [
    { pre_status: 1, status: 0 },
    { listedPublicly: false, boostable: false },
  ],
  [
    { pre_status: 1, status: 1, report_hidden: '1' },
    { listedPublicly: false, boostable: false },
  ],
  [
    { pre_status: 0, status: 1, profile_pinned_at: '' },
    { review: 'reviewing', boostable: false, pinned: true },
  ],
])('the record %j of an own agent is read as %j', (answer, expected) =>
  expect(parseMyAgent({ model_id: '1', ...answer })).toMatchObject(expected),
)

test('a missing agent is an error, and loaded agents are not shown to the next user', async () => {
  await expect(fetchAgentDetail('404404')).rejects.toThrow('该智能体不存在或已不可访问')
  const detail = agentDetails.of('10001')
  await Promise.all([detail.refresh(), ownAgents.refresh()])
  expect(detail.state.get().value).toMatchObject({ agentName: '沈砚', authorName: '晚风有信', liked: true })
  expect(ownAgents.state.get().value?.map(({ agentId }) => agentId)).toContain('10001')
  await kit.signIn('13800000006')
  expect([detail.state.get().value, ownAgents.state.get().value]).toEqual([undefined, undefined])
})
