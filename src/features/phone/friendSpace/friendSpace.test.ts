/*
 * Tests posts, likes, comments and the composer against a simulated service. Many tests add a
 * fault before the action, such as a lost answer, a refusal or a delay, and then compare what the
 * app shows with what the service holds. That difference matters because a request can succeed
 * although the app sees a failure. The tests share one service, so those that publish compare with
 * the posts that were there before or look for a text of their own.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { devicePrefs } from '@/platform/prefs'
import { fetchAgentPosts, fetchSpaceFeed, fetchSpaceOwner, fetchSpacePost } from './api'
import { createComposer } from './composer/composer'
import { spaceComments } from './spaceComments'
import { formatSpaceTime, readSpacePost, type SpaceLiker, summarizeLikers } from './spacePost'
import { findPosts, spacePosts } from './spacePosts'

const world = runTestService()
let ids: readonly string[] = []
/**
 * Reads the app's copy of a post, while `fetchSpacePost` asks the service. Tests compare the two
 * to find out whether they agree.
 */
const shown = (id: string) => spacePosts.state.get().get(id)
beforeEach(async () => {
  // A draft left by one test would otherwise be restored by the next composer that is created.
  for (const key of await devicePrefs.keys('kept_work')) await devicePrefs.remove(key)
  ids = await spacePosts.load(fetchSpaceFeed)
})

/**
 * Counts requests, not likes. An unlike uses the same path and counts too.
 */
const likes = () => world.service.seen.filter(({ path }) => path === '/deziv/dynamic/like').length

test('liking and unliking a post quickly leaves it unliked, in the app and at the service', async () => {
  const [id = ''] = ids
  const first = spacePosts.toggleLike(id)
  // Checked before any answer has arrived: the like is shown at once, with the user as the third
  // liker.
  expect(shown(id)).toMatchObject({ isLiked: true, likers: { length: 3, 2: { isUser: true } } })
  await Promise.all([first, spacePosts.toggleLike(id)])
  // Two requests, one for each tap, and the last tap decides the result on both sides.
  expect([shown(id)?.isLiked, (await fetchSpacePost(id)).isLiked, likes()]).toEqual([false, false, 2])
})

test('a like is not sent twice when its answer is lost, and a refused unlike is undone', async () => {
  const [id = ''] = ids
  // The service carries out the like, but the app gets no answer. The single request afterwards
  // shows that the app found this out without sending the like again.
  world.service.faults.add({ path: '/deziv/dynamic/like', times: 1, loseAnswer: true })
  await spacePosts.toggleLike(id)
  expect([shown(id)?.isLiked, (await fetchSpacePost(id)).isLiked, likes()]).toEqual([true, true, 1])
  world.service.faults.add({ path: '/deziv/dynamic/like', times: 1, refuse: { code: 400, message: '' } })
  // A refusal, unlike a lost answer, is final. The caller gets the error, and the like and its
  // count of 3 come back.
  await expect(spacePosts.toggleLike(id)).rejects.toThrow()
  expect(shown(id)).toMatchObject({ isLiked: true, likeCount: 3 })
})

test('a feed that was requested before a like and a deletion undoes neither', async () => {
  const own = findPosts(ids, spacePosts.state.get()).find(({ isMine }) => isMine)?.id ?? ''
  const [liked = ''] = ids
  // This copy is older than the like and the deletion. It is handed over 150 ms later, as a slow
  // answer would be, and must not bring back the old state.
  const before = await fetchSpaceFeed()
  const late = spacePosts.load(async () => {
    await new Promise((done) => setTimeout(done, 150))
    return before
  })
  await Promise.all([spacePosts.toggleLike(liked), spacePosts.remove(own)])
  await late
  expect([shown(liked)?.isLiked, shown(own)]).toEqual([true, undefined])
  // The deleted id is still in `ids`, but `findPosts` leaves it out, so the result is one shorter.
  expect(findPosts(ids, spacePosts.state.get())).toHaveLength(ids.length - 1)
})

test('a post that no longer exists disappears when it is loaded again', async () => {
  const [id = ''] = ids
  world.service.faults.add({ path: '/deziv/dynamic/detail', times: 1, refuse: { code: 404, message: '动态不存在' } })
  await spacePosts.renew(id)
  expect(shown(id)).toBeUndefined()
})

