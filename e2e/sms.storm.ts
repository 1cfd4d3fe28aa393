import { phoneNumberOf } from '#service/world/phone'
import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

const AGENTS = ['10001', '10002']
/** Commands that make the stand-in's answer fail or behave differently. */
const COURSES = ['', '', '', '#慢 4 ', '#拒绝 40201 ', '#拒绝 500 ']

const input = ({ page }: Person) => page.getByRole('textbox', { name: '短信', exact: true })

async function open(person: Person) {
  const { page, service, userId, chance } = person
  if (new URL(page.url()).pathname !== '/simPhoneSms') await page.goto('/simPhoneSms')
  const number = phoneNumberOf({ id: chance.pick(AGENTS) })
  const known = service.state.phone.smsOf(userId).some(({ agent }) => phoneNumberOf(agent) === number)
  const row = page.getByTestId(`sms-${number}`)
  if (known) await row.click()
  else {
    await page.getByLabel('新建短信').first().click()
    const recipient = page.getByLabel('收件人：')
    await recipient.waitFor()
    // if there is a draft, the number is already filled in
    if ((await recipient.inputValue()) === '') await recipient.fill(number)
  }
  await input(person).waitFor()
  person.note(`  writes to ${number}`)
}

async function say(person: Person) {
  if (!(await input(person).isVisible())) await open(person)
  const isEmpty = (await input(person).inputValue()) === ''
  await write(person, input(person), isEmpty ? person.chance.pick(COURSES) : ' ')
  person.count('texts', 1)
  await person.page.getByLabel('发送短信').click()
}

/** Text messages of the simulated phone. */
export default {
  moves: {
    say,
    async 'say and read'(person) {
      await say(person)
      await person.page.waitForTimeout(person.chance.between(500, 4000))
    },
    async 'say and leave at once'(person) {
      await say(person)
      await person.page.getByLabel('返回短信').click()
    },
    async 'say and close the app'(person) {
      await say(person)
      await person.page.goto('/simPhoneSms')
    },
    async 'type and leave'(person) {
      if (!(await input(person).isVisible())) await open(person)
      await write(person, input(person), ' ')
      await person.page.getByLabel('返回短信').click()
    },
    async 'open another talk'(person) {
      await person.page.goto('/simPhoneSms')
      await open(person)
    },
  },

  /** Opens each conversation, which makes the app ask for the outcome of unfinished messages. */
  async settle(person) {
    const { page, service, userId } = person
    for (const { agent } of service.state.phone.smsOf(userId)) {
      await page.goto('/simPhoneSms')
      await page.getByTestId(`sms-${phoneNumberOf(agent)}`).click()
      await page.waitForTimeout(2500)
    }
  },

  texts: ({ service, userId }) =>
    service.state.phone
      .smsOf(userId)
      .flatMap(({ messages }) => messages.flatMap(({ from, text }) => (from === userId ? [text] : []))),

  balance({ service, userId, count }) {
    const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
    const paid = ledger.filter(({ reason }) => reason === '短信').length
    return paid > count('texts') ? [`paid for ${paid} text messages, sent ${count('texts')}`] : []
  },
} satisfies StormPart
