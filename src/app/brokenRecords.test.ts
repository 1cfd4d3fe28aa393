/*
 * Checks that one malformed record in an answer of the service costs the app no more than that
 * record. `lists` names the readers, which call the same request and parse functions as the app's
 * pages. For each of them the test reads the list once as it is, then once per entry of `ODDITIES`
 * with a `fetch` that garbles the second record of every answer, and compares the results. It
 * fails when a read throws, when more than one item is lost or changed, or when something is
 * written to the console as a warning or an error.
 */
import { isDeepStrictEqual } from 'node:util'
import { afterEach, expect, test, vi } from 'vitest'
import { asJsonObject, type JsonObject, readObjectList } from '@/core/json'
import { runTestService } from '@/core/testKit'
import { fetchModelPrices } from '@/features/account/guides/api'
import { fetchBlockedUsers } from '@/features/account/security/api'
import { fetchModelDisclosures } from '@/features/account/settings/api'
import { fetchActivityBoard } from '@/features/agents/activityBoard/api'
import { fetchAudience } from '@/features/agents/live/api'
import { fetchSelectableAgents } from '@/features/agents/relations/api'
import { fetchAuthorPosts, fetchCommunityPage } from '@/features/community/posts/api'
import { fetchDiscoveryTags, fetchSquareCards } from '@/features/home/discover/api'
import { noFilter } from '@/features/home/discover/filter'
import { fetchRankingPage } from '@/features/home/rankings/api'
import { loadHotAgents, searchAgents } from '@/features/home/search/api'
import { fetchCommands as fetchEditedCommands } from '@/features/making/agentForms/api'
import { fetchBackgroundMusic, fetchVoices } from '@/features/making/agentPickers/api'
import { fetchVideoTasks } from '@/features/making/creatorVideo/api'
import { fetchImageTasks } from '@/features/making/drawings/api'
import { fetchMaterials } from '@/features/making/materials/api'
import { fetchFeatureWishes } from '@/features/making/wishes/api'
import { fetchLedgerPage } from '@/features/money/bills/api'
import { bubbleRequests, frameRequests } from '@/features/money/decorations/api'
import { fetchStoreProducts } from '@/features/money/store/api'
import { fetchCommentNotices, fetchLikeNotices } from '@/features/notices/socialNotices/api'
import { fetchHomeBanners, fetchSystemNotices } from '@/features/notices/systemNotices/api'
import { fetchAuthorAgents } from '@/features/people/authorPage/api'
import { fetchFans, fetchFollowed, fetchFollowNotices } from '@/features/people/followLists/api'
import { fetchLikedAgents } from '@/features/people/likedAgents/api'
import { fetchRanking as fetchMicroRanking } from '@/features/phone/chatRanking/api'
import { fetchCatalog, fetchRecords } from '@/features/phone/checkup/api'
import { loadDateHome } from '@/features/phone/dates/api'
import { themeRequests } from '@/features/phone/desktop/themes/api'
import { fetchSpaceFeed } from '@/features/phone/friendSpace/api'
import { fetchDiscoverPage, fetchFriendRequests } from '@/features/phone/friends/api'
import { fetchInvitableAgents } from '@/features/phone/groups/api'
import { fetchPurchasedItems } from '@/features/phone/microChat/chat/api'
import { fetchGroupChats, fetchChats as fetchMicroChats } from '@/features/phone/microChat/list/api'
import { fetchStickerPack } from '@/features/phone/microChat/stickers/api'
import {
  fetchWallet as fetchMicroLedger,
  fetchOrders as fetchMicroOrders,
  fetchProducts as fetchMicroProducts,
} from '@/features/phone/microStore/api'
import { fetchManagedAgents } from '@/features/phone/ownFriends/api'
import { fetchPhoneCalls } from '@/features/phone/phoneApp/api'
import { fetchSmsConversations, fetchSmsMessages } from '@/features/phone/sms/api'
import { fetchTimeMailHome, fetchTimeMailLetters } from '@/features/phone/timeMail/api'
import { fetchDavinciHome } from '@/features/play/davinci/api'
import { fetchGomokuHome } from '@/features/play/gomoku/api'
import { fetchLandlordHome } from '@/features/play/landlord/api'
import { fetchMindCaseHome } from '@/features/play/mindCase/api'
import { fetchTurtleSoupHome } from '@/features/play/turtleSoup/api'
import { fetchAuthorStories, fetchStoryAgents } from '@/features/story/stories/editor/api'
import { fetchCommands, fetchMessageList } from '@/features/talk/chat/api'
import { parseHistory } from '@/features/talk/chat/records/message'
import { fetchMarketPage } from '@/features/talk/companion/market/api'
import { fetchConversationPage, fetchHistoryPage } from '@/features/talk/conversations/api'
import { fetchArchivePage } from '@/features/talk/insights/api'
import { listPersonas } from '@/features/talk/personas/api'
import { fetchCategories } from '@/shared/agentCategories'
import { fetchRandomAgents, parseAgentCard } from '@/shared/agents'
import { fetchMyModels } from '@/shared/agents/api'
import { parseMyAgent } from '@/shared/agents/ownAgents'
import { fetchComments } from '@/shared/comments/api'
import { fetchDelistedChatPage } from '@/shared/delistedChats/api'
import { fetchGiftCatalogue, fetchGiftFeed } from '@/shared/gifts/api'
import { fetchChatMessages, fetchFriends, fetchGroups } from '@/shared/microChat/api'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { fetchChatModels } from '@/shared/models/api'
import { fetchPhoneContacts } from '@/shared/phoneContacts'
import { fetchStoryDiscover } from '@/shared/stories/api'

