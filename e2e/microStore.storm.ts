/*
 * Random purchases and publications in the phone's store, with a check that nothing was bought,
 * published or paid twice. Each order gets fresh words as its note and each product gets them in
 * its name, and these words later tell the storm's own entries from others. Buttons that cost
 * something are clicked twice on purpose, and some moves leave or try again while the outcome is
 * open. `balance` then compares the orders and goods in the service's state with the ledger.
 */
import { microPurchases } from '#service/shared/phone/microPurchases'
import { microShelf } from '#service/shared/phone/microShelf'
import { checkClaim } from './storm/claims'
import type { Person, StormPart } from './storm/person'
import { wordsIn } from './storm/words'

const GOODS = ['姜茶一壶', '巷口热汤面', '案情笔记本', '什么都没有的礼物', '迟到的信']

const userOf = ({ service, userId }: Person) => service.state.people.get(userId)

/** Orders that were made by the storm. */
function ordersOf(person: Person) {
  // Reads the service's state and not the page, so it also finds orders whose outcome the page
  // never showed. An unknown user has none.
  const user = userOf(person)
  const orders = user ? microPurchases(person.service.state, Date.now).ordersOf(user) : []
  return orders.filter(({ note }) => wordsIn(note).length > 0)
}

async function openProduct({ page, chance }: Person) {
  await page.goto('/simMicroStore')
  await page.getByTestId('micro-store').getByText(chance.pick(GOODS)).first().click()
  await page.getByTestId('micro-product-buy').waitFor()
}

/** Asks a friend to pay. The friend answers in the messenger, which costs something. */
async function chooseFriend({ page, count }: Person) {
  await page.getByTestId('micro-checkout').getByText('好友代付', { exact: true }).click()
  count('reactions', 1)
}

/** Pays for an order, which is recognized by its note. The message of an earlier order must have disappeared. */
async function pay(person: Person, friend?: string) {
  const { page } = person
  const sheet = page.getByTestId('micro-checkout')
  await sheet.getByTestId('micro-address').fill('海棠路七号三楼左手边')
  // The note is the order's identity: `isTrue` looks for it right after paying, and `balance`
  // finds repeated orders by it.
  const note = person.newWords()
  await sheet.getByTestId('micro-note').fill(note)
  if (friend) await chooseFriend(person)
  const told = page.getByText(/购买成功|代付请求已发送/)
  await told.waitFor({ state: 'hidden' })
  // Both clicks belong to one purchase, so they must lead to one order only.
  await sheet.getByTestId('micro-checkout-submit').click({ clickCount: 2 })
  const isTrue = () => ordersOf(person).some((order) => order.note === note)
  // The outcome isn't awaited here. The caller either calls `wait` or goes on while the order is
  // still running, as 'buy and leave' does.
  return { wait: () => checkClaim(person, { told, isTrue }) }
}

/** Opens the user's own shop, and founds it if necessary. */
async function beInShop({ page }: Person) {
  await page.goto('/simMicroStore')
  await page.locator('nav').getByText('我的店').click()
  const publish = page.getByTestId('micro-shop-publish')
  const entry = page.getByText('支付入驻金', { exact: true })
  // Either the shop or the offer to found one appears. Without this wait, `isVisible` could answer
  // before the page has loaded, and the founding would be skipped.
  await publish.or(entry).waitFor()
  if (await entry.isVisible()) {
    await entry.click()
    await page.getByTestId('micro-entry-pay').click({ clickCount: 2 })
  }
  await publish.waitFor()
}

const ownGoods = ({ service, userId }: Person) =>
  microShelf(service.state).goods.filter(({ sellerId, name }) => sellerId === userId && wordsIn(name).length > 0)

