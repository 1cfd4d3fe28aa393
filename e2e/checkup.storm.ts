import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'

const AGENT = '10004'
/** With the names under which they are paid. */
const APPS = { PAYMENTS: '账单', ORDERS: '订单', NOTES: '备忘录', PHOTOS: '相册', BROWSER: '浏览器' }
const TYPES = Object.keys(APPS) as (keyof typeof APPS)[]

async function holdPhone({ page }: Person) {
  await page.goto(`/dezIVCheckIn?model_id=${AGENT}`)
  const phone = page.getByTestId('app-NOTES')
  const again = page.getByText('重新加载')
  await phone.or(again).first().waitFor()
  if (await again.isVisible()) await again.click()
  await tapIfThere(page.getByTestId('ask-for-phone'), { timeout: 700 }).catch(() => {})
  await phone.click({ trial: true })
}

/** One new report, whatever was there before. Whoever hears that it failed tries again: that is no second wish. */
async function check(person: Person, taps: number) {
  const { page, chance, count } = person
  await holdPhone(person)
  const type = chance.pick(TYPES)
  count(type, 1)
  const app = page.getByTestId(`app-${type}`)
  for (let tries = 0; tries < 4; tries++) {
    await app.click({ clickCount: taps })
    await tapIfThere(page.getByText('重新查一次'), { timeout: 700 }).catch(() => {})
    await page.getByRole('button', { name: /^确认/ }).click({ clickCount: taps })
    const ordered = page.getByText(/报告已经生成|已转入后台生成/)
    if (
      await ordered.waitFor({ timeout: 6000 }).then(
        () => true,
        () => false,
      )
    )
      return
  }
}

/** The last one, or a first one: this comes at once. */
async function readReport(person: Person) {
  const { page } = person
  await holdPhone(person)
  await page.getByTestId('app-MUSIC').click()
  await page
    .getByText('查看上次的结果')
    .or(page.getByRole('button', { name: /^确认/ }))
    .click()
  await page.getByText('单曲循环').waitFor()
}

const leave = ({ page }: Person) => page.goto('/home')

export default {
  prepare({ service, userId }) {
    const { phone, people } = service.state
    people.get(userId)?.purse.book('energy', 20_000, '开户')
    // this one hands over its phone when asked
    phone.befriend(userId, AGENT).couple = { since: service.now(), intimacy: 10 }
  },

  moves: {
    'check an app': (person) => check(person, 1),
    'check an app with two taps': (person) => check(person, 2),
    async 'check an app and leave'(person) {
      await check(person, 1)
      await leave(person)
    },
    async 'check an app and start anew'(person) {
      await check(person, 1)
      await person.page.reload()
    },
    async 'read a report'(person) {
      await readReport(person)
      await leave(person)
    },
    async 'look through past check-ups'(person) {
      await readReport(person)
      await holdPhone(person)
      await person.page.getByTestId('checkup-records').click()
      await person.page.getByTestId('record-succeeded').last().scrollIntoViewIfNeeded()
      await person.page.getByTestId('record-succeeded').first().click()
      await leave(person)
    },
  },

  balance(person) {
    const paid = person.service.state.people.get(person.userId)?.purse.ledger('energy') ?? []
    return TYPES.flatMap((type) => {
      const orders = paid.filter(({ reason, change }) => reason === `查岗「${APPS[type]}」` && change < 0)
      return orders.length > person.count(type) ? [`a report was paid twice: ${APPS[type]}`] : []
    })
  },
} satisfies StormPart
