/*
 * Tests the creation of a group against a simulated service, above all when an answer is lost, a
 * list can't be loaded or the id is missing. Each test builds a group object on a minimal page,
 * loads the friends first, because the choice is resolved from that list, and then compares the
 * groups in the service or the route that was opened. The router is mocked, so no page really
 * opens.
 */
import { expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import * as api from '../api'
import { createNewGroup, findMembers, nameNewGroup } from './newGroup'

const app = runTestService()
const groupsOf = () => app.service.state.phone.groupsOf('20001')

test('if the answer to creating a group is lost, the group is found and opened instead of created twice', async () => {
  vi.spyOn(router, 'replace').mockImplementation(() => {})
  // `isTop` returns true because `create` only opens the group while its page is the current one.
  const page = createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} })
  const group = createNewGroup(page)
  await group.friends.refresh()
  const friends = group.friends.state.get().value ?? []
  const [one, two, three] = friends.map(({ agentId }) => agentId)
  // Taps the second friend before the first, to show that the name follows the order of the list.
  for (const id of [two, one, three]) group.toggle(id ?? '')
  expect(nameNewGroup(group.chosenOf(group.chosenIds.get()))).toBe('沈砚、便利店小满、陈皮')
  // The space before the first search is trimmed. The second one matches each friend, because 智能体
  // is among the searched texts.
  expect([findMembers(friends, ' 季老师').length, findMembers(friends, '智能').length]).toEqual([1, friends.length])
  app.service.faults.add({ path: '/deziv/group/create', times: 1, loseAnswer: true })
  await group.create()
  // The first two groups were there before. A repeated request would have added the last name
  // twice.
  expect(groupsOf().map(({ name }) => name)).toEqual(['深夜不打烊', '三缺一', '沈砚、便利店小满、陈皮'])
  expect(router.replace).toHaveBeenCalledWith('/dezIVGroup', {
    group_id: groupsOf().at(-1)?.id,
    group_name: '沈砚、便利店小满、陈皮',
  })
})

test('after a lost answer, a group with other members replaces the first one, unless that has messages', async () => {
  vi.spyOn(router, 'replace').mockImplementation(() => {})
  // Makes a group with two friends whose answer is lost, then adds a third friend and tries again
  // on the same page. `isUsed` decides whether the user has written in the first group in between.
  const create = async (isUsed: boolean) => {
    const group = createNewGroup(createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} }))
    await group.friends.refresh()
    const [one, two, three] = (group.friends.state.get().value ?? []).map(({ agentId }) => agentId)
    for (const id of [one, two]) group.toggle(id ?? '')
    app.service.faults.add({ path: '/deziv/group/create', times: 1, loseAnswer: true })
    // `makeGroup` loads the list once before the request and once more to look for the new group.
    // The first load is only delayed and the second is refused, so the first attempt ends without
    // knowing its group.
    app.service.faults.add({ path: '/deziv/group/contact-list', times: 1, delay: 1 })
    app.service.faults.add({ path: '/deziv/group/contact-list', times: 1, refuse: { code: 500 } })
    await group.create()
    const [made] = groupsOf().slice(-1)
    if (made && isUsed) app.service.state.phone.say(made, '20001', '都在吗？')
    group.toggle(three ?? '')
    await group.create()
    return groupsOf()
      .slice(2)
      .map(({ name }) => name)
  }
  // The second attempt has other members, so the unused first group is deleted and one group
  // remains.
  expect(await create(false)).toEqual(['沈砚、便利店小满、陈皮'])
  // The first name is left over from the call above. The group of two stays because it contains a
  // message of the user, and the group of three is added after it.
  expect(await create(true)).toEqual(['沈砚、便利店小满、陈皮', '沈砚、便利店小满', '沈砚、便利店小满、陈皮'])
})

test('a group can be created even if the list of groups fails to load', async () => {
  const replace = vi.spyOn(router, 'replace').mockImplementation(() => {})
  const group = createNewGroup(createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} }))
  await group.friends.refresh()
  group.toggle(group.friends.state.get().value?.[0]?.agentId ?? '')
  // Without the earlier list, `makeGroup` passes no lookup, because an older group could be taken
  // for the new one. The id must then come from the answer.
  app.service.faults.add({ path: '/deziv/group/contact-list', refuse: { code: 500 } })
  await group.create()
  expect(replace.mock.lastCall?.[1]).toMatchObject({ group_id: groupsOf().at(-1)?.id })
})

test('a new group is opened even if the answer contains no id', async () => {
  const replace = vi.spyOn(router, 'replace').mockImplementation(() => {})
  // Taken before the spy is set, so that the mock can still create the group in the service.
  const create = api.createGroup
  vi.spyOn(api, 'createGroup').mockImplementationOnce(async (...group) => {
    await create(...group)
    // A missing id counts as an unclear result, which makes `makeGroup` compare the lists from
    // before and after the request.
    return undefined
  })
  const group = createNewGroup(createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} }))
  await group.friends.refresh()
  group.toggle(group.friends.state.get().value?.[0]?.agentId ?? '')
  await group.create()
  expect(replace.mock.lastCall?.[1]).toMatchObject({ group_id: groupsOf().at(-1)?.id })
  // Two earlier groups and the new one: the lookup found it without a second request to create it.
  expect(groupsOf()).toHaveLength(3)
})