test("a comment is published once if the service's answer is lost, and returns to the input if refused", async () => {
  const [id = ''] = ids
  // The first of the two comments that the post already has; the new comment answers it.
  const answered = shown(id)?.comments[0]
  spaceComments.write(id, ' 我也想去。 ')
  spaceComments.reply(id, { id: answered?.id ?? '', name: answered?.author.name ?? '' })
  world.service.faults.add({ path: '/deziv/dynamic/comment', times: 1, loseAnswer: true })
  expect(await spaceComments.send(id)).toBe(true)
  const { comments } = await fetchSpacePost(id)
  // The first two comments were there before. Exactly one new one follows, without the spaces
  // around its text.
  expect(comments.slice(2)).toMatchObject([{ text: '我也想去。', replyToName: '便利店小满' }])
  expect(shown(id)?.comments).toEqual(comments)

  spaceComments.write(id, '这句呢')
  world.service.faults.add({ path: '/deziv/dynamic/comment', times: 1, refuse: { code: 400, message: '说慢一点' } })
  const sending = spaceComments.send(id)
  // Written while the first comment is still on its way. When that one is refused, its text
  // returns in front of the newer text, on a line of its own, so neither is lost.
  spaceComments.write(id, '还有')
  expect(await sending).toBe(false)
  expect(spaceComments.drafts.get().get(id)?.text).toBe('这句呢\n还有')
})

test('the stored draft of a comment is deleted as soon as the comment has been sent', async () => {
  const keptKeys = () => devicePrefs.keys('kept_work')
  const [id = ''] = ids
  await spaceComments.open(id)
  spaceComments.write(id, '路上小心')
  // Waits until the draft is really stored, as its removal would otherwise prove nothing.
  await vi.waitFor(async () => expect(await keptKeys()).toHaveLength(1), 2000)
  expect(await spaceComments.send(id)).toBe(true)
  // Checked without waiting: `send` may resolve only after the draft is gone, or the sent comment
  // could come back as a draft.
  expect(await keptKeys()).toEqual([])
})

test('loads the posts and the profile of an agent who is not a friend', async () => {
  const stranger = [...world.service.state.agents.values()].find(({ name }) => name === '裴照')?.id ?? ''
  expect((await fetchAgentPosts(stranger)).map(({ text }) => text)).toEqual(['今夜无事。'])
  expect(await fetchSpaceOwner(stranger)).toMatchObject({ name: '裴照', account: stranger })
})

test('reads posts with missing and invalid fields', () => {
  const comment = { comment_id: 1, reply_to_name: '谁', commenter_type: '1', commenter_id: 5 }
  const likers = [{ liker_type: 1, liker_id: 5 }, { liker_type: 0 }, 7]
  // Covers loose types and gaps: `'TRUE'` counts as true, the number 5 becomes the text `'5'`, the
  // empty image is dropped, and so is the liker 7, which is no object. That leaves two likers.
  const post = readSpacePost({ dynamic_id: 3, is_mine: 'TRUE', images: ['', 5], comments: [comment], likes: likers })
  expect(post).toMatchObject({
    author: { name: '好友', role: '澜汀', isAgent: false },
    isMine: true,
    images: ['5'],
    comments: [{ replyToName: undefined, author: { isAgent: true, name: '好友' } }],
    likers: { length: 2 },
  })
  // A comment without any fields is left out instead of being shown empty.
  expect(readSpacePost({ dynamic_id: 3, comments: [{}] }).comments).toEqual([])
})

test('formats the names of likers and the time of a post', () => {
  const likers = [...'甲乙丙丁戊'].map((name): SpaceLiker => ({ isUser: false, id: name, name }))
  // Four names are listed in full. With five, the first four are followed by the total.
  expect([summarizeLikers(likers.slice(1)), summarizeLikers(likers)]).toEqual([
    '乙、丙、丁、戊觉得很赞',
    '甲、乙、丙、丁等 5 人觉得很赞',
  ])
  // A fixed present gives three cases: the same day, earlier in the same year, and the last minute
  // of the year before. Times without an offset are read as local time, so the result doesn't
  // depend on the time zone.
  const now = new Date('2026-03-07T12:00:00')
  const times = ['2026-03-07T00:07:00', '2026-01-02T09:05:00', '2025-12-31T23:59:00']
  expect(times.map((time) => formatSpaceTime(new Date(time), now))).toEqual([
    '今天 00:07',
    '1月2日 09:05',
    '2025年12月31日 23:59',
  ])
})

