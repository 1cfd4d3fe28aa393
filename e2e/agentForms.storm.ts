/*
 * Supplies moves that write in agent forms, leave them as drafts, make agents of them and change
 * the person's own agent, often breaking off halfway. `storedForms` turns what the service holds
 * into one text, which serves both the claims made on saving and `texts`. Words that were never
 * sent stay on the device until `settle` opens each kept form again and saves it. `balance` then
 * looks for agents made twice, drafts that repeat each other and drafted cards that were paid for
 * too often.
 */
import { claimSaved, tapAndCheck } from './storm/claims'
import { readKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { tapBack } from './storm/taps'
import { wordsIn, write } from './storm/words'

/** What the service holds of the person's agents and drafts. */
function storedForms({ service: { state }, userId }: Person) {
  const agents = [...state.agents.values()].filter(({ authorId }) => authorId === userId)
  const drafts = [...state.agentDrafts.values()].filter((draft) => draft.userId === userId)
  return JSON.stringify([...agents, ...drafts].map(({ form }) => form ?? null))
}

const isAt = ({ page }: Person, location: string) => new URL(page.url()).pathname === location

async function beInForm(person: Person) {
  const { page } = person
  // An open form is kept as it is, so several moves can add to the same one.
  if (!isAt(person, '/createAgent')) await page.goto('/createAgent')
  await page.getByTestId('agent-introduction').waitFor()
}

/** Writes at the end of a field. */
async function writeIn(person: Person, field = person.chance.pick(['introduction', 'setting', 'motto'])) {
  await beInForm(person)
  await write(person, person.page.getByTestId(`agent-${field}`))
}

/**
 * Leaves the form and keeps a draft. If an agent has already been made of it, the form edits that agent, which is saved
 * instead.
 */
async function leaveWithDraft(person: Person) {
  const { page } = person
  if (isAt(person, '/editAgent')) return saveOwn(person)
  const claim = await claimSaved(person, page.getByText('草稿已保存'), () => [storedForms(person)])
  await tapBack(person)
  await tapAndCheck(person, page.getByText('保存草稿', { exact: true }), claim)
}

async function openDraft(person: Person, id?: string) {
  const { page } = person
  await page.goto('/draftPage')
  // Without an id the first draft in the list is taken. Asking for `data-busy` as well leaves out
  // other elements whose test id happens to begin with `draft-`.
  const draft = id ? page.getByTestId(`draft-${id}`) : page.locator('[data-testid^=draft-][data-busy]').first()
  await draft.getByText('继续编辑').click()
  await page.getByTestId('agent-introduction').waitFor()
}

/**
 * `prepare` gives the agent this name and `editOwn` finds it by the name again. The user id in it
 * keeps people from opening each other's agents.
 */
const ownName = (userId: string) => `本子${userId}`

async function editOwn(person: Person, name = ownName(person.userId)) {
  const { page, service } = person
  // as if its review had passed: before that it is in another list
  const own = [...service.state.agents.values()].find((agent) => agent.name === name)
  if (own) Object.assign(own, { status: undefined, safetyState: 1 })
  await page.goto('/home')
  await page.getByText('我的', { exact: true }).click()
  const agent = page.getByText(name, { exact: true }).last()
  await agent.scrollIntoViewIfNeeded()
  await agent.click()
  // The button has another text while a review is running, and either one leads to the form.
  await page.getByText(/^(修改智能体|审核中)$/).click()
  await page.getByTestId('agent-setting').waitFor()
}

async function writeOn(person: Person) {
  await editOwn(person)
  await write(person, person.page.getByTestId('agent-setting'))
}

async function saveOwn(person: Person) {
  const { page } = person
  const claim = await claimSaved(person, page.getByText(/^保存成功/), () => [storedForms(person)])
  await tapAndCheck(person, page.getByTestId('edit-agent-save'), claim)
}

async function fillIn(person: Person) {
  await writeIn(person, 'introduction')
  await writeIn(person, 'motto')
  await writeIn(person, 'setting')
  const { page } = person
  // A count of 3 for user 20001 gives x3x20001. `balance` finds the person's agents by the ending
  // and takes a repeated name for an agent made twice, so each filled form needs a new number.
  const name = `x${person.count('agents', 1)}x${person.userId}`
  await page.getByTestId('agent-name').fill(name)
  await page.getByText('男', { exact: true }).click()
  await page.getByTestId('category-3').click()
  await page.getByRole('button', { name: '选择背景图片' }).click()
  await page.getByTestId('background-library').click()
  await page.getByText('灯塔').click()
  await page.getByText('使用这个素材').click()
}

export default {
  /** Gives the person an agent. */
  prepare({ service: { state }, userId }) {
    const model = [...state.agents.values()].find(({ kind }) => kind === 'STANDARD')
    if (!model) throw new Error('no agent')
    const id = state.nextId()
    state.agents.set(id, {
      ...structuredClone(model),
      id,
      authorId: userId,
      name: ownName(userId),
      pinnedAt: Date.now(),
    })
  },

  moves: {
    write: (person) => writeIn(person),
    async 'write and close the app'(person) {
      await writeIn(person)
      // Loads another page without going through the question about a draft, so the last words may
      // exist only on the device until `settle` finds them.
      await person.page.goto('/home')
    },
    async 'write and keep a draft'(person) {
      await writeIn(person)
      await leaveWithDraft(person)
    },
    async 'go on with a draft'(person) {
      const { state } = person.service
      // Without any draft `openDraft` would wait for an entry that never comes, so one is made
      // first.
      if (![...state.agentDrafts.values()].some(({ userId }) => userId === person.userId)) {
        await writeIn(person)
        await leaveWithDraft(person)
      }
      await openDraft(person)
      await writeIn(person)
    },
    async 'make an agent'(person) {
      await fillIn(person)
      // A double click must still make a single agent; a second one would have the same name and
      // be reported by `balance`.
      await person.page.getByTestId('create-agent-submit').click({ clickCount: 2 })
      await person.page.waitForTimeout(2000)
    },
    async 'change an agent and close the app'(person) {
      await writeOn(person)
      await person.page.goto('/home')
    },
    async 'change an agent and save it'(person) {
      await writeOn(person)
      await saveOwn(person)
    },
    async 'have a card drafted'(person) {
      const { page } = person
      await page.goto('/createCard')
      // Counted once per move, before the double click below. After three moves the service may
      // have booked three drafts at most; a fourth is reported as paid 4, asked for 3.
      await page.getByTestId('card-ai-theme').fill(`场景 ${person.count('drafted cards', 1)}`)
      await page.getByTestId('card-ai-draft').click({ clickCount: 2 })
      await page.getByTestId('card-ai-confirm').click()
      // The random wait lets the next move come sometimes before and sometimes after the draft has
      // arrived.
      await page.waitForTimeout(person.chance.between(200, 3000))
    },
  },

  /** Saves what is still on the device, as its author would do. */
  async settle(person) {
    const { page } = person
    await page.goto('/draftPage')
    // One of the two texts shows that the list has loaded.
    await page
      .getByText(/^(继续编辑|没有草稿)$/)
      .first()
      .waitFor()
    for (const [name] of await readKept(person, 'agent')) {
      // A form that was never stored as a draft is kept under `new`; any other name is the id of
      // its draft.
      if (name === 'new') await beInForm(person)
      else await openDraft(person, name)
      const field = page.getByTestId('agent-introduction')
      // clickable when the form has been filled in
      await field.click()
      // One more change is written, so the form differs from the stored draft when it is left.
      await write(person, field)
      await leaveWithDraft(person)
    }
    for (const [id] of await readKept(person, 'agent-edit')) {
      // If the service does not know the id, the name is undefined and the default of `editOwn`
      // applies, which opens the agent from `prepare`.
      await editOwn(person, person.service.state.agents.get(id)?.name)
      await saveOwn(person)
    }
  },

  /** A single text, because the same words may be in a draft and in the agent made of it. */
  texts: (person) => [storedForms(person)],

  balance(person) {
    const { state } = person.service
    const names = [...state.agents.values()]
      .map(({ name }) => name)
      .filter((name) => name.endsWith(`x${person.userId}`))
    // Keeps each name that has occurred before: in x1x7, x2x7, x1x7 the last one has index 2 but
    // is first found at 0, so it is reported once.
    const doubled = names.filter((name, index) => names.indexOf(name) !== index)
    const bills = state.people.get(person.userId)?.purse.ledger('energy') ?? []
    const paid = bills.filter(({ reason }) => reason === 'AI 帮写卡片').length
    const drafts = [...state.agentDrafts.values()].filter(({ userId }) => userId === person.userId)
    // two drafts may begin with the same words, if the person went on writing in both
    const words = drafts.map(({ form }) => wordsIn(JSON.stringify(form)))
    // A draft counts as doubled if all its words are also in another draft. Of a draft with a and
    // b and one with a, b and c, the first is reported; two equal ones are both reported. Empty
    // drafts are left out, because `every` is true for an empty list.
    const twice = words
      .filter(
        (all, index) =>
          all.length > 0 && words.some((others, at) => at !== index && all.every((word) => others.includes(word))),
      )
      .map((all) => `a draft stands twice: ${all.join(' ')}`)
    const faults = [...doubled.map((name) => `made twice: ${name}`), ...twice]
    // Fewer bills than requests are accepted, since a request may have failed or been cut off.
    if (paid > person.count('drafted cards'))
      faults.push(`paid ${paid} drafts, asked for ${person.count('drafted cards')}`)
    return faults
  },
} satisfies StormPart
