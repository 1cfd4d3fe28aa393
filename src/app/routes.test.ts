import { describe, expect, test } from 'vitest'
import type { AppTarget, RouteEntry, Screens } from '@/core/router'
import { createMatcher } from '@/core/router/matchRoute'
import { extractAgentId, extractCreatedAgentId } from '@/shared/records/agentIds'
import { parseSharedMessage, readSharedMessages, sharedMessageToJson } from '@/shared/records/sharedMessage'
import { type Route, routes } from './routes'
import { findRouteLook, isSimulatedAppPath } from './simulatedLook'

const table: Record<string, Route> = routes
const entries = Object.entries(table).map(([pattern, route]): RouteEntry => ({ pattern, ...route }))
const match = createMatcher(entries, { pattern: '*', presentation: 'plain' })

/** The pattern that matches a location, and the props of its screen. */
function open(location: string, args?: unknown): [string, object | undefined] {
  const { entry, state } = match(location)
  return [entry.pattern, table[entry.pattern]?.read({ ...state, args, pageKey: '1' } as never)]
}

const props = (location: string, args?: unknown) => open(location, args)[1]

test('no route is hidden by an earlier one', () => {
  const patterns = entries.filter(({ redirect }) => !redirect).map(({ pattern }) => pattern)
  expect(patterns.map((pattern) => open(pattern.replaceAll(/:\w+/g, 'x1'))[0])).toEqual(patterns)
})

test('the first matching route is opened, and redirects are followed', () => {
  expect(open('/stories/mine')).toEqual(['/stories/mine', { initialTab: 'ALL' }])
  expect(open('/stories/mine?tab=DRAFT')[1]).toEqual({ initialTab: 'DRAFT' })
  expect(open('/stories/s1')).toEqual(['/stories/:storyId', { storyId: 's1' }])
  expect(open('/stories/editor/s1')[1]).toEqual({ storyId: 's1' })
  expect(open('/simLudoMatch?x=1', { matchId: 'm' })[0]).toBe('/simGomokuCenter')
  expect(open('/nowhere')[0]).toBe('*')
})

describe('props of the screens', () => {
  test.each<[string, unknown, object]>([
    ['/userGuide?tab=PRICING', undefined, { opensPricing: false }],
    ['/createCard', { card_type: ' game ' }, { cardType: 'GAME', agentId: undefined }],
    ['/createCard', { card_type: 'other', model_id: 7 }, { cardType: 'GROUP', agentId: '7' }],
    ['/modelActivityLeaderboard', 5, { agent: { agentId: '5', name: '', avatarUrl: '' } }],
    ['/equipmentCenter', { initialIndex: '2' }, { initialIndex: 2 }],
    ['/equipmentCenter', { initialIndex: 'two' }, { initialIndex: 0 }],
    ['/createImage', 1, { imageType: 1, seedPrompt: undefined }],
    ['/createImage', { seed_prompt: 'a cat' }, { imageType: 0, seedPrompt: 'a cat' }],
    ['/agentReview', { agentId: 'a', model_id: 'b' }, { agentId: 'a', reviewType: 1 }],
    ['/agentReview', 'a', { agentId: 'a', reviewType: 1 }],
    [
      '/delistedChat?model_id=%20a1%20&kind=deziv',
      undefined,
      { conversation: { agentId: 'a1', kind: 'DEZIV', reason: '', canChat: false } },
    ],
    ['/assetLedger?asset=copper', undefined, { asset: 'ENERGY' }],
    ['/dezIVChat?model_id=q', 'success', { agentId: 'q', lockPackage: '', lockAppName: '' }],
    ['/dezIVSpark', { data: { model_id: 'm' } }, { agentId: 'm' }],
    ['/dezIVCheckIn?model_id=q', { data: { model_id: 'm' } }, { agentId: 'q' }],
    ['/dezIVGroup', { group_id: 3, group_name: '', name: 'friends' }, { groupId: '3', groupName: '群聊' }],
    ['/communityComment', 42, { postId: '42', initialCommentId: '' }],
    ['/tagPage', [{ key: 'p_1', name: '温柔' }], { tags: [{ key: 'p_1', name: '温柔' }] }],
  ])('%s with %j', (location, args, expected) => {
    expect(props(location, args)).toEqual(expected)
  })

  test('the intro is played only if the argument is the boolean true', () => {
    expect(props('/simTurtleSoupGame', { playIntro: 'true' })).toEqual({ sessionId: '', playIntro: false })
    expect(props('/dezIVGroupMembers')).toMatchObject({ identity: 'sim-qq-group-members-missing', showsMembers: true })
  })

  test('the comment page normalizes the profile type, and the chat record viewer keeps it as it is', () => {
    expect(props('/agentComment', { profile_type: ' DEZIV ' })).toMatchObject({ profileType: 'deziv' })
    expect(props('/sharedChatRecord', { profile_type: ' DEZIV ' })).toMatchObject({ profileType: ' DEZIV ' })
    expect(props('/storyComment', { background_url: 'b' })).toMatchObject({ shareBackgroundUrl: 'b' })
    expect(props('/agentComment', { background_url: 'b' })).toMatchObject({ shareBackgroundUrl: '' })
  })
})

