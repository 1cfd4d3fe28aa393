import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { describeSpark, signatureOf } from '../../shared/describeFriend'
import { PRICING } from '../../shared/languageModels'
import { describeMessages, type MessageManner, manners, requestIds } from '../../shared/microMessages'
import { describeRomance } from '../../shared/phone/describeRomance'
import { stickerShelf } from '../../shared/phone/stickerShelf'
import { asksForReminder, writeReminder } from '../../shared/reminders'
import { dropNarration, replyStyles } from '../../shared/replyStyles'
import { safetyNotice } from '../../shared/safetyNotice'
import { messengerPrice } from '../../shared/talk/replyPrice'
import type { Occasion } from '../../words/answers'
import { growCloser } from '../../world/intimacy'
import type { Friend, Group, PhoneMessage } from '../../world/phone'
import type { Agent, Person } from '../../world/records'
import { withoutOrder } from '../../world/replies'

interface Reply {
  text: string
  /** The speaker in a group. If it is missing, the members take turns. */
  from?: Agent
  manner?: MessageManner
  card?: PhoneMessage['card']
}

interface Heard {
  heard?: string
  occasion?: Occasion
}

/** How agents react to messages without text. */
const WORDLESS: Record<string, Occasion> = { IMAGE: 'picture', STICKER: 'sticker' }

/**
 * Chats in the phone's messenger, with one agent or a group. Messages with "#" request a certain kind of reply, to try
 * out every path by hand:
 *
 *   #慢 SECONDS   the replies take this long
 *   #犹豫         the agent stops typing for a moment
 *   #手误         the agent mistypes a word, withdraws the message and sends it again
 *   #语音         the agent answers with its voice
 *   #拉黑         the agent has blocked the user, so it doesn't answer
 *   #拒绝 CODE    the service refuses the message
 *   #锁 APP       the agent locks an app of the user's phone, by its name
 *   #解锁 PACKAGE  the agent unlocks it again
 *
 * Users who ask for a reminder ("提醒我", "叫我") get a card for it. Those who ask for a voice message ("发条语音") get one.
 */
