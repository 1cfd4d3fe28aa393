/*
 * Random moves around the purse: exchanging, recharging, buying and dressing up, with a final
 * check of the ledger. A wish is counted once, when it begins, and neither a double tap nor
 * another try after a failure counts again. `balance` can therefore tell from the ledger's lines
 * whether one wish was paid several times. Some moves leave the page right after the tap, so the
 * outcome is known only to the service.
 */
import { findIn, tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse

async function beAt({ page }: Person, location: string) {
  // Doesn't load a page that is already open, so what an earlier move left there is still present.
  if (new URL(page.url()).pathname !== location) await page.goto(location)
}

const exchangeButton = ({ page }: Person) => page.getByText('确认兑换')

/** Exchanges coins once, however often the button is tapped. */
async function beginExchange(person: Person, taps: number) {
  await beAt(person, '/energyPage')
  await person.page.getByTestId('exchange-amount').fill(String(person.chance.pick([10, 20, 30])))
  // Counted here and not in the loop of `exchange`, whose further taps belong to the same wish.
  person.count('exchanges', 1)
  await exchangeButton(person).click({ clickCount: taps })
}

/** Trying again after a failure must not exchange a second time. */
async function exchange(person: Person, taps: number) {
  await beginExchange(person, taps)
  // At most two more tries. An empty field means that the exchange worked. If the amount is still
  // there, the try failed and the button is tapped again with the same amount.
  for (let tries = 0; tries < 2; tries++) {
    // the button has another label while the exchange is running, and the field is cleared afterwards
    await person.page.waitForTimeout(300)
    await exchangeButton(person).waitFor()
    if ((await person.page.getByTestId('exchange-amount').inputValue()) === '') return
    await exchangeButton(person).click({ clickCount: taps })
  }
}

async function recharge(person: Person) {
  await beAt(person, '/recharge')
  await person.page.getByTestId(`recharge-amount-${person.chance.pick([1, 6, 12])}`).click()
  // The wait for the popup has to start before the click, or a window that opens quickly would be
  // missed.
  const [payment] = await Promise.all([
    person.page.waitForEvent('popup', { timeout: 8000 }),
    person.page.getByTestId('recharge-pay').click({ clickCount: 2 }),
  ])
  try {
    await payment.locator('#pay').click({ timeout: 8000 })
    await payment.getByText('支付成功').waitFor({ timeout: 8000 })
  } finally {
    // Also closes the window when the payment fails, so that it doesn't stay among the context's
    // open pages.
    await payment.close()
  }
}

async function order({ page }: Person, productId: string) {
  await page.getByTestId(`store-product-${productId}`).click()
  await page.getByTestId('store-pay').click({ clickCount: 2 })
}

async function beginPurchase(person: Person) {
  await beAt(person, '/store')
  // the message of an earlier purchase must have disappeared
  await person.page.getByTestId('toast').waitFor({ state: 'hidden' })
  const productId = person.chance.pick(['voice-10m', 'voice-30m', 'energy-500'])
  // `buy` repeats only `order`, so the counter stays at one for up to three tries.
  person.count('purchases', 1)
  await order(person, productId)
  return productId
}

/** Trying again after a failure must not buy a second time. */
async function buy(person: Person) {
  const productId = await beginPurchase(person)
  const told = person.page.getByTestId('toast')
  for (let tries = 0; tries < 2; tries++) {
    if ((await told.innerText()).includes('到账')) return
    // The failure's message has to go first, or the next round would read it again and take it for
    // the answer to the new try.
    await told.waitFor({ state: 'hidden' })
    await order(person, productId)
  }
}

async function dressUp(person: Person) {
  await beAt(person, '/avatarFrameCenter')
  const { page, chance } = person
  const id = chance.pick([2, 3, 4, 5, 6])
  await page.getByTestId(`frame-${id}`).click()
  // Two signs of success: the message on the page, or the service listing the frame as equipped,
  // which still holds if the message was never shown.
  const claim = {
    told: page.getByText(/已佩戴 /),
    isTrue: async () => (await findIn(person, '/avatar-frames', id))?.equipped === true,
  }
  await tapAndCheck(person, page.getByTestId('frame-action'), claim, { clickCount: 2 })
}

export default {
  prepare(person) {
    purseOf(person)?.book('copper', 20_000, '开户')
    purseOf(person)?.book('energy', 5000, '开户')
  },

  moves: {
    exchange: (person) => exchange(person, 1),
    'exchange with two taps': (person) => exchange(person, 2),
    async 'exchange and leave'(person) {
      await beginExchange(person, 1)
      await person.page.goto('/home')
    },
    recharge,
    buy,
    async 'buy and leave'(person) {
      await beginPurchase(person)
      await person.page.goto('/home')
    },
    'dress up': dressUp,
    async 'read the bills'(person) {
      await beAt(person, '/assetLedger')
      await person.page.getByRole('tab', { name: person.chance.pick(['能量', '铜币']) }).click()
    },
  },

  balance(person) {
    const purse = purseOf(person)
    // Without a purse nothing can be checked, and that must not pass as a good result.
    if (!purse) return ['no purse']
    const lines = purse.ledger()
    const sumOf = (reason: string) =>
      lines.filter((line) => line.reason === reason).reduce((sum, { change }) => sum + change, 0)
    const countOf = (test: (reason: string) => boolean) => lines.filter(({ reason }) => test(reason)).length
    const frames = lines.filter(({ asset, reason }) => asset === 'energy' && reason.startsWith('购买'))
    // Each pair holds a condition that must be false and the words to report if it is true. The
    // first expects both sides of the exchanges to cancel out, as 20 and -20 do, so a half that is
    // missing shows up. The frame check compares distinct reasons with charges: two charges for
    // one frame give 1 < 2.
    const faults: [boolean, string][] = [
      [sumOf('兑换能量') !== -sumOf('铜币兑换'), 'exchanged coins and energy differ'],
      [countOf((reason) => reason === '兑换能量') > person.count('exchanges'), 'exchanged more often than wished'],
      [
        lines.filter(({ asset, reason }) => asset === 'copper' && reason.startsWith('购买')).length >
          person.count('purchases'),
        'bought more often than wished',
      ],
      [
        new Set(frames.map(({ reason }) => reason)).size < frames.filter(({ change }) => change < 0).length,
        'a frame was paid twice',
      ],
      [purse.copper < 0 || purse.energy < 0, 'spent more than there was'],
    ]
    return faults.flatMap(([isWrong, words]) => (isWrong ? [words] : []))
  },
} satisfies StormPart