export default {
  prepare(person) {
    // The purse needs enough for many moves: orders are checked against the virtual ledger, and
    // the fee for the shop against the copper one.
    const purse = userOf(person)?.purse
    purse?.book('virtual', 20_000, '开户')
    purse?.book('energy', 2000, '开户')
    purse?.book('copper', 2000, '开户')
    for (const id of ['10001', '10002']) person.service.state.phone.befriend(person.userId, id)
  },

  moves: {
    async buy(person) {
      await openProduct(person)
      await person.page.getByTestId('micro-product-buy').click()
      await (await pay(person)).wait()
    },
    async 'buy and leave'(person) {
      await openProduct(person)
      await person.page.getByTestId('micro-product-buy').click()
      // Nobody waits for this order on the page, so only `balance` can tell later whether it was
      // paid and stored correctly.
      await pay(person)
      await person.page.goto('/home')
    },
    async 'buy, and ask a friend when nobody says how that ended'(person) {
      const { page } = person
      await openProduct(person)
      await page.getByTestId('micro-product-buy').click()
      const { wait } = await pay(person)
      const form = page.getByTestId('micro-checkout').getByText('好友代付', { exact: true })
      // the form closes, and returns if the outcome is unknown
      await page.waitForTimeout(1000)
      await form
        .or(page.getByText(/购买成功/))
        .first()
        .waitFor()
      // The form is gone, so the purchase was reported as successful and is checked like any
      // other.
      if (!(await form.isVisible())) return wait()
      // The note isn't written again. If the first try did go through and this one makes another
      // order with the same note, `balance` reports it as bought twice.
      await chooseFriend(person)
      await page.getByTestId('micro-checkout-submit').click({ clickCount: 2 })
    },
    async 'buy several'(person) {
      await openProduct(person)
      await person.page.getByLabel('增加').click()
      await person.page.getByTestId('micro-product-buy').click()
      await (await pay(person)).wait()
    },
    async 'ask a friend to pay'(person) {
      await openProduct(person)
      await person.page.getByTestId('micro-product-buy').click()
      await (await pay(person, 'friend')).wait()
    },
    async 'fill the cart'(person) {
      await openProduct(person)
      await person.page.getByTestId('micro-product-cart').click()
      await person.page.getByText(/^已加入购物车/).waitFor()
    },
    async 'pay for the cart'(person) {
      const { page, service, userId } = person
      const { goods, cartOf } = microShelf(service.state)
      // Fills the cart in the service's state, so the move doesn't depend on an earlier 'fill the
      // cart'. Setting the amount to 1 also replaces what was left over. It must happen before the
      // page loads the cart.
      for (const { id, name } of goods) if (GOODS.slice(0, 2).includes(name)) cartOf(userId).set(id, 1)
      await page.goto('/simMicroStore')
      await page.locator('nav').getByText('购物车').click()
      await page.getByLabel('增加').first().click()
      await page.getByTestId('micro-cart-all').click()
      await page.getByTestId('micro-cart-checkout').click()
      await (await pay(person)).wait()
    },
    async publish(person) {
      const { page } = person
      await beInShop(person)
      await page.getByTestId('micro-shop-publish').click()
      const form = page.getByTestId('micro-product-form')
      const name = form.getByTestId('micro-product-name')
      const words = person.newWords()
      await name.fill(words)
      // a category that doesn't push other people's goods off the first page
      await form.getByText('美妆护理').click()
      await form.getByTestId('micro-product-description').fill('写给你的一句话')
      await form.getByTestId('micro-product-content').fill('见字如面')
      await form.getByTestId('micro-product-price').fill('9')
      // the picture of a failed try is still there
      const choose = form.getByText(/^(选择图片|更换)$/)
      // Listening starts together with the click, since a chooser that opens before anybody
      // listens would be missed.
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choose.click()])
      await chooser.setFiles({ name: 'card.png', mimeType: 'image/png', buffer: await page.screenshot() })
      await page.getByText('完成', { exact: true }).click()
      await form.getByLabel('移除图片').waitFor()
      const save = form.getByTestId('micro-product-save')
      const told = page.getByText('商品已提交审核')
      await save.click({ clickCount: 2 })
      // the form closes, and returns if the outcome is unknown
      await page.waitForTimeout(1000)
      await told.or(save).waitFor()
      if (await told.isVisible()) return
      // The changed name still begins with the same words. `balance` compares the words and not
      // whole names, so a first try that was stored beside this one can be recognized.
      await name.fill(`${words}，改过`)
      await save.click({ clickCount: 2 })
      await told.waitFor()
    },
    async 'look at the orders'({ page }) {
      await page.goto('/simMicroStore')
      await page.locator('nav').getByText('已购买').click()
      await page.locator('[data-testid^=micro-order-]').first().click()
      await page.getByTestId('micro-order').waitFor()
    },
  },

  balance(person) {
    const orders = ordersOf(person)
    // The product's name is part of the key because a cart holds several goods but is paid with
    // one note. Two goods under one note are therefore no repetition.
    const bought = orders.map(({ note, goods }) => `${goods.name} ${note}`)
    // `indexOf` returns the first place, so every later copy is reported: three equal orders give
    // two faults.
    const faults = bought.filter((one, index) => bought.indexOf(one) !== index).map((one) => `bought twice: ${one}`)
    const spent = (userOf(person)?.purse.ledger('virtual') ?? []).filter(({ reason }) => reason.startsWith('购买'))
    // Orders that a friend pays for don't touch the user's purse, so they are left out before the
    // numbers are compared.
    const paid = orders.filter(({ status, payer }) => status === 'SUCCESS' && !payer)
    const names = ownGoods(person).flatMap(({ name }) => wordsIn(name))
    // The set drops repeated words: three entries with one pair among them leave two, and 2 < 3 is
    // a fault.
    if (new Set(names).size < names.length) faults.push(`published twice, among ${names.join()}`)
    const fees = (userOf(person)?.purse.ledger('copper') ?? []).filter(({ reason }) => reason.includes('入驻金'))
    if (fees.length > 1) faults.push(`paid ${fees.length} times for one shop`)
    // Both directions are faults: money taken without a successful order, and a successful order
    // without a payment.
    if (spent.length !== paid.length) faults.push(`paid ${spent.length} times for ${paid.length} orders`)
    return faults
  },
} satisfies StormPart
