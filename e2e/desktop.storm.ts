/*
 * Puts the phone's desktop, themes and settings under random use. A move first brings the page to
 * its address with beAt, then lets person.chance pick a target and taps it; some moves hand the
 * expected message and a question to the service over to checkClaim or tapAndCheck. dressUp and
 * carry hold steps that several moves share and end differently. prepare must book the energy
 * first, because themes are paid from the purse whose ledger balance reads afterwards.
 */
import { checkClaim, findIn, lookUp, tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse

async function beAt({ page }: Person, location: string) {
  // Only the path is compared, so a page that is already there isn't loaded again and keeps what
  // an earlier move left on it.
  if (new URL(page.url()).pathname !== location) await page.goto(location)
}

/** Buys or applies a theme. */
async function dressUp(person: Person, taps: number) {
  await beAt(person, '/simPhoneThemes')
  const { page, chance } = person
  const id = chance.pick([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
  const told = page.getByText(/主题已应用|主题已永久解锁并应用/)
  // A message from an earlier move may still be visible. Without this wait it could be taken for
  // the answer to the coming tap.
  await told.waitFor({ state: 'hidden' })
  await page.getByTestId(`theme-${id}`).click({ clickCount: taps })
  // A failure here is dropped, so a missing buy button doesn't end the move before its claim is
  // returned.
  await tapIfThere(page.getByTestId('theme-buy'), { clickCount: taps, timeout: 1500 }).catch(() => {})
  // The question is a function, so the service is asked when the claim is checked, not when the
  // taps are done.
  return { told, isTrue: async () => (await findIn(person, '/phone-themes', id))?.equipped === true }
}

async function carry(person: Person) {
  await beAt(person, '/simPhone')
  const { page, chance } = person
  const icons = page.locator('[data-location="/simPhone"] li')
  await icons.first().waitFor()
  if ((await icons.count()) !== 11) person.tell('apps are missing on the desktop')
  // The two lists share no index, so an icon is never dropped on itself.
  const boxes = await Promise.all(
    [icons.nth(chance.pick([0, 3, 6, 10])), icons.nth(chance.pick([1, 4, 9]))].map((icon) => icon.boundingBox()),
  )
  // The mouse needs the middle of each icon: a box at x 20 with a width of 60 gives 50. An icon
  // that isn't visible has no box, and then the move stops before the mouse is pressed.
  const [from, to] = boxes.map((box) => box && ([box.x + box.width / 2, box.y + box.height / 2] as const))
  if (!from || !to) return
  await page.mouse.move(...from)
  await page.mouse.down()
  // Arranging starts with a long press, so the mouse rests here before it moves.
  await page.waitForTimeout(600)
  await page.mouse.move(...to, { steps: 3 })
  await page.mouse.up()
}

export default {
  prepare(person) {
    purseOf(person)?.book('energy', 5000, '开户')
  },

  moves: {
    'dress up': async (person) => checkClaim(person, await dressUp(person, 1)),
    'dress up with two taps': async (person) => checkClaim(person, await dressUp(person, 2)),
    async 'dress up and leave'(person) {
      await dressUp(person, 1)
      await person.page.goto('/simPhone')
    },
    'carry an icon': carry,
    async 'finish arranging'(person) {
      await carry(person)
      await person.page.getByText(person.chance.pick(['完成', '恢复默认'])).click()
    },
    async 'switch something'(person) {
      await beAt(person, '/simPhoneSettings')
      const name = person.chance.pick(['night-mode', 'classic-desktop'])
      await person.page.getByTestId(`${name}-switch`).click({ clickCount: person.chance.pick([1, 2]) })
    },
    async 'switch how agents write'(person) {
      await beAt(person, '/simPhoneSettings')
      const { page, chance } = person
      const [name, field, on, off] = chance.pick([
        ['bracket-narration', 'bracketNarrationEnabled', '括号描写已开启', '已切换为纯对话'],
        ['agent-voice', 'agentVoiceEnabled', '智能体语音已开启', '智能体将只发送文字'],
      ] as const)
      // Must be read before the tap, because the expected message and value are the opposite: a
      // switch that is on should announce that it is off, and the field should change from true.
      const isOn = (await lookUp(person, '/deziv/user-setting/reply-style'))[field]
      await tapAndCheck(person, page.getByTestId(`${name}-switch`), {
        told: page.getByText(isOn ? off : on),
        isTrue: async () => (await lookUp(person, '/deziv/user-setting/reply-style'))[field] !== isOn,
      })
    },
    async 'choose a model'(person) {
      await beAt(person, '/simPhoneSettings')
      const { selectedModel } = await lookUp(person, '/sim-phone/settings/model')
      // Takes the model that isn't selected, so the tap asks for a real change.
      const model = selectedModel === 'GEMINI' ? 'DEEPSEEK_V4' : 'GEMINI'
      await tapAndCheck(person, person.page.getByTestId(`reply-model-${model}`), {
        told: person.page.getByText('回复模型已切换'),
        isTrue: async () => (await lookUp(person, '/sim-phone/settings/model')).selectedModel === model,
      })
    },
    async 'choose a wallpaper'(person) {
      await beAt(person, '/simPhoneSettings')
      const name = person.chance.pick(['流光', '绒夜', '深海', '石墨'])
      await person.page.getByRole('button', { name, exact: true }).click()
    },
  },

  balance(person) {
    const bought = purseOf(person)
      ?.ledger('energy')
      .filter(({ reason, change }) => reason.startsWith('购买') && change < 0)
      .map(({ reason }) => reason)
    if (!bought) return ['no purse']
    // The reason stands for the theme, so a repeated reason is a second payment: three purchases
    // with two different reasons give a set of 2, which is less than 3.
    return new Set(bought).size < bought.length ? ['a theme was paid twice'] : []
  },
} satisfies StormPart
