/*
 * Opens the app's editors on records in the test service, saves them unchanged, and compares each
 * record with what it was before. Entries of `EDITORS` prepare a record that belongs to `ME`, open
 * its editor and return a `read` and a `save` that the first test runs in turn. The second test
 * does the same with the service's sample agents, and compares what can be derived from them
 * instead of their raw forms. Records have to be in place before an editor loads them, and the
 * editor has to be ready before it saves.
 */
import { afterEach, expect, test } from 'vitest'
import { microShelf } from '#service/shared/phone/microShelf'
import type { Agent } from '#service/world/records'
import { cardPlay, cardPlot } from '#service/world/sampleCards'
import { asyncHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { fetchLiveCard, fetchPlayCard, saveLiveCard, savePlayCard } from '@/features/making/agentCards/api'
import { createCardEditor } from '@/features/making/agentCards/editor/cardEditor'
import { checkLiveCard, liveCardToJson, NEW_LIVE_CARD, readLiveCard } from '@/features/making/agentCards/live/liveCard'
import { checkPlayCard } from '@/features/making/agentCards/play/checkPlayCard'
import { newPlayCard, playCardToJson, readPlayCard } from '@/features/making/agentCards/play/playCard'
import { createAgentCreation } from '@/features/making/agentForms/create/createAgent'
import { createAgentEdit } from '@/features/making/agentForms/edit/editAgent'
import { createProfileEditor, openProfileFields } from '@/features/people/profileEditor/profileEditor'
import { fetchStoreHome } from '@/features/phone/microStore/api'
import { createBusy } from '@/features/phone/microStore/busy'
import { createMyShop } from '@/features/phone/microStore/myShop/myShop'
import { createProductForm, type ProductDraft } from '@/features/phone/microStore/myShop/productForm'
import { createFriendEdit } from '@/features/phone/ownFriends/edit/editFriend'
import { createStoryEditor } from '@/features/story/stories/editor/storyEditor'
import { createPersonaList } from '@/features/talk/personas/personaList'
import { devicePrefs } from '@/platform/prefs'
import { userProfile } from '@/shared/people/userProfile'
import { snackSlot } from '@/ui/feedback/slots'

// Saving sends the whole record, so an editor would delete any field that it doesn't read. The records here have
// unusual, incomplete and rarely used fields.
const app = runTestService()
// Whatever an editor leaves in the device's preferences would otherwise still be there when the
// next test opens one.
afterEach(async () => {
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

const ME = '20001'
/**
 * A function, so that the state is looked up while a test runs and not when the module loads.
 */
const world = () => app.service.state
const me = () => world().people.get(ME) ?? expect.fail('nobody is there')
/**
 * For questions that an unchanged save must not ask. Being async, it fits callers that expect a
 * promise, and a call fails the test by rejecting it.
 */
const never = async () => expect.fail('asked')

/**
 * Changes the first agent of this kind in place and returns that same object. The `read` functions
 * look at it again after the save, so they see what the service has written into it.
 */
function ownAgent(kind: string, form: JsonObject) {
  const agent = [...world().agents.values()].find((one) => one.kind === kind) ?? expect.fail(kind)
  return Object.assign(agent, { authorId: ME, form, avatarUrl: 'https://a/a.jpg', pictureUrl: 'https://a/b.jpg' })
}

/**
 * Spread last in `STORY`, so its values win there, but first in `member`, where the longer persona
 * replaces this one.
 */
const half = { custom: true, avatar_url: '', sex: '其他', persona: '写到一半', introduction: '', secret: '凶手' }
/**
 * Each oddity is easy to lose: a blank line and an indent in the scene, chapters with only a title
 * or only a goal, an opening message without text, and one whose speaker is not among the
 * characters.
 */
const STORY = {
  title: '',
  cover_url: 'https://a/a.jpg',
  background_url: 'https://a/b.jpg',
  background_music_id: '2',
  background_music_name: '夜航',
  background_music_url: 'https://a/2.mp3',
  introduction: '',
  scene_setting: '第一行\n\n  第二行',
  default_model_type: 1,
  player_role: '客人',
  director_rules: '慢一点',
  characters: [
    { model_id: 'storychar-1', name: '阿温', story_role: '', ...half },
    { model_id: '10001', story_role: '店主', secret: '不是真名' },
  ],
  chapters: [
    { title: '', goal: '只写了要发生的事' },
    { title: '只有名字', goal: '' },
  ],
  opening_messages: [
    { model_id: 'storychar-gone', content: '说话的人已经不在了' },
    { model_id: '10001', content: '' },
  ],
}

/**
 * The flags mix numbers and booleans on purpose of the comparison: `has_beauty: 1` that came back
 * as `true` would fail. The two world book entries lack opposite halves, one its content and the
 * other its keywords.
 */
const AGENT = {
  model_name: '林夕',
  sex: '女',
  model_introduction: '<p>图书管理员</p>',
  model_motto: '慢慢来',
  model_opening_remarks: '你好。\n\n坐。',
  promote: '你是林夕。',
  prompt_preset: 'BLANK',
  dialogue_examples: [{ user_text: '在吗', agent_replies: ['在。', '怎么了？'] }],
  world_book: [
    { keywords: ['钟楼'], secondary_keywords: ['午夜'], content: '' },
    { keywords: [], secondary_keywords: [], content: '钟楼从不敲响。' },
  ],
  first_type_id: '3',
  tag_names: [{ id: 't1', name: '治愈' }],
  background_music_id: 'm1',
  background_music_name: '雨',
  status: 0,
  allow_user_story: true,
  force_token_billing: true,
  screenshot_protected: true,
  has_beauty: 1,
  allow_script: 1,
  speed: 1.2,
  pitch: -3,
  voice_id: 'V01',
  voiceWeightList: [
    { voice_id: 'V01', weight: 70 },
    { voice_id: 'V02', weight: 30 },
  ],
  background_url: 'https://a/a.jpg',
  avatar_url: 'https://a/a.jpg',
  background_video_url: 'https://a/a.mp4',
}

const FACE = {
  name: '合租屋',
  avatar_url: 'https://a/a.jpg',
  background_url: 'https://a/b.jpg',
  introduction: '三个人',
  motto: '来坐坐',
  first_type_id: '3',
  status: 0,
}
const member = (id: string) => ({
  ...half,
  model_id: `storychar-${id}`,
  name: id,
  persona: '嘴硬心软，从不说实话，爱喝汽水。',
  story_role: '室友',
})
/**
 * The opening's speaker matches the id that `member('林也')` builds, so here, unlike in `STORY`, it
 * is found in the cast.
 */
const PLAY = {
  ...FACE,
  scene: '一间屋子',
  player_role: '新室友',
  rules: '不许吵架',
  cast: [member('阿橙'), member('林也')],
  openings: [{ model_id: 'storychar-林也', content: '不是我。' }],
}
const GAME = {
  stats: ['健康', '金钱'].map((name) => ({ name, initial: 5, min: -5, max: 10, desc: '会变', fail_at_min: true })),
  unlimited_rounds: false,
  max_rounds: 30,
  round_unit: '天',
  endings: [{ title: '转正', condition: '绩效 80', kind: 'HIDDEN' }],
  event_rate: 'LOW',
}
/**
 * Some switches are false, so a reader that took false for absent and filled in true would be
 * noticed.
 */
const LIVE = {
  ...FACE,
  setting: '温柔的深夜电台主播小鹿',
  opening_remarks: '晚上好',
  live_topic: '失眠',
  allow_ai_lucky_bag: true,
  lucky_bag_max_coins: 800,
  auto_warmup: false,
  like_reply: true,
  accept_gifts: false,
}

interface OpenEditor {
  /** The record that the service has. */
  readonly read: () => unknown
  /**
   * Has to give something truthy only after a real save. A refused save leaves the record
   * unchanged too, and would otherwise pass the comparison.
   */
  readonly save: () => Promise<unknown>
}

async function openCard(kind: 'GROUP' | 'GAME', form: JsonObject): Promise<OpenEditor> {
  const agent = ownAgent(kind, form)
  const editor = createCardEditor(openTestPage(), {
    ...CARD_WORDS,
    agentId: agent.id,
    first: newPlayCard(kind),
    fetch: fetchPlayCard,
    read: (data) => readPlayCard(data, kind),
    check: checkPlayCard,
    toJson: playCardToJson,
    send: savePlayCard,
  })
  await editor.ready
  return { read: () => agent.form, save: editor.save }
}
/**
 * Declared below `openCard`, which is fine because that function runs only once the module has
 * loaded. No test looks at these texts.
 */
const CARD_WORDS = { loadFailure: '', cropTitles: { avatar: '', background: '' }, keptName: 'card' }

/**
 * The keys become the names of the tests. The values are functions, so a record is changed only
 * when its own test runs.
 */
const EDITORS: Record<string, () => Promise<OpenEditor>> = {
  async 'a story'() {
    const story = world().stories.get('50001') ?? expect.fail('no story')
    // The story holds some texts outside its form as well, so they are set to the same values as
    // in `STORY`.
    Object.assign(story, { authorId: ME, form: STORY, title: '', introduction: '', coverUrl: STORY.cover_url })
    const editor = createStoryEditor(openTestPage(), { storyId: story.id, wantsUnsaved: never })
    await editor.ready
    const save = async () => {
      await editor.save(false)
      // The result of `editor.save` is not used. A version of exactly 2 is what counts as saved.
      return world().stories.get(story.id)?.version === 2
    }
    return { read: () => world().stories.get(story.id)?.form, save }
  },
  async 'an agent'() {
    const agent = ownAgent('STANDARD', AGENT)
    Object.assign(agent, { name: AGENT.model_name, introduction: AGENT.model_introduction, status: 'PRIVATE' })
    const edit = createAgentEdit(openTestPage(), agent.id)
    await edit.ready
    return { read: () => agent.form, save: edit.save }
  },
  async 'the draft of an agent'() {
    // The empty description and the order 0 are both falsy, so a check for truthiness on the way
    // would drop them.
    const form = { ...AGENT, agent_commands: [{ id: 'c1', name: '便签', description: '', prompt: '写', order: 0 }] }
    world().agentDrafts.set('d1', { id: 'd1', userId: ME, updatedAt: 0, form })
    const creation = createAgentCreation(openTestPage(), 'd1')
    await creation.ready
    return { read: () => world().agentDrafts.get('d1')?.form, save: creation.saveDraft }
  },
  'a group card': () => openCard('GROUP', PLAY),
  'a game': () => openCard('GAME', { ...PLAY, game: GAME }),
  async 'a live room'() {
    const agent = ownAgent('LIVE', LIVE)
    const editor = createCardEditor(openTestPage(), {
      ...CARD_WORDS,
      agentId: agent.id,
      first: NEW_LIVE_CARD,
      fetch: fetchLiveCard,
      read: readLiveCard,
      check: checkLiveCard,
      toJson: liveCardToJson,
      send: saveLiveCard,
    })
    await editor.ready
    return { read: () => agent.form, save: editor.save }
  },
  async 'an agent of the phone'() {
    const form = {
      model_sign: '夜里在',
      poke_text: '戳了戳',
      dialogue_examples: AGENT.dialogue_examples,
      voice_id: 'V01',
      voice_speed: 1.2,
      voice_pitch: -3,
      voiceWeightList: AGENT.voiceWeightList,
      dezIVImages: [{ id: 'p1', image_url: 'https://a/1.jpg', order: 1 }],
      screenshot_protected: true,
      world_book: AGENT.world_book,
    }
    const agent = ownAgent('STANDARD', form)
    const edit = createFriendEdit(openTestPage(), agent.id)
    await edit.ready
    // The name, introduction, tags and pictures lie outside the form, so they are compared next to
    // it.
    const read = () => [agent.form, agent.name, agent.introduction, agent.tags, agent.avatarUrl, agent.pictureUrl]
    return { read, save: edit.save }
  },
  async 'a profile'() {
    const pictures = { avatarUrl: 'https://a/a.jpg', backgroundUrl: 'https://a/b.jpg' }
    Object.assign(me(), { introduction: '第一行\n  第二行', ...pictures })
    // The profile is loaded again after the service's record has changed. Without this the editor
    // could open on the older values.
    await userProfile.refresh()
    const loaded = userProfile.state.get().value ?? expect.fail('no profile')
    const editor = createProfileEditor(openTestPage(), loaded, await openProfileFields(loaded))
    const read = () => [me().name, me().introduction, me().avatarUrl, me().backgroundUrl]
    return { read, save: editor.save }
  },
  async 'a persona'() {
    const texts = {
      title: '本人',
      persona_name: '阿遥',
      persona_sex: 'other',
      persona_prompt: '画画的',
      poke_text: '挥手',
    }
    me().personas.unshift({ id: 'p1', ...texts, is_active: false })
    const list = createPersonaList()
    await list.refresh()
    const persona = list.state.get().personas?.find(({ id }) => id === 'p1') ?? expect.fail('no persona')
    const save = async () => {
      await list.save(list.draftFor(persona), persona)
      // Success is read from the message that the user would see, since the result of `list.save`
      // is not used.
      return snackSlot.get()?.text === '人设已保存'
    }
    return { read: () => me().personas.find(({ id }) => id === 'p1'), save }
  },
  async "a product of the phone's shop"() {
    const { goods, shops } = microShelf(world())
    const [first = expect.fail('nothing to sell')] = goods
    // The shop and the product's new owner must be set before `home.refresh`, because the product
    // is looked up in the `myProducts` that it loads.
    shops.set(ME, { shopName: '小店', shopIntro: '', openedAt: '' })
    Object.assign(first, { sellerId: ME, stock: 7, deliveryContent: '第一行\n第二行', categoryCode: 'GIFT' })
    const home = asyncHolder(fetchStoreHome)
    await home.refresh()
    // Takes the place of the dialog: the form is filled from the offer and submitted at once. If
    // the form did not accept it, the promise would stay open and the test would time out.
    const askProduct = (offer: Parameters<typeof createProductForm>[0]) =>
      new Promise<ProductDraft>((done) => createProductForm(offer, done).submit())
    const dialogs = { askProduct, confirm: never, showCopperShort: never, askProfile: never, showSales: never }
    const shop = createMyShop({ page: openTestPage(), busy: createBusy(), home, dialogs, openOrder: never })
    const save = async () => {
      await shop.editProduct(home.state.get().value?.myProducts.find(({ id }) => id === first.id))
      return first.status === 'PENDING_REVIEW'
    }
    // Saving moves the product to `PENDING_REVIEW`, so the fields of the review are blanked on
    // both sides of the comparison.
    return { read: () => ({ ...first, status: '', reviewReason: '', reviewedAt: 0 }), save }
  },
}

test.each(Object.entries(EDITORS))('%s keeps all fields when it is saved unchanged', async (_, open) => {
  const { read, save } = await open()
  // `read` often returns the service's own object. Without a copy, a save that changes it in place
  // would be compared with itself and always match.
  const before = structuredClone(read())
  expect(await save()).toBeTruthy()
  // Fields that the save adds are allowed. Those from before must still be there with equal
  // values, and lists must keep their length.
  expect(read()).toMatchObject(before as object)
})

test('sample agents and cards stay the same when they are saved unchanged', async () => {
  const about = ({ name, category, tags, avatarUrl, hasBeauty = false }: Agent) => {
    const { pathname } = new URL(avatarUrl, 'https://a')
    return [name, category, tags, pathname, hasBeauty]
  }
  for (const agent of world().agents.values()) {
    agent.authorId = ME
    const before = [about(agent), cardPlot(agent), cardPlay(agent)]
    if (agent.kind === 'STANDARD') {
      const edit = createAgentEdit(openTestPage(), agent.id)
      await edit.ready
      expect(await edit.save()).toBe(true)
    } else if (agent.kind === 'LIVE') {
      // Cards go through the same steps as in their editor, but without opening it: fetch, read,
      // turn back into JSON, send.
      await saveLiveCard(liveCardToJson(readLiveCard(await fetchLiveCard(agent.id)), agent.id), agent.id)
    } else {
      const card = readPlayCard(await fetchPlayCard(agent.id), agent.kind)
      await savePlayCard(playCardToJson(card, agent.id), agent.id)
    }
    // Stricter than the first test: `toEqual` also fails when the save has added a value.
    expect([about(agent), cardPlot(agent), cardPlay(agent)]).toEqual(before)
  }
})
