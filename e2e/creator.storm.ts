import { shelveMaterial } from '#service/shared/making/materials'
import { priceOfTurn } from '#service/shared/talk/freeTurns'
import { lengthenChat } from '#service/world/longChat'
import { openChat } from './storm/chats'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

const AGENTS = ['10001', '10004']
/** They have different prices, by which they are recognized in the bills. */
const PIECES = ['查手机', '查看印象', '查看日记本']

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse

/** The price on a button; 0 if it is free. */
const priceIn = (label: string) => Number(/\d+/.exec(label)?.[0] ?? 0)

const isThere = (sign: ReturnType<Person['page']['locator']>, timeout = 6000) =>
  sign.waitFor({ timeout }).then(
    () => true,
    () => false,
  )

/** Orders a picture with a new description, or with the one that came back from a failed order. */
async function draw(person: Person, taps: number) {
  const { page } = person
  await page.goto('/createImage')
  const start = page.getByTestId('generate_image_button')
  const anew = page.getByTestId('regenerate_image_button')
  // an earlier picture may still be in progress
  await start.or(anew).first().waitFor({ timeout: 15_000 })
  const field = page.getByTestId('image_prompt_field')
  await page.waitForTimeout(500)
  if (await anew.isVisible()) {
    await anew.click()
    await field.fill('')
  }
  try {
    if ((await field.inputValue()) === '') await write(person, field)
    await start.click({ clickCount: taps })
  } catch (error) {
    // descriptions that were never sent aren't kept
    person.forget(await field.inputValue())
    throw error
  }
  await isThere(page.getByTestId('open_image_tasks_button'))
  // refused because another picture is in progress, so the description wasn't sent
  if (await isThere(page.getByText('已有图片正在生成'), 300)) person.forget(await field.inputValue())
}

/** Within this time the ordered text can't be finished, so a repeated order is not a new wish. */
const NOT_WRITTEN_MS = 9000

/** Orders a text about an agent, and tries again if nothing is heard of it. */
async function order(person: Person, taps: number) {
  const { page, chance, count } = person
  await openChat(person, chance.pick(AGENTS))
  await page.getByTestId('plus_btn').click()
  await page
    .getByTestId('chat-tools')
    .getByRole('button', { name: chance.pick(PIECES) })
    .click()
  const begin = page
    .getByTestId('start-insight')
    .or(page.getByTestId('generate-snapshot'))
    .or(page.getByRole('button', { name: '刷新快照' }))
  const confirm = page.getByTestId('confirm-insight').or(page.getByTestId('confirm-snapshot'))
  const prices = new Set<number>()
  let firstAt = Number.POSITIVE_INFINITY
  while (true) {
    await begin.click({ clickCount: taps })
    const price = priceIn(
      await page
        .getByRole('dialog')
        .getByText(/\d+ 能量$|首次免费|本次免费/)
        .first()
        .innerText()
        .then((text) => text.replace(/^.*·/, '')),
    )
    if (Date.now() - firstAt > NOT_WRITTEN_MS) return
    firstAt = Math.min(firstAt, Date.now())
    if (!prices.has(price)) count(`pieces for ${price}`, 1)
    prices.add(price)
    await confirm.click({ clickCount: taps })
    if (await isThere(page.getByText(/任务正在排队|正在整理|任务排队中|正在后台生成/).first())) return
  }
}

async function animate(person: Person, taps: number) {
  const { page, count } = person
  await page.goto('/creatorVideo')
  await page.getByTestId('video-source-materials').click()
  await page
    .getByTestId(/^material-\d/)
    .first()
    .click()
  await page.getByRole('button', { name: '使用这个素材' }).click()
  await page.getByTestId('video-prompt').fill(person.newWords())
  count('clips', 1)
  for (let tries = 0; tries < 3; tries++) {
    await page.getByTestId('video-submit').click({ clickCount: taps })
    if (await isThere(page.getByText('通常需要 1-5 分钟').first())) return
  }
}

const leave = ({ page }: Person) => page.goto('/home')

/** The pictures in the history of each person. */
const drawn = new WeakMap<Person, readonly string[]>()

export default {
  prepare(person) {
    const { service, userId } = person
    purseOf(person)?.book('energy', 20_000, '开户')
    purseOf(person)?.book('copper', 20_000, '开户')
    const user = service.state.people.get(userId)
    if (!user) return
    shelveMaterial(service, user, { name: '海边', type: 0, avatar_url: '/media/scenes/sea-7.jpg', video_url: '' })
    for (const agentId of AGENTS) lengthenChat(service.state.chatOf(userId, agentId))
    // uses up the free turns of two kinds, so that most orders cost something
    priceOfTurn(user, 'diary')
    priceOfTurn(user, 'phoneInspection')
  },

  moves: {
    draw: (person) => draw(person, 1),
    'draw with two taps': (person) => draw(person, 2),
    async 'draw and leave'(person) {
      await draw(person, 1)
      await leave(person)
    },
    async 'draw and think better of it'(person) {
      await draw(person, 1)
      await tapIfThere(person.page.getByTestId('cancel_image_task_button'))
      await person.page.getByRole('dialog').getByRole('button', { name: '取消任务' }).click()
    },
    'have something written': (person) => order(person, 1),
    async 'have something written and start anew'(person) {
      await order(person, 2)
      await person.page.reload()
    },
    'set a picture in motion': (person) => animate(person, 1),
    async 'set a picture in motion and leave'(person) {
      await animate(person, 2)
      await leave(person)
    },
    async 'look through the archive'({ page, chance }) {
      await page.goto('/generationArchive')
      await page.getByRole('tab', { name: chance.pick(['查手机', '印象', '日记', '全部']) }).click()
      // not everybody has finished texts
      await tapIfThere(page.getByText('已完成').first()).catch(() => {})
    },
  },

  async settle(person) {
    const { page } = person
    // this page looks for the pictures of lost orders
    await page.goto('/createImage')
    await page.getByTestId('image_prompt_field').or(page.getByTestId('regenerate_image_button')).first().waitFor()
    await page.waitForTimeout(1500)
    await page.goto('/imageTasks')
    const cards = page.locator('main li')
    await cards.first().or(page.getByText('暂无生成记录')).waitFor()
    for (let before = 0; before < (await cards.count()); await page.waitForTimeout(1500)) {
      before = await cards.count()
      await cards.last().scrollIntoViewIfNeeded()
    }
    drawn.set(person, await cards.allTextContents())
  },

  /** If a description appears in two pictures, it was paid twice. */
  texts: (person) => drawn.get(person) ?? [],

  balance(person) {
    const spent = purseOf(person)
      ?.ledger()
      .filter(({ change }) => change < 0)
    const countOf = (name: string, price?: number) =>
      spent?.filter(({ reason, change }) => reason === name && (price === undefined || change === -price)).length ?? 0
    const faults = [60, 80, 100].flatMap((price) => {
      const wanted = person.count(`pieces for ${price}`)
      return countOf('后台生成', price) > wanted ? [`a piece for ${price} was paid twice, or never agreed to`] : []
    })
    return countOf('创作动态图片') > person.count('clips') ? [...faults, 'a clip was paid twice'] : faults
  },
} satisfies StormPart
