/*
 * Lets people post, comment, like and ask agents for friendship, often with double taps or by
 * leaving early. Texts that weren't sent may be kept by the app, so settle sends what remains
 * before the results are compared. texts lists what the user wrote according to the service, and
 * balance compares the requests that arrived with those counted in prepare and in the move that
 * writes them.
 */
import type { Locator } from 'playwright'
import { openSpace } from '#service/shared/spaceBoard'
import type { Agent } from '#service/world/records'
import { readKept, sendKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

const AGENTS = ['10001', '10002', '10004']

/** The friends that other parts of the storm use. */
const firstFriends = new WeakMap<Person, readonly Agent[]>()

/**
 * The query is ignored, so an open post counts as the detail page whatever its id is.
 */
const isAt = ({ page }: Person, path: string) => new URL(page.url()).pathname === path

async function readSpace(person: Person) {
  if (!isAt(person, '/dezIVDynamic')) await person.page.goto('/dezIVDynamic')
  await person.page.getByTestId('space-post').first().waitFor()
}

async function openPost(person: Person) {
  // A post that is already open stays open, so a comment that came back is sent to the same post.
  if (isAt(person, '/dezIVDynamicDetail')) return
  await readSpace(person)
  const posts = person.page.getByTestId('space-post')
  // Of the buttons in a post, only one that shows a time, such as 刚刚, is clicked. The position
  // keeps the click near its top left corner instead of its middle.
  await posts
    .nth(person.chance.pick([0, 1]))
    .getByRole('button')
    .filter({ hasText: /前|刚刚/ })
    .first()
    .click({ position: { x: 90, y: 20 } })
  await person.page.getByTestId('dynamic-detail-comment-input').waitFor()
}

async function publish({ page }: Person) {
  await page.getByTestId('space-composer-publish').click({ clickCount: 2 })
}

/**
 * Writes only in an empty field. A comment that came back is sent unchanged, because it may have arrived, and comments
 * can't be deleted.
 */
async function writeAnew(person: Person, field: Locator) {
  if ((await field.inputValue()) === '') await write(person, field)
}

async function comment(person: Person) {
  await openPost(person)
  await writeAnew(person, person.page.getByTestId('dynamic-detail-comment-input'))
  await person.page.getByTestId('dynamic-detail-comment-send').click({ clickCount: 2 })
}

/** Friends of the messenger and what they write for one another. */
export default {
  prepare({ service, userId, count }) {
    for (const agentId of AGENTS) service.state.phone.befriend(userId, agentId)
    // Existing requests are the starting point, so only later ones need a counted letter: with 2
    // at the start and 3 written, up to 5 may arrive.
    count('requests', service.state.phone.requestsOf(userId).length)
  },

  moves: {
    comment,
    async 'comment and leave at once'(person) {
      await comment(person)
      await person.page.goto('/dezIVContacts')
    },
    async 'comment in the list'(person) {
      await readSpace(person)
      await person.page.getByRole('button', { name: '评论', exact: true }).first().click()
      await writeAnew(person, person.page.getByTestId('space-comment-input'))
      // Going back leaves the comment unsent, which gives settle something to find.
      if (person.chance.pick([true, false])) await person.page.getByRole('button', { name: '发送' }).click()
      else await person.page.goBack()
    },
    async 'like with two taps'(person) {
      await readSpace(person)
      await person.page.getByRole('button', { name: '赞', exact: true }).first().click({ clickCount: 2 })
    },
    async 'write a post'(person) {
      await person.page.goto('/dezIVDynamicPublish')
      await write(person, person.page.getByTestId('space-composer-text'))
      await publish(person)
      // The random pause lets the next move leave the page at different moments of the sending.
      await person.page.waitForTimeout(person.chance.between(0, 3000))
    },
    async 'ask an agent to be a friend'(person) {
      const { page, chance, service, userId } = person
      const { phone } = service.state
      const friends = phone.friendsOf(userId).map(({ agent }) => agent)
      // The first run of this move remembers the friends of that moment. Later runs reuse that
      // list, so agents befriended since then can be told apart and removed.
      const first = firstFriends.get(person) ?? friends
      firstFriends.set(person, first)
      // removes new friends, so that they can be asked again, except members of groups, which could end by this
      const inGroups = phone.groupsOf(userId).flatMap(({ members }) => members)
      // The agents are compared as objects, not by id, so this relies on the service giving the
      // same object in friends and groups.
      for (const agent of friends) if (![...first, ...inGroups].includes(agent)) phone.removeFriend(userId, agent.id)
      await page.goto('/dezIVAgentDiscover')
      await page
        .getByText('次聊天')
        .nth(chance.pick([0, 1, 2, 3, 4, 5]))
        .click()
      await page.getByTestId('friend-profile').waitFor()
      const add = page.getByTestId('profile-add')
      // Without the button there is nobody to ask, so the move ends before a request is counted.
      if (!(await add.isVisible())) return
      await add.click()
      // Counted once and before sending, because the double tap and the second attempt below
      // belong to the same letter. If both arrived, balance would see one more than was written.
      person.count('requests', 1)
      const send = page.getByTestId('send-friend-request')
      await send.click({ clickCount: 2 })
      await page.waitForTimeout(chance.between(0, 3000))
      // if the request came back, it is sent again, unchanged or changed
      if (!(await send.isEnabled({ timeout: 500 }).catch(() => false))) return
      const words = page.getByTestId('friend-request-words')
      if (chance.pick([true, false])) await words.fill('我是常来看雨的那个人', { timeout: 500 }).catch(() => {})
      await tapIfThere(send).catch(() => {})
    },
    async 'read the address book'({ page }) {
      await page.goto('/dezIVContacts')
      await page.getByText('我的智能体好友').waitFor()
    },
  },

  async settle(person) {
    const { page } = person
    await page.goto('/dezIVDynamicPublish')
    // An unfinished post comes back into the composer, so the button is only looked at after a
    // pause.
    await page.waitForTimeout(1500)
    const button = page.getByTestId('space-composer-publish')
    if (await button.isEnabled()) {
      await button.click()
      // Leaving before the composer has closed could interrupt the sending.
      await button.waitFor({ state: 'detached' })
    }
    // the ids of the posts with unsent comments
    const readPosts = async () =>
      (await readKept(person, 'space')).flatMap(([, texts]) =>
        [...texts.matchAll(/(\d+)\W+text\W/g)].map(([, id]) => id),
      )
    // The ids are collected once, without duplicates, before comments are sent. isKept reads the
    // storage again to see whether one is still there.
    for (const postId of new Set(await readPosts())) {
      await page.goto(`/dezIVDynamicDetail?dynamic_id=${postId}`)
      const input = page.getByTestId('dynamic-detail-comment-input')
      await input.waitFor()
      const isKept = async () => (await readPosts()).includes(postId)
      await sendKept(person, isKept, input, page.getByTestId('dynamic-detail-comment-send'))
    }
  },

  texts({ service, userId }) {
    const user = service.state.people.get(userId)
    const posts = user ? openSpace(user, service.state, Date.now) : []
    return posts
      .flatMap((post) => [post, ...post.comments])
      .filter(({ author }) => author === user)
      .map(({ text }) => text)
  },

  balance({ service, userId, count }) {
    const sent = service.state.phone.requestsOf(userId).length
    // Fewer letters than counted are no fault, because a form may have been opened and left before
    // its letter was sent.
    return sent > count('requests') ? [`${sent} letters arrived, ${count('requests')} were written`] : []
  },
} satisfies StormPart
