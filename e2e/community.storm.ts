/*
 * Gives the storm its random moves in the community: comments, posts, likes and a red packet. Some
 * leave at once or tap twice, so that sending may be interrupted or asked for again. Settling
 * afterwards publishes a leftover draft and goes through the comments still kept on the device.
 * The checks then read the service: which texts by this person have arrived, and whether the red
 * packet paid out more than once.
 */
import { commentBoard } from '#service/shared/commentBoard'
import { readKept, sendKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

/** An agent with a red packet and more than a page of comments. */
const AGENT = '10002'

/**
 * Compares the path without the query, so an agent's comments count as open whatever id the
 * address carries.
 */
const isAt = ({ page }: Person, path: string) => new URL(page.url()).pathname === path

async function openFeed(person: Person) {
  const { page } = person
  if (!isAt(person, '/home')) await page.goto('/home')
  await page.getByText('广场', { exact: true }).click()
  await page.getByRole('tab', { name: '社区' }).click()
  await page.locator('[data-testid^=post-9]').first().waitFor()
}

async function openPost(person: Person) {
  // An open post is kept, so several comments in a row may go to the same one.
  if (isAt(person, '/communityComment')) return
  await openFeed(person)
  const cards = person.page.getByRole('button', { name: /^查看.*的帖子$/ })
  // Picks one of the first two posts, which makes it likely that people meet under the same one.
  await cards.nth(person.chance.pick([0, 1])).click({ position: { x: 40, y: 90 } })
  await person.page.getByTestId('comment-input').waitFor()
}

async function openSection(person: Person) {
  if (!isAt(person, '/agentComment')) await person.page.goto(`/agentComment?model_id=${AGENT}`)
  await person.page.getByTestId('comment-input').waitFor()
}

/** Opens a post as a reload does, because its address doesn't contain its id. */
async function reopenPost({ page }: Person, id: string) {
  await page.goto('/searchPage')
  await page.getByText('热门智能体').waitFor()
  // The id of the post travels in the history entry. This one replaces the entry of the search
  // page, and the reload makes the app start from it.
  const layer = { key: 'reopened', location: '/communityComment', keptArgs: id, isPage: true }
  await page.evaluate(`history.replaceState({ layers: [${JSON.stringify(layer)}] }, '', '/communityComment')`)
  await page.reload()
}

async function say(person: Person) {
  await write(person, person.page.getByTestId('comment-input'))
  await person.page.getByTestId('comment-send').click()
}

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse

export default {
  /** Makes sure that the person hasn't opened the red packet yet. */
  prepare({ service, userId }) {
    const packet = service.state.agents.get(AGENT)?.redPacket
    // Removes only this person's share, so those of the others stay as they are.
    if (packet) packet.grabs = packet.grabs.filter((grab) => grab.userId !== userId)
  },

  moves: {
    async 'comment on a post'(person) {
      await openPost(person)
      await say(person)
    },
    async 'comment on an agent'(person) {
      await openSection(person)
      await say(person)
    },
    async 'comment and leave at once'(person) {
      await openSection(person)
      await say(person)
      await person.page.goto('/home')
    },
    async 'write a post'(person) {
      const { page } = person
      await page.goto('/createPost')
      const text = page.getByTestId('post-text')
      // Agents marked as refused can't be chosen for a post and are left out.
      const candidate = page.locator('[data-testid^=post-agent-candidate-]:not([data-refused])').first()
      // if there is a draft, the agent has already been chosen
      await text.or(candidate).waitFor()
      // The line above has waited for one of the two, so a hidden text field means that an agent
      // must be chosen first.
      if (!(await text.isVisible())) await candidate.click()
      await page.waitForTimeout(500)
      await write(person, text)
      await page.getByTestId('post-publish').click({ clickCount: 2 })
      await page.waitForTimeout(person.chance.between(0, 2000))
    },
    async 'like with two taps'(person) {
      await openPost(person)
      await person.page.getByTestId('post-like').click({ clickCount: 2 })
    },
    async 'open the red packet'(person) {
      await openSection(person)
      await person.page.getByTestId('red-packet-card').click()
      const seal = person.page.getByTestId('red-packet-open')
      // The amount appears in place of the seal if the person has opened the packet before, so
      // this move can be repeated.
      await seal.or(person.page.getByTestId('red-packet-amount')).waitFor()
      // authors can't open their own red packets
      if ((await seal.isVisible()) && (await seal.isEnabled())) await seal.click({ clickCount: 2 })
      await person.page.goBack()
    },
    async 'read on'(person) {
      await openFeed(person)
      await person.page.getByTestId('discover').evaluate((list) => list.scrollTo(0, list.scrollHeight))
    },
  },

  async settle(person) {
    // publishes the draft, if there is one
    await person.page.goto('/createPost')
    // A fixed wait, because without a draft there may be no button to wait for.
    await person.page.waitForTimeout(1500)
    const publish = person.page.getByTestId('post-publish')
    if ((await publish.isVisible()) && (await publish.isEnabled())) {
      await publish.click()
      // Stays until the button is gone, so that going to the next page doesn't cut off the
      // publishing.
      await publish.waitFor({ state: 'detached' })
    }
    const { page } = person
    for (const [name] of await readKept(person, 'comment')) {
      // The name holds the kind and the id: "model 10002" leads to the comments on agent 10002,
      // and any other kind is opened as a post.
      const [type, id = ''] = name.split(' ')
      if (type === 'model') await page.goto(`/agentComment?model_id=${id}`)
      else await reopenPost(person, id)
      const input = page.getByTestId('comment-input')
      // comments on a deleted post stay on the device
      const isGone = page.getByText('该帖子不存在或已被删除')
      await input.or(isGone).waitFor()
      if (await isGone.isVisible()) continue
      // Reads the device again at each call, so the answer changes as soon as this comment is no
      // longer kept.
      const isKept = async () => (await readKept(person, 'comment')).some(([other]) => other === name)
      await sendKept(person, isKept, input, page.getByTestId('comment-send'))
    }
  },

  texts({ service, userId }) {
    // Reads from the service and not from the screen, so a text counts only when it has really
    // arrived.
    const comments = [...commentBoard(service).all()].map(({ comment }) => comment)
    const written = [...comments, ...service.state.posts.values()]
    return written.filter(({ authorId }) => authorId === userId).map(({ text }) => text)
  },

  balance(person) {
    const shares = purseOf(person)
      ?.ledger('copper')
      .filter(({ reason }) => reason === '抢到红包').length
    // No share is fine, because the person may not have opened the packet, and so is one. Two
    // entries mean that a second tap or a repeated move was paid as well.
    return (shares ?? 0) > 1 ? [`took ${shares} shares of one red packet`] : []
  },
} satisfies StormPart
