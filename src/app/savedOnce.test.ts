import { beforeEach, expect, test } from 'vitest'
import { microShelf } from '#service/shared/phone/microShelf'
import { runFastClock } from '@/core/fastClock'
import { asyncHolder } from '@/core/holders'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { createRelationEditor } from '@/features/agents/relations/relationEditor'
import { createPostComposer } from '@/features/community/postComposer/postComposer'
import { fetchPlayCard, savePlayCard } from '@/features/making/agentCards/api'
import { createCardEditor } from '@/features/making/agentCards/editor/cardEditor'
import { newPlayCard, playCardToJson, readPlayCard } from '@/features/making/agentCards/play/playCard'
import { createAgentCreation } from '@/features/making/agentForms/create/createAgent'
import { fetchFeatureWishes } from '@/features/making/wishes/api'
import { wishComposer } from '@/features/making/wishes/wishComposer'
import { fetchSpaceFeed } from '@/features/phone/friendSpace/api'
import { createComposer } from '@/features/phone/friendSpace/composer/composer'
import { fetchStoreHome } from '@/features/phone/microStore/api'
import { createBusy } from '@/features/phone/microStore/busy'
import { createMyShop } from '@/features/phone/microStore/myShop/myShop'
import { createFriendCreation } from '@/features/phone/ownFriends/create/createFriend'
import { createStoryEditor } from '@/features/story/stories/editor/storyEditor'
import { fetchMarketPage } from '@/features/talk/companion/market/api'
import { createCommandForm } from '@/features/talk/companion/market/commandForm'
import { draftOf } from '@/features/talk/personas/persona'
import { createPersonaList } from '@/features/talk/personas/personaList'
import { devicePrefs } from '@/platform/prefs'

