import { readKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

const FRIEND = '10001'
/** What an agent needs beside its texts, so that nobody has to choose pictures in bad weather. */
const READY = {
  version: 1,
  introduction: '风暴里的人',
  phoneNumber: '13900000000',
  voice: { voice_weight_list: [{ voice_id: 'voice_1', weight: 100 }], speed: 1, pitch: 0 },
  avatarUrl: '/media/agents/10001-face.svg',
  backgroundUrl: '/media/agents/10001.svg',
}

const nameEnd = ({ userId }: Person) => `y${userId}`
const ownAgents = ({ service, userId }: Person) =>
  [...service.state.agents.values()].filter(({ authorId }) => authorId === userId)
const draftsOf = ({ service, userId }: Person) =>
  service.state.phone.draftsOf(userId).filter(({ draftType }) => draftType === 'AGENT_CREATE')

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

async function keepDraft({ page }: Person) {
  await page.getByTestId('create-friend-draft').click()
  await page.getByText('草稿已保存到账号').waitFor()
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

async function saveOwn({ page }: Person) {
  await page.getByTestId('friend-form-save').click()
  await page.getByText('智能体保存成功').waitFor()
}

async function openKitten({ page }: Person) {
  await page.goto(`/dezIVPet?model_id=${FRIEND}`)
  const adopt = page.getByTestId('pet-adopt')
  const feed = page.getByTestId('pet-care-FEED')
  await adopt.or(feed).waitFor()
  if (await adopt.isVisible()) await adopt.click()
  await feed.waitFor()
}

/** Agents that people make for the phone's messenger, and the kitten that they share with a friend. */
export default {
  prepare: ({ service, userId }) => void service.state.phone.befriend(userId, FRIEND),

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
      await page.getByTestId('friend-form-save').click({ clickCount: 2 })
      await page.waitForTimeout(person.chance.between(200, 3000))
    },
    async 'change an agent'(person) {
      await changeOwn(person)
      await saveOwn(person)
    },
    async 'change an agent and leave'(person) {
      await changeOwn(person)
      await person.page.goto('/simPhone')
    },
    async 'look after the kitten'(person) {
      await openKitten(person)
      for (const care of ['FEED', 'PLAY', 'REST']) {
        person.count('cares', 1)
        await person.page.getByTestId(`pet-care-${care}`).click({ clickCount: 2 })
      }
    },
  },

  /** What still lies on the device goes to the service. */
  async settle(person) {
    await openForm(person)
    await person.page.waitForTimeout(500)
    await tapIfThere(person.page.getByText('重新加载'), { timeout: 500 }).catch(() => {})
    await keepDraft(person)
    for (const [id] of await readKept(person, 'friend-edit')) {
      await openOwn(person, id)
      await person.page.waitForTimeout(1000)
      await saveOwn(person)
    }
  },

  /** One text in all: words may stand in a draft and in the agent that came of it. */
  texts: (person) => [JSON.stringify([ownAgents(person).map(({ form }) => form), draftsOf(person)])],

  balance(person) {
    const names = ownAgents(person)
      .map(({ name }) => name)
      .filter((name) => name.endsWith(nameEnd(person)))
    return names.filter((name, place) => names.indexOf(name) !== place).map((name) => `made twice: ${name}`)
  },
} satisfies StormPart
