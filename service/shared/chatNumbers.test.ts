/*
 * Checks the numbers shown around a chat: what a reply costs, how affection grows, and how many
 * messages were exchanged. Each test makes its own world with a fixed clock, so its changes don't
 * reach the others.
 */
import { expect, test } from 'vitest'
import { makeWorld } from '../world/makeWorld'
import { describeAffinity } from './describeAffinity'
import { MODELS } from './languageModels'
import { countSaid, forgetWords } from './sharedPast'
import { estimateReply, replyPrice } from './talk/replyPrice'

/**
 * Noon in China, well away from the change of day.
 */
const NOW = Date.parse('2026-03-05T12:00:00+08:00')

test('a reply costs the price of its model, or lies within the estimate if it is billed by tokens', () => {
  const world = makeWorld(() => NOW)
  const user = world.people.get('20001')
  if (!user) throw new Error('nobody is there')
  for (const { id, cost_per_msg } of MODELS) {
    const wanted = { model_id: '10001', type: Number(id) }
    // The estimate and the price get the same request, so they can be compared directly.
    const { tokenBilled, nextCostMin, nextCostMax } = estimateReply(world, user, wanted)
    const price = replyPrice(world, user, wanted, NOW)
    if (tokenBilled) expect([nextCostMin <= price, price <= nextCostMax]).toEqual([true, true])
    else expect(price).toBe(cost_per_msg)
  }
  const dear = { model_id: '10001', type: 4 }
  expect(replyPrice(world, user, { ...dear, thinking_enabled: true }, NOW)).toBe(12)
  // The pass ends one millisecond after `NOW`, so it is still valid. It makes type 1 free, while
  // type 4 still costs 6.
  user.chatPassUntil = NOW + 1
  expect([dear, { ...dear, type: 1 }].map((wanted) => replyPrice(world, user, wanted, NOW))).toEqual([6, 0])
})

test('affection grows up to a daily limit, which starts again at midnight in China', () => {
  const say = (time: string, times: number) =>
    Array.from({ length: times }, (_, place) => ({
      id: `${time} ${place}`,
      from: 'user' as const,
      text: '在',
      createdAt: Date.parse(time),
    }))
  // The two groups are two minutes apart but on different days in China. The 25 earlier messages
  // count as 20, and the 2 new ones bring the total to 22.
  const [before, today] = [say('2026-03-04T23:59:00+08:00', 25), say('2026-03-05T00:01:00+08:00', 2)]
  expect(describeAffinity([...today, ...before], NOW)).toMatchObject({
    affinity: 22,
    todayGained: 2,
    dailyCapReached: false,
  })
  // Half a minute before midnight, the 20 points still belong to today, so the limit is reached.
  expect(describeAffinity(before, Date.parse('2026-03-04T23:59:30+08:00')).dailyCapReached).toBe(true)
})

test('deleted messages still count in the number of messages with an agent', () => {
  const world = makeWorld(() => NOW)
  const chat = world.chatOf('20001', '10001')
  const said = countSaid(world, '20001', '10001')
  expect(said).toBeGreaterThan(0)
  // `splice(0)` empties the chat's own array and hands the removed messages to `forgetWords`,
  // which lets `countSaid` still include them.
  forgetWords(world, chat, chat.messages.splice(0))
  expect(countSaid(world, '20001', '10001')).toBe(said)
  // Now the whole chat is gone, so the count can't depend on finding it.
  world.chats.splice(world.chats.indexOf(chat), 1)
  expect(countSaid(world, '20001', '10001')).toBe(said)
})
