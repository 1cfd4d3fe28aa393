import { chinaDate, writeChinaTime } from '@/core/chinaTime'
import { readMicroChatMessage } from '@/shared/microChat/records/message'
import { isSpokenMessage } from '@/shared/microChat/records/messageKinds'
import { microChatMessageText } from '@/shared/microChat/records/messageWords'
import type { Service } from '../../server'
import { describeMessages } from '../../shared/microMessages'
import { ANSWERS } from '../../words/answers'
import { takeTurn } from '../../world/chance'
import type { Chat, ChatMessage } from '../../world/records'

const MINUTE = 60_000
const DAY = 86_400_000

/** Chats with agents that were taken down. Only the first sample account has some. */
const GONE = [
  {
    id: '10990',
    name: '雾港电台',
    reason: 'OFFLINE',
    daysAgo: 20,
    messages: 130,
    last: '节目到这里就结束了。晚安，听众朋友。',
    life: [
      '港口今晚没有风，汽笛声传得特别远。',
      '有位听众寄来一罐海盐，说是让我润润嗓子。',
      '这台发射机比我年纪大，下雨天会自己咳嗽。',
      '雾最浓的时候，船都停着，整个港口像在听同一首歌。',
    ],
  },
  {
    id: '10991',
    name: '无名旅人',
    reason: 'RELEASED',
    daysAgo: 64,
    messages: 6,
    last: '路还长，先走了。',
    life: ['鞋底又磨薄了一层，路倒是一点没短。'],
  },
  {
    id: '10995',
    name: '阿白',
    reason: 'REMOVED',
    daysAgo: 31,
    messages: 60,
    last: '记得吃早饭。',
    life: ['楼下的早餐店换了新蒸笼，包子更白了。', '我学会了煎溏心蛋，十个里能成六个。'],
    isMicroChat: true,
  },
]

type OldMessage = Pick<ChatMessage, 'id' | 'text' | 'createdAt'> & { from: ChatMessage['from'] | 'system' }

export default function addDelistedChats({ get, state, now }: Service) {
  for (const gone of GONE) {
    const { id, name, reason, isMicroChat } = gone
    state.chats.push({
      userId: '20001',
      agentId: id,
      unread: 0,
      gone: { name, reason, isMicroChat, avatarUrl: `/media/avatars/${id}.jpg` },
      messages: writeMessages(gone, now()),
    })
  }

  /**
   * The chat with a friend in the messenger can also be read while the agent exists. Gifts and other cards become
   * texts.
   */
  const talkWith = (userId: string, agentId: string): OldMessage[] => {
    const { messages = [] } = state.phone.friendsOf(userId).find(({ agent }) => agent.id === agentId) ?? {}
    return messages.map((message) => {
      const [card = {}] = describeMessages([message], userId)
      const shown = readMicroChatMessage(card)
      const speaker = message.from === userId ? 'user' : 'agent'
      return {
        id: message.id,
        from: isSpokenMessage(shown) ? speaker : 'system',
        text: microChatMessageText(shown),
        createdAt: message.createdAt,
      }
    })
  }

  const chatsOf = (userId: string, isMicroChat: boolean) =>
    state.chats
      .filter(({ userId: owner, gone }) => owner === userId && gone && Boolean(gone.isMicroChat) === isMicroChat)
      .toSorted((a, b) => (b.messages.at(-1)?.createdAt ?? 0) - (a.messages.at(-1)?.createdAt ?? 0))

  for (const [path, isMicroChat] of [
    ['/message/hidden-conversations', false],
    ['/deziv/chat/hidden-conversations', true],
  ] as const) {
    const list = { query: { page: 'int', limit: 'int?', page_size: 'int?', brief: 'int?' } } as const
    get(path, list, ({ user, query: { page, limit = 20, page_size = limit } }) => {
      const all = chatsOf(user.id, isMicroChat)
      const end = (page + 1) * page_size
      return { items: all.slice(end - page_size, end).map(describeChat), hasMore: end < all.length }
    })

    const place = isMicroChat ? 'time' : 'order'
    const messages = {
      query: {
        model_id: 'id',
        limit: 'int',
        latest: 'int?',
        [`before_${place}`]: 'text?',
        before_id: 'id?',
        [`after_${place}`]: 'text?',
        after_id: 'id?',
      },
    } as const
    get(`${path}/messages`, messages, ({ user, query }) => {
      const { before_id, after_id, latest, limit } = query
      const all =
        state.chats.find(({ userId, agentId, gone }) => {
          const isHere = isMicroChat ? gone?.isMicroChat : !gone?.isMicroChat
          return userId === user.id && agentId === query.model_id && isHere
        })?.messages ?? (isMicroChat ? talkWith(user.id, query.model_id) : [])
      const placeOf = (id: unknown) => all.findIndex((message) => message.id === id)
      const isBackwards = latest !== undefined || before_id !== undefined
      const end = isBackwards ? (before_id ? placeOf(before_id) : all.length) : placeOf(after_id) + 1 + Number(limit)
      const start = Math.max(0, isBackwards ? end - Number(limit) : placeOf(after_id) + 1)
      const items = all.slice(start, end).map((message, index) => describeMessage(message, start + index, isMicroChat))
      const [first, last] = [items[0], items.at(-1)]
      return {
        items,
        has_more: isBackwards ? start > 0 : end < all.length,
        [`next_before_${place}`]: first?.[isMicroChat ? 'create_time' : 'order'],
        next_before_id: first?.id,
        [`next_after_${place}`]: last?.[isMicroChat ? 'create_time' : 'order'],
        next_after_id: last?.id,
      }
    })
  }
}

