import type { Person, StormPart } from './storm/person'

const pathOf = ({ page }: Person) => new URL(page.url()).pathname

/** Sends a notice until its banner was tapped, because sockets may be closed and banners disappear by themselves. */
async function follow({ service, userId, page }: Person, title: string, seconds: number) {
  const banner = page.getByTestId('in-app-banner').getByRole('button').filter({ hasText: title }).first()
  for (const patience = Date.now() + seconds * 1000; ; ) {
    service.push(userId, { type: 'system_notice', title })
    const isTapped = await banner.click({ timeout: 4000 }).then(
      () => true,
      () => false,
    )
    if (isTapped) return
    if (Date.now() > patience) throw new Error('no banner came')
  }
}

async function openMessages(person: Person) {
  if (pathOf(person) !== '/systemMessage') await person.page.goto('/systemMessage')
  await person.page.getByTestId('system-notice-card').first().waitFor()
}

export default {
  moves: {
    'follow a banner': (person) => follow(person, '有新消息', 12),
    async 'be told something urgent'(person) {
      const noticeId = person.service.state.nextId()
      person.service.push(person.userId, { type: 'urgent_notice', noticeId, title: '停机维护' })
      // Not with `waitFor`: that would trigger the storm's own handler, which confirms the notice.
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

  /** A banner must still lead to its page. */
  async settle(person) {
    await person.page.goto('/home')
    await person.page.getByText('消息', { exact: true }).waitFor()
    await follow(person, '风停了', 60)
    const isOpen = await person.page.waitForURL('**/systemMessage', { timeout: 30_000 }).then(
      () => true,
      () => false,
    )
    if (!isOpen) person.tell('a banner leads nowhere')
  },
} satisfies StormPart
