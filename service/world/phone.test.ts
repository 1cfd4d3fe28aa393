/*
 * Takes the phone of a new world through a friendship, its groups and the spark. Each test makes
 * its own world, so neither sees the other's friends.
 */
import { expect, test } from 'vitest'
import { describeFriend } from '../shared/describeFriend'
import { makeWorld } from './makeWorld'
import { phoneNumberOf } from './phone'

const USER = '20021'

test('an agent becomes a friend when it accepts, and leaves the groups when the friend is deleted', () => {
  const { phone } = makeWorld(Date.now)
  const request = phone.askToBeFriends(USER, '10001', '你好', '守夜人')
  // A request that is still waiting doesn't make the two friends.
  expect(() => phone.friendOf(USER, '10001')).toThrow('你们还不是好友')
  phone.answerRequest(request)
  const friend = phone.friendOf(USER, '10001')
  expect(describeFriend(friend)).toMatchObject({ modelId: '10001', name: '守夜人' })
  // The unread message is the agent's hello, which `befriend` sends.
  expect(friend).toMatchObject({ unread: 1, messages: [{ from: '10001' }] })
  expect(phone.agentWithNumber(USER, phoneNumberOf(friend.agent))).toBe(friend.agent)

  for (const id of ['10002', '10004']) phone.befriend(USER, id)
  phone.makeGroup(USER, '三个', ['10001', '10002', '10004'])
  phone.makeGroup(USER, '两个', ['10001', '10002'])
  phone.makeGroup(USER, '别人', ['10002'])
  phone.removeFriend(USER, '10001')
  expect(phone.friendsOf(USER).map(({ agent }) => agent.id)).toEqual(['10002', '10004'])
  // The group of two falls below the minimum and is deleted. The last one stays with a single
  // member, because only groups that lose somebody are checked.
  expect(phone.groupsOf(USER).map(({ name, members }) => [name, members.length])).toEqual([
    ['三个', 2],
    ['别人', 1],
  ])
})

test('the spark counts consecutive days on which the user wrote, and starts again after a missed day', () => {
  let now = new Date(2026, 2, 1, 23, 50).getTime()
  const { phone } = makeWorld(() => now)
  const friend = phone.befriend(USER, '10001')
  const days = [0, 20, 5, 24 * 60, 48 * 60].map((minutes) => {
    now += minutes * 60_000
    phone.say(friend, '10001', '在吗？')
    phone.say(friend, USER, '在。')
    return friend.spark.days
  })
  // In China time, the user writes at 23:50, at 0:10 and 0:15 the next day, then one day and
  // finally two days later. Twenty minutes across midnight count as a new day.
  expect(days).toEqual([1, 2, 2, 3, 1])
})