// a fixed time, because some records contain the age of something
const start = Date.now()
runTestService({ now: () => start })
afterEach(() => {
  // Takes the garbling `fetch` away again. Otherwise the next test could make its first read, the
  // one that everything is compared with, through it.
  vi.unstubAllGlobals()
  // Ends the spying on the console, so that each test counts only its own complaints.
  vi.restoreAllMocks()
})

/**
 * The test service must have at least two commands, gifts, contributors, comments, messages, phone
 * apps and phone reports for this agent, or the readers that use it fail the length check.
 */
const AGENT = '10001'
const aboutAgent = { type: 'model', id: AGENT, profileType: '' }
/**
 * `fetchRandomAgents` leaves the parsing of its items to the caller, so the parser is applied
 * here. Without it the test would compare raw records and say nothing about `parseAgentCard`.
 */
const readAgents = async () => readObjectList((await fetchRandomAgents({ page: 1, batch: 0 })).items, parseAgentCard)

/**
 * The key becomes part of the test's name, and the reader returns either an array or an object
 * with `items`. A new reader has to give at least two items and the same ones on each call. It
 * must also ask the service anew each time: a list from a cache would pass without having met a
 * garbled record.
 */
const lists: Record<string, () => Promise<readonly unknown[] | { readonly items: readonly unknown[] }>> = {
  "an agent's background music": fetchBackgroundMusic,
  "an agent's commands": () => fetchCommands(AGENT),
  "an agent's commands while they are edited": () => fetchEditedCommands(AGENT),
  "an agent's gifts": () => fetchGiftFeed(AGENT),
  "an agent's contributors": async () => (await fetchActivityBoard(AGENT, 'all')).entries,
  "an author's agents": () => fetchAuthorAgents('20003', 0),
  "an author's posts": () => fetchAuthorPosts('20003', 0),
  'agents for the number duel': async () => (await fetchDavinciHome()).friends,
  'agents for the undercover game': async () => (await fetchMindCaseHome()).friends,
  'agents to play cards with': async () => (await fetchLandlordHome()).friends,
  'agents for riddles': async () => (await fetchTurtleSoupHome()).friends,
  riddles: async () => (await fetchTurtleSoupHome()).puzzles,
  'agents for gomoku': async () => (await fetchGomokuHome()).friends,
  'agents for a group': async () => fetchInvitableAgents((await fetchGroups())[0]?.id ?? ''),
  'agents for relations': fetchSelectableAgents,
  'agents for stories': fetchStoryAgents,
  'agents of the square': () => fetchSquareCards(0, { ...noFilter, sort: 'latest', batch: 0 }),
  'agents of the home page': readAgents,
  'agents in the search results': () => searchAgents('的', 0),
  'chats with delisted agents': () => fetchDelistedChatPage('ORDINARY', 0),
  "apps of an agent's phone": async () => (await fetchCatalog(AGENT)).items,
  // without `place`, which changes when another viewer is missing
  'viewers of a live room': async () => (await fetchAudience('10039')).viewers.map(({ place, ...viewer }) => viewer),
  'avatar frames': frameRequests.load,
  banners: fetchHomeBanners,
  bills: () => fetchLedgerPage('ENERGY', undefined),
  'blocked people': () => fetchBlockedUsers(0),
  categories: fetchCategories,
  'chat bubbles': bubbleRequests.load,
  'chat models': fetchChatModels,
  chats: () => fetchConversationPage(0),
  'command market': () => fetchMarketPage(0, { tab: 'square', sort: 'new', keyword: '' }),
  'comment notices': () => fetchCommentNotices(0),
  videos: fetchVideoTasks,
  comments: () => fetchComments(aboutAgent, 0),
  drawings: () => fetchImageTasks(0),
  fans: () => fetchFans(0),
  friends: fetchFriends,
  'posts of friends': fetchSpaceFeed,
  'friend requests': fetchFriendRequests,
  'agents to make friends with': () => fetchDiscoverPage(0, { category: '', keyword: '' }),
  'groups of friends': fetchGroups,
  'follow notices': fetchFollowNotices,
  'followed people': () => fetchFollowed(0),
  gifts: fetchGiftCatalogue,
  'agents of earlier chats': () => fetchHistoryPage(0),
  'like notices': () => fetchLikeNotices(0),
  'liked agents': () => fetchLikedAgents(0),
  materials: fetchMaterials,
  // The request and the parser are separate functions for messages, and the list is complete only
  // after both.
  messages: async () => parseHistory(await fetchMessageList(AGENT)),
  "chats of the phone's messenger": fetchMicroChats,
  "ranking of the phone's messenger": () => fetchMicroRanking('week'),
  "group chats of the phone's messenger": fetchGroupChats,
  "messages of the phone's messenger": async () => readMicroChatMessages(await fetchChatMessages(AGENT)),
  "stickers of the phone's messenger": () => fetchStickerPack('system-cat-pack-v1'),
  'purchased items': fetchPurchasedItems,
  'model disclosures': fetchModelDisclosures,
  'model prices': fetchModelPrices,
  'own agents of the messenger': fetchManagedAgents,
  'own agents': async () => readObjectList(await fetchMyModels(), parseMyAgent),
  'own stories': () => fetchAuthorStories(0),
  "reports on an agent's phone": () => fetchRecords(AGENT, undefined),
  personas: listPersonas,
  'calls on the phone': fetchPhoneCalls,
  'contacts of the phone': fetchPhoneContacts,
  'phone themes': themeRequests.load,
  posts: () => fetchCommunityPage(0),
  rankings: () => fetchRankingPage({ board: 'chatAgent', period: 'daily' }, 0),
  'popular agents of the search': loadHotAgents,
  'store products': fetchStoreProducts,
  "goods of the phone's shop": () => fetchMicroProducts(0),
  "orders in the phone's shop": fetchMicroOrders,
  "ledger of the phone's coins": () => fetchMicroLedger(),
  stories: () => fetchStoryDiscover(0, ''),
  'text messages': async () => fetchSmsMessages((await fetchSmsConversations())[0]?.id ?? ''),
  'text conversations': fetchSmsConversations,
  'system notices': () => fetchSystemNotices(0),
  'places for dates': async () => (await loadDateHome()).locations,
  'recipients of letters': async () => (await fetchTimeMailHome()).friends,
  'sent letters': () => fetchTimeMailLetters('SENT', 0),
  tags: fetchDiscoveryTags,
  voices: fetchVoices,
  'feature wishes': () => fetchFeatureWishes(0, { sort: 'LATEST', category: undefined }),
  'generated archives': () => fetchArchivePage('all', 0),
}

