import { timeMailbag } from '#service/shared/timeMailbag'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { withoutBeginnings, write } from './storm/words'

const AGENTS = ['10001', '10002', '10003']
const BILL = '时光来信'

/** The unsent letter of each person at the end. */
const leftOnDesk = new Map<string, string>()

async function beAtDesk({ page, chance }: Person) {
  if (new URL(page.url()).pathname !== '/simTimeMailCompose') await page.goto('/simTimeMailCompose')
  await page.getByTestId(`recipient-${chance.pick(AGENTS)}`).click({ timeout: 8000 })
}

async function writeLetter(person: Person) {
  await beAtDesk(person)
  await write(person, person.page.getByTestId('letter-body'))
}

/** Sends a letter, which must only be paid once, however often the button is tapped. */
async function post(person: Person, taps = 1) {
  const { page, count } = person
  await page.getByTestId('seal-letter').click({ timeout: 5000 })
  // if an earlier version has arrived, sends the changed one, too
  await tapIfThere(page.getByText('再寄一封')).catch(() => {})
  count('letters', 1)
  await page.getByTestId('post-letter').click({ timeout: 5000, clickCount: taps })
}

export default {
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.phone.befriend(userId, agentId)
    service.state.people.get(userId)?.purse.book('energy', 20_000, '开户')
  },

  moves: {
    'write a letter': writeLetter,
    async 'write a letter and leave'(person) {
      await writeLetter(person)
      await person.page.goto('/home')
    },
    async 'post a letter'(person) {
      await writeLetter(person)
      await post(person)
    },
    async 'post a letter with two taps'(person) {
      await writeLetter(person)
      await post(person, 2)
    },
    async 'post a letter and leave'(person) {
      await writeLetter(person)
      await post(person)
      await person.page.goBack()
    },
    async 'post a letter and start anew'(person) {
      await writeLetter(person)
      await post(person)
      await person.page.reload()
    },
    /** The letter never arrives, so it must still be on the desk. */
    async 'post a letter in vain'(person) {
      const { page, service } = person
      await writeLetter(person)
      const path = '/deziv/time-mail/letters'
      service.faults.add({ path, method: 'POST', times: 1, delay: Number.POSITIVE_INFINITY })
      await Promise.all([page.waitForRequest((request) => request.url().endsWith(path)), post(person)])
      await page.reload()
    },
    async 'read letters'(person) {
      const { page, service, userId } = person
      if (!timeMailbag(service.state).some((letter) => letter.userId === userId)) {
        await writeLetter(person)
        await post(person)
      }
      await page.goto('/simTimeMail')
      await page.getByTestId('folder-SENT').click({ timeout: 8000 })
      await page.getByTestId('letter').first().click({ timeout: 8000 })
      await page.getByTestId('letter-page').waitFor()
      await page.goBack()
    },
  },

  /** Opens the desk, which makes the app ask for the outcome of unanswered letters. */
  async settle({ page, userId }) {
    await page.goto('/simTimeMailCompose')
    const letter = page.getByTestId('letter-body')
    await letter.waitFor()
    await page.waitForTimeout(2000)
    leftOnDesk.set(userId, await letter.inputValue())
  },

  texts({ service, userId }) {
    const letters = timeMailbag(service.state).filter((letter) => letter.userId === userId)
    const texts = letters.map(({ body }) => body).toReversed()
    return withoutBeginnings(texts, leftOnDesk.get(userId))
  },

  balance({ service, userId, count }) {
    const paid = service.state.people.get(userId)?.purse.ledger('energy') ?? []
    const letters = paid.filter(({ reason }) => reason === BILL).length
    return letters > count('letters') ? [`${letters} letters were paid for, ${count('letters')} were sent`] : []
  },
} satisfies StormPart