test('a post is not published when an upload fails, and only once when its answer is lost', async () => {
  const leave = vi.fn()
  const uploads: string[] = []
  let isBroken = true
  // Four files for three places, so the last one must be dropped.
  const files = ['甲', '乙', '丙', '丁'].map((name) => new File([name], name))
  const composer = createComposer(openTestPage(), {
    pick: async () => files,
    upload: async ({ name }) => {
      uploads.push(name)
      if (name === '丙' && isBroken) throw new Error('no network')
      return `/media/${name}.jpg`
    },
    openAddress: ({ name }) => name,
    closeAddress: () => {},
    leave,
  })
  const posts = async () => (await fetchSpaceFeed()).filter(({ isMine }) => isMine)
  const before = (await posts()).length
  await composer.addPictures('gallery')
  // Moves the first picture to the end: 甲, 乙, 丙 becomes 乙, 丙, 甲. Uploads and the published
  // pictures must follow this order.
  composer.movePicture(0, 2)
  composer.state.patch({ text: ' 三张图 ', visibility: { mode: 'none', chosenIds: ['1'] } })
  await composer.publish()
  // Uploads run one after another, so the failure of 丙 stops the attempt before 甲. Nothing is
  // published, and the form keeps its text untrimmed.
  expect([(await posts()).length, uploads, composer.state.get().text]).toEqual([before, ['乙', '丙'], ' 三张图 '])

  isBroken = false
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, loseAnswer: true })
  // The second call finds `publishing` already set and returns, so the page is left only once.
  await Promise.all([composer.publish(), composer.publish()])
  expect(leave).toHaveBeenCalledOnce()
  // 乙 isn't uploaded again, because the composer remembers its URL from the first attempt. Only
  // the failed 丙 and the untried 甲 follow.
  expect(uploads).toEqual(['乙', '丙', '丙', '甲'])
  const [newest, ...others] = await posts()
  expect([newest?.text, others.length]).toEqual(['三张图', before])
  expect(newest?.images.map((url) => decodeURI(url).slice(-5))).toEqual(['乙.jpg', '丙.jpg', '甲.jpg'])
})

test('a draft keeps its text, pictures and visibility when its page is opened again', async () => {
  const visibility = { mode: 'none', chosenIds: [] } as const
  const page = openTestPage()
  const file = new File(['pixels'], '海.jpg')
  const composer = createComposer(page, { leave: () => {}, pick: async () => [file] })
  await vi.waitFor(() => expect(composer.friends.get().value).toBeDefined())
  await composer.addPictures('gallery')
  composer.state.patch({ text: '只写给自己', visibility })
  // The page closes right after the last change, so this also covers edits that have had no time
  // to be stored before.
  page.close()
  const next = createComposer(openTestPage(), { leave: () => {} })
  await vi.waitFor(() =>
    expect(next.state.get()).toMatchObject({ text: '只写给自己', visibility, pictures: [{ file }] }),
  )
})

test("a private draft stays private when the list of friends can't be loaded", async () => {
  const visibility = { mode: 'none', chosenIds: [] } as const
  const page = openTestPage()
  const composer = createComposer(page, { leave: () => {} })
  await vi.waitFor(() => expect(composer.friends.get().value).toBeDefined())
  composer.state.patch({ text: '只写给自己', visibility })
  page.close()
  // The delayed failure comes from the request of the second composer. Without a list of friends,
  // the restored visibility must stay as it is: falling back to the default would show a private
  // post to everybody.
  world.service.faults.add({ path: '/user/getQQList', times: 1, delay: 300, refuse: { code: 500, message: '' } })
  const next = createComposer(openTestPage(), { leave: () => {} })
  await vi.waitFor(() => expect(next.friends.get().error).toBeDefined())
  expect(next.state.get()).toMatchObject({ text: '只写给自己', visibility })
})