/**
 * Makes a function that sets all fields of a record to one value, except those whose name ends in
 * "id" in any case. With -1e300, `{ id: '7', agentId: '9', likes: 3 }` becomes `{ id: '7',
 * agentId: '9', likes: -1e300 }`. The ids stay because a reader may drop a record without one
 * straight away, and its handling of the other fields would never be tried. Nested objects are
 * replaced as a whole, and a missing record gives `{}`.
 */
const withFields = (value: unknown) => (record: unknown) =>
  Object.fromEntries(Object.entries(record ?? {}).map(([key, own]) => [key, /id$/i.test(key) ? own : value]))

/**
 * The first two replace the record entirely, by no object at all and by one without fields. The
 * others keep its keys and ids but give the fields a wrong content: nothing, a number that is far
 * outside the range of dates, a text where numbers or objects may be expected, and a list whose
 * only element is null. The last one finds code that checks for an array but not for what is in
 * it.
 */
const ODDITIES: ((record: unknown) => unknown)[] = [
  () => null,
  () => ({}),
  withFields(null),
  withFields(-1e300),
  withFields('很多'),
  withFields([null]),
]

/**
 * The list is either `data` itself or the first array among its direct fields: `{ total: 2, items:
 * [a, b] }` gives `items`. Arrays further down aren't looked for, and an answer without a list
 * gives undefined.
 */