// If the answer to a new record gets lost, users change their text and save again. That must not make a second one.
const app = runTestService()
runFastClock()
beforeEach(async () => {
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

const ME = '20001'
const world = () => app.service.state
const agentsNamed = (wanted: string) =>
  [...world().agents.values()].flatMap(({ name, introduction }) => (name === wanted ? introduction : []))
const PICTURE = 'https://a/a.jpg'

interface Form {
  /** The request that creates a record, and the one by which the app can look for it. */
  readonly path: string
  readonly list?: string
  save(text: string): unknown
  /** Returns the texts of the records that were made. */
  read(): readonly string[] | Promise<readonly string[]>
}

const FORMS: Record<string, () => Promise<Form>> = {
  async agent() {
    const creation = createAgentCreation(openTestPage())
    await creation.ready
    const face = {
      name: '林夕',
      sex: 2,
      motto: '轻声些',
      setting: '你是林夕。',
      categoryId: '3',
      pictureUrl: PICTURE,
    } as const
    return {
      path: '/model/createModel',
      save(introduction) {
        creation.form.patch({ ...face, introduction })
        return creation.publish()
      },
      read: () => agentsNamed('林夕'),
    }
  },
  async card() {
    const editor = createCardEditor(openTestPage(), {
      agentId: '',
      first: { ...newPlayCard('GAME'), name: '合租屋', avatarUrl: PICTURE, categoryId: '3', scene: '一间屋子' },
      fetch: fetchPlayCard,
      read: (data) => readPlayCard(data, 'GAME'),
      check: () => undefined,
      toJson: playCardToJson,
      send: savePlayCard,
      loadFailure: '',
      cropTitles: { avatar: '', background: '' },
      keptName: 'card',
    })
    await editor.ready
    return {
      path: '/agent-card/save',
      save(introduction) {
        editor.change((card) => ({ ...card, introduction }))
        return editor.save()
      },
      read: () => agentsNamed('合租屋'),
    }
  },
  async friend() {
    const creation = createFriendCreation(openTestPage())
    await creation.ready
    const voice = { weights: [{ voiceId: 'V02', weight: 100 }], speed: 1, pitch: 0 }
    const face = { name: '小夏', setting: '守夜人', phoneNumber: '13912345678', voice }
    return {
      path: '/phone/createDezIV',
      list: '/phone/getDezIVManageList',
      save(introduction) {
        creation.form.patch({ ...face, avatarUrl: PICTURE, backgroundUrl: PICTURE, introduction })
        return creation.create()
      },
      read: () => agentsNamed('小夏'),
    }
  },
  async story() {
    const editor = createStoryEditor(openTestPage(), { storyId: undefined, wantsUnsaved: async () => true })
    await editor.ready
    const known = new Set(world().stories.keys())
    return {
      path: '/story/author/save',
      save(title) {
        editor.change((draft) => ({ ...draft, title }))
        return editor.save(false)
      },
      read: () => [...world().stories.values()].flatMap(({ id, title }) => (known.has(id) ? [] : title)),
    }
  },
  async relation() {
    const editor = createRelationEditor('10001')
    await expect.poll(() => editor.state.get().loading).toBe(false)
    const ends = { fromAgentId: '10001', toAgentId: '10037', directed: false, colorIndex: 3 }
    const known = editor.state.get().graph?.edges.map(({ id }) => id)
    return {
      path: '/agent-relation/edge',
      list: '/agent-relation/agent/10001',
      save: (label) => editor.save({ ...ends, label }),
      async read() {
        await editor.load()
        return editor.state.get().graph?.edges.flatMap(({ id, label }) => (known?.includes(id) ? [] : label)) ?? []
      },
    }
  },
  async persona() {
    const me = { ...draftOf(), title: '新的我', personaName: '小满', personaSex: 'other' } as const
    const list = createPersonaList()
    await list.refresh()
    const known = list.state.get().personas?.map(({ id }) => id)
    return {
      path: '/user/personas',
      list: '/user/personas',
      save: (personaPrompt) => list.save({ ...me, personaPrompt }),
      async read() {
        await list.refresh()
        return list.state.get().personas?.flatMap((one) => (known?.includes(one.id) ? [] : one.personaPrompt)) ?? []
      },
    }
  },
  async command() {
    const form = createCommandForm()
    return {
      path: '/agent-command/market',
      list: '/agent-command/market/mine',
      save(commandPrompt) {
        form.change({ title: '标题', commandName: '按钮', commandPrompt })
        return form.submit()
      },
      async read() {
        const { items } = await fetchMarketPage(0, { tab: 'mine', sort: 'new', keyword: '' })
        return items.map(({ commandPrompt }) => commandPrompt)
      },
    }
  },
  async wish() {
    return {
      path: '/feature-wishes',
      list: '/feature-wishes',
      save(content) {
        wishComposer.write({ title: '星空', content })
        return wishComposer.submit()
      },
      async read() {
        const { items } = await fetchFeatureWishes(0, { sort: 'LATEST', category: undefined })
        return items.flatMap(({ title, content }) => (title === '星空' ? content : []))
      },
    }
  },
  async post() {
    const composer = createPostComposer(openTestPage(), undefined)
    const agent = { agentId: '10001', name: '', avatarUrl: '', intro: '', connectCount: 0 }
    composer.pickRecommendedAgent({ ...agent, available: true, unavailableReason: '' })
    const known = new Set(world().posts.keys())
    return {
      path: '/post/createPost',
      list: '/post/author-posts',
      save(text) {
        composer.write(text)
        return composer.publish()
      },
      read: () => [...world().posts.values()].flatMap(({ id, text }) => (known.has(id) ? [] : text)),
    }
  },
  async 'friend space post'() {
    const composer = createComposer(openTestPage(), { leave: () => {} })
    const known = (await fetchSpaceFeed()).map(({ id }) => id)
    return {
      path: '/deziv/dynamic/publish',
      list: '/deziv/dynamic/list',
      save(text) {
        composer.state.patch({ text })
        return composer.publish()
      },
      read: async () => (await fetchSpaceFeed()).flatMap(({ id, text }) => (known.includes(id) ? [] : text)),
    }
  },
  async product() {
    microShelf(world()).shops.set(ME, { shopName: '', shopIntro: '', openedAt: '' })
    const home = asyncHolder(fetchStoreHome)
    await home.refresh()
    const product = { name: '明信片', deliveryContent: '见字如面。', priceCoins: 9, stock: null, categoryCode: 'GIFT' }
    const picture = new File(['pixels'], 'card.jpg', { type: 'image/jpeg' })
    const asked: unknown[] = []
    const dialogs = { askProduct: async () => asked.shift() } as never
    const shop = createMyShop({ page: { alive: true }, busy: createBusy(), home, dialogs, openOrder: async () => {} })
    return {
      path: '/deziv/micro-store/products',
      list: '/deziv/micro-store/home',
      save(description) {
        asked.push({ ...product, description, picture, dropsPicture: false })
        return shop.editProduct()
      },
      read: async () => (await fetchStoreHome()).myProducts.map(({ description }) => description),
    }
  },
}

const [TEXT, LONGER] = ['在聊天背景里看见真正的星空', '在聊天背景里看见真正的星空和月亮']

test.each(Object.entries(FORMS))('after lost answers, the form for a new %s makes only one', async (_, open) => {
  const form = await open()
  const { path, list } = form
  const fail = (fault: object) => app.service.faults.add({ path, method: 'POST', ...fault })
  const show = list && app.service.faults.add({ path: list, method: 'GET', refuse: { code: 500 } })
  const answer = fail({ loseAnswer: true })
  await form.save(TEXT)
  answer()
  if (show) show()
  // this says nothing of the first request
  fail({ times: 1, refuse: { code: 429 } })
  await form.save(LONGER)
  await form.save(LONGER)
  expect(await form.read()).toEqual([LONGER])
})