test('when a post is changed after its answer was lost, the new text replaces the published one', async () => {
  const composer = createComposer(openTestPage(), { leave: () => {} })
  const posts = async () => (await fetchSpaceFeed()).flatMap(({ isMine, text }) => (isMine ? text : []))
  const before = await posts()
  composer.state.patch({ text: '风很' })
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, loseAnswer: true })
  // Looking for the post fails as well, so the composer can't know that it has arrived and has to
  // report a failure.
  world.service.faults.add({ path: '/deziv/dynamic/list', times: 1, refuse: { code: 500, message: '' } })
  await composer.publish()
  expect(await posts()).toEqual(['风很', ...before])
  composer.state.patch({ text: '风很大' })
  // The changed text makes a different draft. Posts can't be edited, so the composer finds the one
  // that arrived, deletes it and publishes the new text. Only one of the two remains.
  await composer.publish()
  expect(await posts()).toEqual(['风很大', ...before])
})

test('a post that arrives late is not published again by a second attempt', async () => {
  const composer = createComposer(openTestPage(), { leave: () => {} })
  composer.state.patch({ text: '双响' })
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, arrivesAfter: 300 })
  await composer.publish()
  await composer.publish()
  // Counts requests rather than posts, so a needless second request fails the test whatever the
  // service makes of it.
  expect(world.service.seen.filter(({ path }) => path === '/deziv/dynamic/publish')).toHaveLength(1)
})

test('the text of a post that fails after its page was closed is in the form that the user has opened since', async () => {
  const page = openTestPage()
  const composer = createComposer(page, { leave: () => {} })
  await vi.waitFor(() => expect(composer.friends.get().value).toBeDefined())
  composer.state.patch({ text: '雨停了' })
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, delay: 200, refuse: { code: 400 } })
  const publishing = composer.publish()
  page.close()
  // Opened while the post is still on its way. This composer waits for the outcome before it
  // restores anything, so it finds the draft that the failure left behind.
  const next = createComposer(openTestPage(), { leave: () => {} })
  await publishing
  await vi.waitFor(() => expect(next.state.get().text).toBe('雨停了'))
})

test('emptying the form after a lost answer starts a new post, and both posts are published', async () => {
  const composer = createComposer(openTestPage(), { leave: () => {} })
  const posts = async () => (await fetchSpaceFeed()).flatMap(({ isMine, text }) => (isMine ? text : []))
  const before = await posts()
  composer.state.patch({ text: '灯亮着' })
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, loseAnswer: true })
  world.service.faults.add({ path: '/deziv/dynamic/list', times: 1, refuse: { code: 500, message: '' } })
  await composer.publish()
  // An empty form ends the unfinished post. Without this step the next text would count as a new
  // version of 灯亮着, which would then be deleted, as in the test with the changed text.
  composer.state.patch({ text: '' })
  composer.state.patch({ text: '晚安' })
  await composer.publish()
  // Sorted on both sides, because only the set of posts matters here, not their order.
  expect((await posts()).toSorted()).toEqual(['晚安', '灯亮着', ...before].toSorted())
})

test('a draft survives leaving its page at once, and is removed when it turns out to be published', async () => {
  const open = () => {
    const page = openTestPage()
    return { page, composer: createComposer(page, { leave: () => {} }) }
  }
  const shows = (composer: ReturnType<typeof createComposer>, text: string) =>
    vi.waitFor(() => expect(composer.state.get().text).toBe(text), 5000)
  const first = open()
  await vi.waitFor(() => expect(first.composer.friends.get().value).toBeDefined())
  first.composer.state.patch({ text: '末班车开走了' })
  world.service.faults.add({ path: '/deziv/dynamic/publish', times: 1, loseAnswer: true })
  // Two lookups have to fail: the one after the lost answer and the one that the second composer
  // makes. Only the third composer learns that the post has arrived.
  world.service.faults.add({ path: '/deziv/dynamic/list', times: 2, refuse: { code: 500, message: '' } })
  await first.composer.publish()
  first.page.close()

  // Closed before the draft can be restored. The composer then stops early and must leave the
  // stored draft for the next one.
  open().page.close()
  const second = open()
  await shows(second.composer, '末班车开走了')
  second.page.close()
  const third = open()
  const texts: string[] = []
  third.composer.state.watch(({ text }) => texts.push(text))
  // The watcher also runs when other parts of the state change, so repeated texts are dropped.
  // What remains shows that the draft appeared first and was cleared once the post was found.
  await vi.waitFor(
    () => expect(texts.filter((text, place) => text !== texts[place - 1])).toEqual(['末班车开走了', '']),
    5000,
  )
  expect((await fetchSpaceFeed()).filter(({ text }) => text === '末班车开走了')).toHaveLength(1)
})