test('only the apps of the simulated phone get its look', () => {
  const inside = ['/simPhoneSms', '/dezIVGroupMembers', '/simMicroWallet', '/simDateSession', '/globalSetting']
  const outside = ['/simDoudizhuTable', '/sharedChatRecord', '/assetLedger', '/agentBond']
  expect(inside.filter(isSimulatedAppPath)).toEqual(inside)
  expect(outside.filter(isSimulatedAppPath)).toEqual([])
  const looks = {
    '/simPhoneSms': 'phone',
    '/simDateSession': 'dark',
    '/simPhoneAiCall': 'dark',
    '/agentBond': undefined,
  }
  expect(Object.keys(looks).map(findRouteLook)).toEqual(Object.values(looks))
})

test("finds an agent's id in records nested up to four levels deep", () => {
  expect(extractAgentId(' Success ')).toBe('')
  expect(extractAgentId({ modelId: '', data: { model_id: ' a ' } })).toBe('a')
  expect(extractAgentId({ data: { result: { data: { model_id: 'a' } } } })).toBe('a')
  expect(extractAgentId({ data: { result: { data: { data: { model_id: 'a' } } } } })).toBe('')
  expect([extractAgentId(12), extractCreatedAgentId({ data: { model_id: 12 } })]).toEqual(['', '12'])
})

test('shared messages with missing fields get defaults, and stay the same when they are written and read again', () => {
  const read = readSharedMessages([{ text: '你好', senderName: ' ', senderType: 1 }, { content: ' ' }, 'no record'])
  expect(read).toHaveLength(1)
  expect(read[0]).toMatchObject({ content: '你好', senderName: '聊天对象', senderType: '1', messageType: 'TEXT' })
  for (const message of read) expect(parseSharedMessage(sharedMessageToJson(message))).toEqual(message)
})

test('type checking refuses a screen that does not match its route', () => {
  const fits = ({ agentId }: { agentId: string }) => agentId
  const differs = ({ agentId }: { agentId: number }) => agentId
  const screens: Screens = { '/chat': fits, '/home': () => null }
  // @ts-expect-error the route passes a string
  const wrong: Screens = { '/chat': differs }
  expect([screens, wrong]).toBeTruthy()
})

test('type checking refuses unknown locations and wrong arguments', () => {
  const fits: AppTarget[] = [['/home'], ['/chat', '10001'], ['/stories/s1'], ['/userGuide?tab=pricing']]
  // @ts-expect-error there is no such page
  const misspelt: AppTarget = ['/modelnfo', '10001']
  // @ts-expect-error this page takes the agent's id as a string
  const wrong: AppTarget = ['/chat', { model_id: '10001' }]
  // @ts-expect-error this page needs an agent
  const missing: AppTarget = ['/chat']
  expect([fits, misspelt, wrong, missing]).toBeTruthy()
})
