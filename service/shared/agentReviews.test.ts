/*
 * Takes one agent through rejection, appeal and a second review by calling the review functions
 * directly, with small numbers as times.
 */
import { expect, test } from 'vitest'
import type { Agent } from '../world/records'
import { appealReview, rejectionOf, reviewAgent } from './agentReviews'

const makeAgent = (form: object) => ({ name: '林夕', introduction: '', greeting: '', form }) as unknown as Agent

test('a rejected agent shows the reason until its author appeals, and can pass the next review', () => {
  const agent = makeAgent({ model_motto: '加微信 linxi' })
  reviewAgent(agent, true, 1)
  expect(agent).toMatchObject({ status: 'REJECTED', safetyState: 2 })
  expect(rejectionOf(agent)).toBe('AI审核未通过：作者导语里出现了联系方式「加微信 linxi」')

  appealReview(agent, '那是她的笔名', 2)
  expect(agent).toMatchObject({ status: 'REVIEWING', safetyState: 3 })
  // The appeal keeps the note of the rejection, so the reason is empty only because the status has
  // changed.
  expect([rejectionOf(agent), agent.reviewNotes?.map(({ type }) => type)]).toEqual(['', ['reject', 'appeal']])

  reviewAgent(agent, false, 3)
  expect(agent).toMatchObject({ status: 'PRIVATE', safetyState: 1 })
})
