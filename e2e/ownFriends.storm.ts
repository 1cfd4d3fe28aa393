import { checkClaim, claimSaved, tapAndCheck } from './storm/claims'
import { readKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

/** The other fields of an agent, so that the storm needn't choose pictures. */
const READY = {
  version: 1,
  introduction: '风暴里的人',
  phoneNumber: '13900000000',
  voice: { voice_weight_list: [{ voice_id: 'V01', weight: 100 }], speed: 1, pitch: 0 },
  avatarUrl: '/media/agents/10001-face.svg',
  backgroundUrl: '/media/agents/10001.svg',
}

const nameEnd = ({ userId }: Person) => `y${userId}`
const ownAgents = ({ service, userId }: Person) =>
  [...service.state.agents.values()].filter(({ authorId }) => authorId === userId)
const draftsOf = ({ service, userId }: Person) =>
  service.state.phone.draftsOf(userId).filter(({ draftType }) => draftType === 'AGENT_CREATE')

/** What the service holds of the person's agents and drafts. */
const storedForms = (person: Person) =>
  [...ownAgents(person).map(({ form = {} }) => form), ...draftsOf(person)].map((one) => JSON.stringify(one))

async function openForm(person: Person) {
  const { page, service, userId } = person
  if (draftsOf(person).length === 0)
    service.state.phone.keepDraft(userId, {
      draftType: 'AGENT_CREATE',
      targetId: 'CURRENT',
      content: JSON.stringify(READY),
      displayName: '',
      avatarUrl: null,
      clientRevision: 1,
      updatedAt: Date.now(),
    })
  await page.goto('/simCreateQQ')
  await page.getByTestId('friend-form-setting').waitFor()
}

async function writeForm(person: Person) {
  await openForm(person)
  await write(person, person.page.getByTestId('friend-form-setting'))
}

async function keepDraft(person: Person) {
  const { page } = person
  const claim = await claimSaved(person, page.getByText('草稿已保存到账号'), () => storedForms(person))
  await tapAndCheck(person, page.getByTestId('create-friend-draft'), claim)
}

async function openOwn({ page }: Person, id?: string) {
  await page.goto('/simManageAgent')
  const own = id ? page.getByTestId(`managed-agent-${id}`) : page.locator('[data-testid^=managed-agent-]').last()
  await own.getByLabel('编辑智能体').click()
  await page.getByTestId('friend-form-setting').waitFor()
}

async function changeOwn(person: Person) {
  await openOwn(person)
  await write(person, person.page.getByTestId('friend-form-setting'))
}

async function saveOwn(person: Person) {
  const { page } = person
  const claim = await claimSaved(person, page.getByText('智能体保存成功'), () => storedForms(person))
  await tapAndCheck(person, page.getByTestId('friend-form-save'), claim)
}

const TAKEN = '这个手机号已经有智能体在用了'

/** Submits the form. Each agent has its own phone number: if that is taken, the agent was already made. */
async function make(person: Person) {
  const { page, chance, tell } = person
  const setting = await page.getByTestId('friend-form-setting').inputValue()
  const isMade = ownAgents(person).some(({ form }) => form?.model_prompt === setting)
  await page.getByTestId('friend-form-save').click({ clickCount: 2 })
  const end = Date.now() + chance.between(200, 5000)
  const isTaken = () => page.getByText(TAKEN).isVisible()
  while (Date.now() < end) {
    if (isMade && (await isTaken())) return tell('an agent was made again that was there already')
    await page.waitForTimeout(200)
  }
}

/** Agents that people make for the phone's messenger. */
export default {
  moves: {
    'write an agent and leave': async (person) => {
      await writeForm(person)
      await person.page.goto('/simPhone')
    },
    'write an agent and keep the draft': async (person) => {
      await writeForm(person)
      await keepDraft(person)
    },
    async 'make an agent'(person) {
      const { page } = person
      await writeForm(person)
      const number = person.count('friends', 1)
      await page.getByTestId('friend-form-name').fill(`${number}${nameEnd(person)}`)
      await page.getByTestId('friend-form-phone').fill(`139${person.userId.padStart(5, '0')}${100 + number}`)
      await make(person)
    },
    /** Submits the same form again, as after a lost answer. */
    async 'make the same agent'(person) {
      await openForm(person)
      if ((await person.page.getByTestId('friend-form-name').inputValue()) !== '') await make(person)
    },
    async 'write a draft in two tabs'(person) {
      await writeForm(person)
      const first = person.page
      const second = await person.context.newPage()
      person.page = second
      try {
        await writeForm(person)
        for (const tab of [second, first]) {
          const save = tab.getByTestId('create-friend-draft')
          await save.click()
          // one tab after the other
          await save.and(tab.locator('[aria-busy=true]')).waitFor({ state: 'detached' })
        }
      } finally {
        person.page = first
        await second.close()
      }
    },
    async 'give up an agent'(person) {
      const { page, chance } = person
      const agent = ownAgents(person).find(({ name }) => name.endsWith(nameEnd(person)))
      if (!agent) return
      await page.goto('/simManageAgent')
      const row = page.getByTestId(`managed-agent-${agent.id}`)
      await row.getByLabel(chance.pick(['删除智能体', '释放智能体'])).click()
      // the button ignores taps at first
      await page.waitForTimeout(650)
      const edits = (await readKept(person, 'friend-edit')).filter(([id]) => id === agent.id)
      person.forget(JSON.stringify([agent.form, edits]))
      await page.getByTestId('export-first-confirm').click({ clickCount: 2 })
      await checkClaim(person, {
        told: page.getByText(new RegExp(`已(删除|释放) ${agent.name}`)),
        isTrue: () => !ownAgents(person).includes(agent),
      })
    },
    async 'change an agent'(person) {
      await changeOwn(person)
      await saveOwn(person)
    },
    async 'change an agent and leave'(person) {
      await changeOwn(person)
      await person.page.goto('/simPhone')
    },
  },

  /** Saves what is still on the device. */
  async settle(person) {
    // several drafts, because each tab with the form keeps its own
    for (let visit = 0; visit < 3; visit++) {
      await openForm(person)
      await person.page.waitForTimeout(500)
      await tapIfThere(person.page.getByText('重新加载'), { timeout: 500 }).catch(() => {})
      await keepDraft(person)
    }
    for (const [id] of await readKept(person, 'friend-edit')) {
      await openOwn(person, id)
      await person.page.waitForTimeout(1000)
      await saveOwn(person)
    }
  },

  texts: storedForms,

  balance(person) {
    const names = ownAgents(person)
      .map(({ name }) => name)
      .filter((name) => name.endsWith(nameEnd(person)))
    return names.filter((name, index) => names.indexOf(name) !== index).map((name) => `made twice: ${name}`)
  },
} satisfies StormPart
