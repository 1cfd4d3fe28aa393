import type { Person, StormPart } from './storm/person'

const pathOf = ({ page }: Person) => new URL(page.url()).pathname

/** Pushed until it has arrived: sockets break and open again. */
async function tell({ service, userId, page }: Person, title: string) {
  const banner = page.getByTestId('in-app-banner').getByRole('button').filter({ hasText: title })
  for (let attempt = 0; attempt < 4; attempt++) {
    service.push(userId, { type: 'system_notice', title })
    const isThere = await banner.waitFor({ timeout: 3000 }).then(
      () => true,
      () => false,
    )
    if (isThere) break
  }
  return banner
}

async function openMessages(person: Person) {
  if (pathOf(person) !== '/systemMessage') await person.page.goto('/systemMessage')
  await person.page.getByTestId('system-notice-card').first().waitFor()
}

/** What doesn't work at the end although the weather is fine. */
const complaints = new WeakMap<Person, string[]>()

export default {
  moves: {
    async 'follow a banner'(person) {
      await (await tell(person, '有新消息')).click()
    },
    async 'be told something urgent'(person) {
      const noticeId = person.service.state.nextId()
      person.service.push(person.userId, { type: 'urgent_notice', noticeId, title: '停机维护' })
      // looked for by hand: waiting in the usual way would let the storm confirm the notice first
      const look = "document.body.innerText.includes('停机维护')"
      for (let tries = 0; !(await person.page.evaluate(look)); tries++) {
        if (tries === 40) throw new Error('nobody was told')
        await person.page.waitForTimeout(200)
      }
    },
    async 'read a system message'(person) {
      await openMessages(person)
      await person.page.getByTestId('system-notice-card').first().getByRole('button').first().click({ clickCount: 2 })
      await person.page.goBack()
    },
    async 'start anew'(person) {
      await person.page.goto('/')
      await person.page.waitForTimeout(person.chance.between(0, 2000))
    },
  },

  /** After all that came, a banner still leads to its page. */
  async settle(person) {
    await person.page.goto('/home')
    await person.page.getByText('消息', { exact: true }).waitFor()
    await (await tell(person, '风停了')).click()
    const isOpen = await person.page.waitForURL('**/systemMessage', { timeout: 10_000 }).then(
      () => true,
      () => false,
    )
    complaints.set(person, isOpen ? [] : ['a banner leads nowhere'])
  },

  balance: (person) => complaints.get(person) ?? [],
} satisfies StormPart