export default function addMicroChat({ get, post, put, delete: remove, state, now }: Service) {
  const once = answerOnce()
  const { phone } = state
  const stickers = stickerShelf(state)
  const speech = agentWords({ state, now })
  /** The messages of finished turns, by request id. */
  const turns = new Map<string, PhoneMessage[]>()

  /** A friend answers in one or two messages. In a group, two members answer, or those whose names were mentioned. */
  function answerInWords(user: Person, talk: Friend | Group, speakers: readonly Agent[], heard: Heard): Reply[] {
    if (!('members' in talk)) {
      const text = speech.say(user, talk.agent, talk.messages, { ...heard, scope: 'SIM' })
      const [, first, rest] = /^([^。！？（]{1,12}[。！？]+)([^）]{6,})$/.exec(text) ?? []
      return first && rest ? [{ text: first }, { text: rest }] : [{ text }]
    }
    const called = speakers.filter(
      (agent) => heard.heard?.includes(agent.name) || heard.heard?.includes(phone.nameFor(user.id, agent)),
    )
    // different members answer each time
    const first = talk.messages.length % Math.max(speakers.length, 1)
    const others = [...speakers.slice(first), ...speakers.slice(0, first)]
    const known = [...talk.messages]
    return (called.length > 0 ? called : others).slice(0, 2).map((from) => {
      const text = speech.say(user, from, known, heard)
      known.push({ id: '', from: from.id, text, createdAt: now() })
      return { text, from }
    })
  }

  const followOrder = (text: string, isGroup: boolean): Reply[] | undefined => {
    if (text.startsWith('#拉黑')) return []
    if (text.startsWith('#犹豫'))
      return [{ text: '让我想想。' }, { text: '好吧，听你的。', manner: { hesitant: true } }]
    if (text.startsWith('#手误')) return [{ text: '我在想你。', manner: { typoDraft: '我再想你。' } }]
    if (/^#语音|(?<!我)[发来]一?[条个段]?语音/.test(text))
      return [{ text: '刚才在楼下，风有点大。你那边听得清吗？', card: { type: 'VOICE' } }]
    const [, lock, target = ''] = /^#(锁|解锁) (.+)/.exec(text) ?? []
    if (lock === '锁') return [{ text: '先别刷了。' }, { text: '', card: { type: 'APP_LOCK', appName: target } }]
    if (lock) return [{ text: '去吧。' }, { text: '', card: { type: 'APP_UNLOCK', package: target } }]
    if (!isGroup && asksForReminder(text))
      return [{ text: '好，记下了。' }, { text: '', card: writeReminder(text, now()) }]
    return undefined
  }

  /** Adds the user's message at once, and the replies when all of them are written. */
  const answer = (user: Person, talk: Friend | Group, requestId: string, text: string, card?: PhoneMessage['card']) =>
    once(user, requestId, async () => {
      const [, refusal] = /^#拒绝 ?(\d+)?/.exec(text) ?? []
      if (text.startsWith('#拒绝')) throw refuse(Number(refusal) || 400, refusal === '40201' ? '能量不足' : '')
      const speakers =
        'members' in talk ? talk.members.filter((agent) => phone.isAvailable(user.id, agent)) : [talk.agent]
      const heard = { heard: withoutOrder(text), occasion: WORDLESS[card?.type ?? ''] }
      const written = followOrder(text, 'members' in talk) ?? answerInWords(user, talk, speakers, heard)
      // only agents that answer are paid
      const answering = Math.min(written.length, speakers.length)
      const price = 'members' in talk ? PRICING.simGroupReplyCost : PRICING.simSingleTurnCost
      user.purse.pay('energy', answering * messengerPrice(user, now(), price), '微聊')
      const own = phone.say(talk, user.id, text, card)
      requestIds.set(own, requestId)
      if (!('members' in talk)) growCloser(talk, '聊天', 2, now())
      if (text.startsWith('#拉黑')) manners.set(own, { status: 'AGENT_BLOCKED' })
      const { messages } = talk
      await pause(Number(/^#慢 ?(\d+)/.exec(text)?.[1] ?? 0.6) * 1000)
      const { bracketNarrationEnabled, agentVoiceEnabled } = replyStyles.of(user)
      const replies = written.map(({ text: said, from, manner, card: shown }, place) => {
        const reply: PhoneMessage = {
          id: state.nextId(),
          from: (from ?? speakers[place % speakers.length])?.id ?? '',
          text: bracketNarrationEnabled || !said ? said : dropNarration(said),
          card: shown?.type === 'VOICE' && !agentVoiceEnabled ? undefined : shown,
          createdAt: now() + place + 1,
        }
        if (manner) manners.set(reply, manner)
        return reply
      })
      // If the conversation was cleared meanwhile, the replies are dropped.
      if (messages === talk.messages) messages.push(...replies)
      const turn = [own, ...replies]
      turns.set(requestId, turn)
      return { messages: describeMessages(turn, user.id), safety_notice: safetyNotice(user, text) }
    })

  const read = (talk: Friend | Group, user: Person) => {
    talk.unread = 0
    return describeMessages(talk.messages, user.id)
  }

  get('/deziv/chat/messages', { query: { model_id: 'id' } }, ({ user, query }) => ({
    messages: read(phone.friendOf(user.id, query.model_id), user),
  }))
  remove('/deziv/chat/messages', { query: { model_id: 'id' } }, ({ user, query }) => {
    phone.friendOf(user.id, query.model_id).messages = []
  })
  get('/deziv/chat/turn', { query: { modelId: 'id', requestId: 'text' } }, ({ user, query }) => ({
    messages: describeMessages(turns.get(query.requestId) ?? [], user.id),
  }))
  const message = {
    modelId: 'id',
    requestId: 'text',
    messageType: 'text',
    content: 'text?',
    stickerId: 'id?',
    imageUrl: 'text?',
  } as const
  post('/deziv/chat/send', { body: message }, ({ user, body }) => {
    const { modelId, requestId, messageType, content = '', stickerId, imageUrl } = body
    const sticker = stickerId === undefined ? undefined : stickers.use(user, stickerId)
    const card = messageType === 'TEXT' ? undefined : { type: messageType, stickerId, sticker, imageUrl }
    if (!card && !content.trim()) throw refuse(400, '消息为空', { wrong: 'a text without words' })
    return answer(user, phone.friendOf(user.id, modelId), requestId, content, card)
  })

  get('/deziv/group/:id/messages', ({ user, params: { id = '' } }) => ({
    messages: read(phone.groupOf(user.id, id), user).map((message) => {
      // members who have left the group keep their name and picture
      const speaker = 'senderModelId' in message ? state.agents.get(message.senderModelId) : undefined
      const senderName = speaker && phone.nameFor(user.id, speaker)
      return { ...message, requestId: undefined, senderName, senderAvatarUrl: speaker?.avatarUrl }
    }),
  }))
  post(
    '/deziv/group/:id/send',
    { body: { content: 'text', requestId: 'text' } },
    ({ user, body, params: { id = '' } }) => answer(user, phone.groupOf(user.id, id), body.requestId, body.content),
  )

  get('/deziv/chat/romance', { query: { model_id: 'id' } }, ({ user, query }) =>
    describeRomance(phone.friendOf(user.id, query.model_id)),
  )
  get('/deziv/chat/spark', { query: { model_id: 'id' } }, ({ user, query }) =>
    describeSpark(phone.friendOf(user.id, query.model_id), now()),
  )

  get('/phone/getQQDetail', { query: { model_id: 'id' } }, ({ user, query }) => {
    // strangers also have a page
    const agent = state.agents.get(query.model_id) ?? phone.friendOf(user.id, query.model_id).agent
    return {
      model_id: agent.id,
      name: agent.name,
      remark_name: phone.friendsOf(user.id).find((friend) => friend.agent === agent)?.remark,
      avatarUrl: agent.avatarUrl,
      bgUrl: agent.pictureUrl,
      signature: signatureOf(agent),
    }
  })
  get('/deziv/chat/detail', { query: { model_id: 'id' } }, ({ user, query }) => {
    const friend = phone.friendOf(user.id, query.model_id)
    return {
      modelId: friend.agent.id,
      remarkName: friend.remark,
      chatBackgroundUrl: friend.backgroundUrl ?? '',
      userAvatarUrl: friend.userAvatarUrl ?? '',
      romance: describeRomance(friend),
      spark: describeSpark(friend, now()),
    }
  })

  const oneDraft = { query: { draft_type: 'text', target_id: 'id' } } as const
  remove('/deziv/drafts/item', oneDraft, ({ user, query }) =>
    phone.dropDraft(user.id, { draftType: query.draft_type, targetId: query.target_id }),
  )
  get('/deziv/drafts/item', oneDraft, ({ user, query }) =>
    phone
      .draftsOf(user.id)
      .find(({ draftType, targetId }) => draftType === query.draft_type && targetId === query.target_id),
  )
  const draft = {
    draftType: 'text',
    targetId: 'id',
    content: 'text?',
    displayName: 'any?',
    avatarUrl: 'any?',
    clientRevision: 'int',
  } as const
  put('/deziv/drafts', { body: draft }, ({ user, body }) => {
    phone.keepDraft(user.id, { ...body, content: body.content ?? '', updatedAt: now() })
  })
}