const findList = (data: unknown): unknown[] | undefined =>
  Array.isArray(data) ? data : Object.values(asJsonObject(data) ?? {}).find(Array.isArray)

/** Changes the second record in every answer. */
function spoilAnswers(spoil: (record: unknown) => unknown, send = fetch) {
  // Each request still goes to `send`, so the service answers as usual and only the answer is
  // changed on its way back.
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const answer = await send(...request)
    // A body can be read only once, which is why a new response is built from it below.
    const body = (await answer.json()) as JsonObject
    const list = findList(body.data)
    // The second record has a neighbour before it and, in longer lists, others after it, so a
    // reader that stops at the bad record is noticed too. In a list with fewer than two records
    // this adds one instead, which takes nothing from the real ones.
    if (list) list[1] = spoil(list[1])
    return Response.json(body, { headers: answer.headers })
  })
}

// One test per reader, so a failure names the list that is affected.
test.each(Object.entries(lists))('an invalid record does not affect the other records: %s', async (_, read) => {
  // Set up before the first read, so complaints about the intact answers count as well. The spies
  // only listen; the messages still appear in the output.
  const complaints = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')]
  const readItems = async () => {
    const list = await read()
    // An array has no property `items`, so this tells the two shapes apart.
    return 'items' in list ? list.items : list
  }
  // Read before `fetch` is replaced; everything below is measured against this result.
  const items = await readItems()
  // With a single item there would be no second record to garble, and the loss of one item that is
  // allowed below would let an empty list pass.
  expect(items.length).toBeGreaterThan(1)
  // Keeps the intact `fetch` for all rounds. If each round wrapped the current one, the changes
  // would pile up: after the round with null, `withFields` would find no fields left, and the last
  // four oddities would all amount to `{}`.
  const send = fetch
  for (const spoil of ODDITIES) {
    spoilAnswers(spoil, send)
    const left = await readItems()
    // Counts the original items that have no exact equal in the new list. If the reader drops or
    // alters the garbled one, that makes 1, which is allowed; if it rejects a whole list of ten,
    // that makes 10. 0 is fine too, for a record whose garbled fields the reader doesn't use.
    // Additional items and a different order don't matter.
    expect(items.filter((item) => !left.some((one) => isDeepStrictEqual(one, item))).length).toBeLessThan(2)
  }
  // Covers all seven reads, the intact one and six garbled ones. A reader therefore has to skip a
  // bad record silently, and a warning from a component or parser fails the test even if no item
  // is lost.
  for (const complaint of complaints) expect(complaint).not.toHaveBeenCalled()
})