const describeChat = ({ agentId, gone, messages }: Chat) => ({
  model_id: agentId,
  kind: gone?.isMicroChat ? 'DEZIV' : 'ORDINARY',
  model_name: gone?.name,
  model_avatar_url: gone?.avatarUrl,
  reason: gone?.reason,
  first_message: messages[0]?.text,
  last_message: messages.at(-1)?.text,
  started_at: messages[0]?.createdAt,
  last_active: messages.at(-1)?.createdAt,
  can_chat: false,
})

function describeMessage({ id, from, text, createdAt }: OldMessage, place: number, isMicroChat: boolean) {
  const create_time = writeChinaTime(createdAt)
  return isMicroChat
    ? { id, sender: from.toUpperCase(), text, create_time, order: undefined }
    : { id, role: from === 'user' ? 'user' : 'assistant', content: text, created_at: create_time, order: place + 1 }
}

/** The user's messages, in turn, and the possible answers. If there are none, the agent tells about its life. */
const SAID: readonly (readonly [words: string, answers?: readonly string[]])[] = [
  ['我来了。', ANSWERS.hello],
  ['今天有点累。', ANSWERS.tired],
  ['外面在下雨。', ANSWERS.weather],
  ['你在干嘛？', ANSWERS.doing],
  ['嗯。', ANSWERS.asks],
  ['讲点什么吧。'],
  ['今天没什么事。', ANSWERS.statement],
  ['晚安。', ANSWERS.night],
]

/** The number of messages in an evening, in which each line is said once. It begins at 21:00 in China. */
const EVENING = 2 * SAID.length

const writeMessages = ({ id, messages: count, last, life, daysAgo }: (typeof GONE)[number], now: number) => {
  const evenings = Math.ceil(count / EVENING)
  return Array.from({ length: count }, (_, place): ChatMessage => {
    const isUser = place % 2 === 0
    const evening = Math.floor(place / EVENING)
    const day = chinaDate(now - (daysAgo + evenings - 1 - evening) * DAY)
    const [words, answers = life] = takeTurn(SAID, place >> 1)
    const answer = place === count - 1 ? last : takeTurn(answers, Math.floor(place / 2 / SAID.length))
    return {
      id: `${id}${String(place).padStart(3, '0')}`,
      from: isUser ? 'user' : 'agent',
      text: isUser ? words : answer,
      createdAt: Date.parse(`${day}T21:00:00+08:00`) + (place % EVENING) * 4 * MINUTE,
    }
  })
}
