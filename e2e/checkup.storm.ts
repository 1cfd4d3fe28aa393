import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { balanceWishes, payOnce } from './storm/wishes'

const AGENT = '10004'
/** The apps with their names in the bills. The report about "健康" is there at once, the others take some seconds. */
const APPS = { PAYMENTS: '账单', ORDERS: '订单', NOTES: '备忘录', PHOTOS: '相册', BROWSER: '浏览器', HEALTH: '健康' }
const TYPES = Object.keys(APPS) as (keyof typeof APPS)[]
const billOf = (type: keyof typeof APPS) => `查岗「${APPS[type]}」`

async function holdPhone({ page }: Person) {
  await page.goto(`/dezIVCheckIn?model_id=${AGENT}`)
  const phone = page.getByTestId('app-NOTES')
  const again = page.getByText('重新加载')
  await phone.or(again).first().waitFor()
  if (await again.isVisible()) await again.click()
  await tapIfThere(page.getByTestId('ask-for-phone'), { timeout: 700 }).catch(() => {})
  await phone.click({ trial: true })
}

/** Orders a new report. Asking again after a failure must not cost anything more. */
async function check(person: Person, taps: number) {
  const { page, chance } = person
  await holdPhone(person)
  const type = chance.pick(['HEALTH', chance.pick(TYPES)] as const)
  const confirm = page.getByRole('button', { name: /^确认/ })
  // while a report is being written, the list of check-ups opens instead
  const ordered = page.getByText(/报告已经生成|已转入后台生成/).or(page.getByRole('heading', { name: '查岗记录' }))
  await payOnce(person, billOf(type), async () => {
    for (let tries = 0; tries < 4; tries++) {
      // some people leave before they ask again
      if (tries > 0 && chance.pick([true, false])) await holdPhone(person)
      await page.getByTestId(`app-${type}`).click({ clickCount: taps })
      await tapIfThere(page.getByText('重新查一次'), { timeout: 700 }).catch(() => {})
      // there is no question if the app has found the report of a lost answer
      await confirm.or(ordered).first().waitFor()
      if (await confirm.isVisible()) await confirm.click({ clickCount: taps })
      const isOrdered = await ordered
        .first()
        .waitFor()
        .then(
          () => true,
          () => false,
        )
      if (isOrdered) return
    }
  })
}

/** Reads the last report about music, or orders the first one, which is there at once. */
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
    // a partner hands over the phone when asked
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

  balance: (person) => balanceWishes(person, TYPES.map(billOf)),
} satisfies StormPart
