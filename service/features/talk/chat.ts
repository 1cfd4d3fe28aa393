/*
 * Runs one-to-one chats with agents. A request becomes a Reply whose text is planned at once, with
 * its energy reserved; streamReply or writeReply then hands it out at the planned pace. Nothing
 * enters the chat until settle adds the question and the answer together and takes the payment.
 * Replies are kept by request id, which lets a repeated request find the same one and lets the
 * reading routes settle those that are due. Further routes list, edit and rewind messages and
 * offer reworded versions.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { type EnvelopeOptions, envelope, eventStream, pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { bookShare } from '../../shared/creatorShares'
import { describeAffinity } from '../../shared/describeAffinity'
import { canAnswer, MODELS, PRICING } from '../../shared/languageModels'
import { asksForReminder } from '../../shared/reminders'
import { safetyNotice } from '../../shared/safetyNotice'
import { settingOf } from '../../shared/settingOf'
import { forgetWords, linesBetween } from '../../shared/sharedPast'
import { describePieceCosts } from '../../shared/talk/freeTurns'
import { replyPrice } from '../../shared/talk/replyPrice'
import { tellMessage } from '../../shared/talk/tellMessage'
import { fillPanel } from '../../world/agentHtml'
import { chanceOf } from '../../world/chance'
import { fillLongChat, LONG_CHAT_AGENT } from '../../world/longChat'
import type { Agent, Chat, ChatMessage, Person } from '../../world/records'
import { planReply, type ReplyPlan, withoutOrder } from '../../world/replies'

const REPLY_FIELDS = {
  model_id: 'id',
  type: 'int',
  thinking_enabled: 'bool',
  long_reply: 'bool',
  client_request_id: 'text',
  long_memory: 'bool?',
  memory_rounds: 'int?',
} as const

/** Only the messenger can show reminders, so agents send the user there. */
const REMINDS_ELSEWHERE = [
  '记着呢。到 vu 的微聊里再跟我说一遍，我写一张提醒发给你。',
  '好。去微聊里跟我说这句，我把时间写成提醒给你。',
  '放心。这里发不了提醒，微聊里可以：在那边说一声，我马上发给你。',
]

const REASON = '聊天回复'
/**
 * Stands in as the price of replies that were already in the chats at the start; 0 if there are no
 * models.
 */
const USUAL_PRICE = MODELS[0]?.cost_per_msg ?? 0

/**
 * One answer on its way, from the request until it is in the chat. The fields that aren't readonly
 * record how far it has come.
 */
interface Reply {
  readonly chat: Chat
  /**
   * The messages of the archive that was open at the start. The reply belongs there, even if another archive is open at
   * its end.
   */
  readonly messages: ChatMessage[]
  /**
   * Undefined when the user asked the agent to go on without saying anything; empty text would
   * count as a message.
   */
  readonly content?: string
  readonly plan: ReplyPlan
  readonly notice: ReturnType<typeof safetyNotice>
  readonly startedAt: number
  /** Takes the reserved energy. */
  pay(): void
  /** Set when the reply has been added to the chat. */
  replyId?: string
  /** The client has received the whole reply. */
  isHeard?: boolean
}

/** One-to-one chats. A reply is written to its end, even if the client disconnects. */
export default function addChat(service: Service) {
  const { state } = service
  const speech = agentWords(service)

  // Cuts five characters from position 11, which is the "hh:mm" part of a time written as
  // "YYYY-MM-DD hh:mm".
  const panelOf = (agent: Agent) => fillPanel(settingOf(agent), writeChinaTime(service.now()).slice(11, 16))

  let isLongChatFilled = false
  const chatOf = (user: Person, agentId: string): Chat => {
    const agent = state.agentFor(user.id, agentId)
    const chat = state.chatOf(user.id, agentId)
    if (agent.name === LONG_CHAT_AGENT && user.id === '20001' && !isLongChatFilled) {
      // Set for the whole service, so the long chat is filled on the first visit and not again,
      // even after messages have been deleted.
      isLongChatFilled = true
      fillLongChat(chat)
    }
    return chat
  }

  // Gives the purse a history for replies that existed before the service started. The first
  // message is skipped, as no question came before it, and chats marked as gone are left out.
  for (const { userId, messages, gone } of state.chats)
    for (const { from, createdAt } of gone ? [] : messages.slice(1))
      if (from === 'agent') state.people.get(userId)?.purse.remember('energy', -USUAL_PRICE, REASON, createdAt)

  /** By request id. A repeated request gets the same reply and isn't charged again. */
  const replies = new Map<string, Reply>()

  // A piece is due after each pace: 20 pieces at 50 ms are written one second after the start.
  // This depends on the clock alone, not on whether a client is listening.
  const isWritten = ({ startedAt, plan }: Reply) => Date.now() >= startedAt + plan.pieces.length * plan.pace

  /** Adds a finished reply to the chat, together with the message that it answers. */
  function settle(reply: Reply) {
    // The reply id doubles as the mark that this was done. Stream, timer and reading routes may
    // all call settle for one reply, but it is stored and paid once. Replies that fail or are cut
    // never get past this line.
    if (reply.replyId || reply.plan.ending !== 'done') return
    const { messages, content, plan, startedAt } = reply
    const agent = state.agents.get(reply.chat.agentId)
    // Being asked to go on adds neither to the agent's lines nor to its connections.
    if (agent && content !== undefined) {
      agent.lines += 1
      // Must run before the user's message is pushed below. It then finds no user message only for
      // the first one in this conversation, so a connection is counted once.
      if (!messages.some(({ from }) => from === 'user')) agent.connections += 1
    }
    // The question is dated to the start of the reply, and the answer at least 1 ms later, which
    // keeps their times in order.
    if (content !== undefined) messages.push({ id: state.nextId(), from: 'user', text: content, createdAt: startedAt })
    reply.replyId = state.nextId()
    messages.push({
      id: reply.replyId,
      from: 'agent',
      text: plan.pieces.join(''),
      reasoning: plan.reasoning,
      createdAt: Math.max(service.now(), startedAt + 1),
    })
    reply.pay()
  }

  /** Finishes the reply if the client has disconnected, and notifies the user. */
  function finishUnheard(reply: Reply) {
    const { chat, messages, plan, startedAt } = reply
    const agent = state.agents.get(chat.agentId)
    if (!agent || plan.ending !== 'done') return
    const end = () => {
      settle(reply)
      // Checked when the timer fires, since the client may have repeated the request and heard the
      // reply by then. There is no notification either if the user has opened another archive in
      // the meantime.
      if (!reply.isHeard && messages === chat.messages) tellMessage(service.push, chat, agent, plan.pieces.join(''))
    }
    // If the reply is already due, the delay is negative and the timer fires right away. Unref
    // keeps a waiting reply from holding the process open.
    setTimeout(end, startedAt + plan.pieces.length * plan.pace - Date.now()).unref()
  }

  const settleAll = () => {
    // Stores replies that are due before a route reads the messages, so the answer doesn't depend
    // on a stream or timer having got there first.
    for (const reply of replies.values()) if (isWritten(reply)) settle(reply)
  }

  service.post(
    '/message/getMessageList',
    { query: { model_id: 'id', limit: 'int', before_order: 'int?', before_id: 'id?' } },
    ({ user, query }) => {
      settleAll()
      const { messages } = chatOf(user, query.model_id)
      // Orders count from 1. With before_order 31 and limit 10, end is 30 and start is 20, which
      // gives the orders 21 to 30, returned newest first. Near the beginning, start stops at 0 and
      // the page is shorter.
      const end = query.before_order === undefined ? messages.length : query.before_order - 1
      const start = Math.max(end - query.limit, 0)
      return messages
        .slice(start, end)
        .map((message, index) => ({
          id: message.id,
          role: message.from === 'user' ? 'user' : 'assistant',
          content: message.text,
          reasoning_content: message.reasoning ?? '',
          created_at: writeChinaTime(message.createdAt),
          order: start + index + 1,
          has_voice: message.from === 'agent',
          voice_url: message.voiceUrl,
          has_reset: message.isReset ?? false,
          type: 0,
        }))
        .reverse()
    },
  )

  const affinityOf = ({ userId, agentId }: Chat) =>
    describeAffinity(linesBetween(state, userId, agentId), service.now())
  service.get('/ai/affinity', { query: { model_id: 'id' } }, ({ user, query }) =>
    affinityOf(chatOf(user, query.model_id)),
  )

  service.get('/model/getAiList', () => MODELS)
  service.get('/ai/pricing', ({ user }) => ({ ...PRICING, ...describePieceCosts(user) }))

  service.get('/ai/Chat/pending', { query: { model_id: 'id' } }, ({ user, query }) => {
    settleAll()
    const chat = chatOf(user, query.model_id)
    // Compares the message array, so a reply that is being written in another archive isn't
    // reported for the one that is open.
    const open = [...replies.values()].findLast((reply) => reply.messages === chat.messages && !isWritten(reply))
    return open ? { pending: true, content: open.content ?? '' } : { pending: false }
  })

  const visits = new Map<string, string[]>()
  service.post('/model/insertHistory', { body: { model_id: 'id', type: 'int' } }, ({ user, body }) => {
    // Removing the id first moves a repeated visit to the front instead of listing it twice.
    const rest = (visits.get(user.id) ?? []).filter((id) => id !== body.model_id)
    visits.set(user.id, [body.model_id, ...rest])
  })

  interface Asked {
    model_id: string
    client_request_id: string
    content?: string
    type: number
    thinking_enabled: boolean
    long_reply: boolean
    long_memory?: boolean
    memory_rounds?: number
  }

  // Plans the whole reply before anything is sent. The checks that can refuse come before the
  // reservation, and the reply is recorded last, so a refused request leaves no trace under its id
  // and can be sent again.
  function startReply(user: Person, asked: Asked): Reply {
    const { model_id, client_request_id, content, type } = asked
    const known = replies.get(client_request_id)
    // A failed reply is written again, a finished one is only sent again.
    if (known && known.plan.ending === 'done') return known
    const agent = state.agentFor(user.id, model_id)
    if (!canAnswer(agent.name, type)) throw refuse(400, '当前模型没有 token 单价，请选择其他模型')
    const chat = chatOf(user, model_id)
    // A request for a reminder gets one of the fixed sentences. The choice is made from the
    // request id instead of the agent's usual speech.
    const text =
      content !== undefined && asksForReminder(content)
        ? chanceOf(client_request_id).pick(REMINDS_ELSEWHERE)
        : speech.say(user, agent, chat.messages, {
            heard: content === undefined ? undefined : withoutOrder(content),
            form: asked.long_reply ? 'long' : 'scene',
            scope: 'ORDINARY',
          })
    // The panel is put in front of the text before planning, so it is cut into pieces, streamed
    // and stored as part of the message.
    const plan = planReply(content, panelOf(agent) + text)
    if (plan.refusal) throw refuse(plan.refusal.code, plan.refusal.message)
    const cost = replyPrice(state, user, asked, service.now())
    const release = user.purse.reserve('energy', cost)
    // the reply won't be finished, so it costs nothing
    if (plan.ending !== 'done') release()
    const pay = () => {
      // The reservation is lifted before the real charge is booked; otherwise the same energy
      // would be held and spent at once.
      release()
      user.purse.book('energy', -cost, REASON)
      bookShare(state, agent, user, cost, service.now())
    }
    const notice = safetyNotice(user, content)
    // Holds on to the array that is open now. Switching archives later changes the chat's array,
    // not this one.
    const reply: Reply = { chat, messages: chat.messages, content, plan, notice, startedAt: Date.now(), pay }
    replies.set(client_request_id, reply)
    return reply
  }

  // Call it after settle: before that there is no reply id, and the affinity would not yet include
  // the new messages.
  const describeReply = (reply: Reply) => ({
    replyId: reply.replyId,
    reasoningContent: reply.plan.reasoning ?? '',
    hasVoice: true,
    affinity: affinityOf(reply.chat),
  })

  const streamReply = (reply: Reply) =>
    eventStream(async function* () {
      const { pieces, pace, ending } = reply.plan
      if (reply.notice) yield { event: 'safety_notice', data: reply.notice }
      try {
        for (const [index, content] of pieces.entries()) {
          // Times are counted from the start of the reply, not from the previous piece, so delays
          // don't add up. A repeated request gets the pieces already due at once and then follows
          // the normal pace.
          const wait = reply.startedAt + (index + 1) * pace - Date.now()
          if (wait > 0) await pause(wait)
          yield { event: 'delta', data: { type: 'delta', content } }
        }
        // Reached only when the loop has handed out the last piece. If the client leaves earlier,
        // the generator is closed, the mark stays unset and the finally block arranges the rest.
        reply.isHeard = true
      } finally {
        if (!reply.isHeard) finishUnheard(reply)
      }
      // A cut reply just stops, with neither an error nor a done event, as if the connection had
      // been lost.
      if (ending === 'cut') return
      if (ending !== 'done') {
        yield { event: 'error', data: { type: 'error', ...ending } }
        return
      }
      // Comes before the done event, which carries the id that settle assigns.
      settle(reply)
      yield { event: 'done', data: { type: 'done', ...describeReply(reply) } }
      yield { data: '[DONE]' }
    })

  const writeReply = async (reply: Reply): Promise<unknown> => {
    const { pieces, pace, ending } = reply.plan
    // Waits until the last piece would have been streamed, so both ways of asking take equally
    // long. For a repeated request that is already due, the wait is 0.
    await pause(Math.max(reply.startedAt + pieces.length * pace - Date.now(), 0))
    if (ending === 'cut') throw refuse(500, '服务器内部错误', { status: 500 })
    if (ending !== 'done')
      return envelope(null, { code: Number(ending.code) || 500, message: ending.message } satisfies EnvelopeOptions)
    settle(reply)
    return { content: pieces.join(''), safety_notice: reply.notice, ...describeReply(reply) }
  }

  /** Other versions of a reply. A repeated request gets the same ones and isn't charged again. */
  const retellOnce = answerOnce()
  service.get(
    '/ai/getResetSay',
    { query: { model_id: 'id', long_reply: 'bool', request_id: 'text' } },
    ({ user, query }) =>
      retellOnce(user, query.request_id, async () => {
        const agent = state.agentFor(user.id, query.model_id)
        const { messages } = state.chatOf(user.id, agent.id)
        // Checks the energy before the wait, while the payment is made after it.
        user.purse.mustHold('energy', PRICING.generationCost)
        await pause(600)
        user.purse.pay('energy', PRICING.generationCost, '重说')
        const heard = messages.findLast(({ from }) => from === 'user')?.text
        // These fixed sentences are returned as they are, without the agent's panel.
        if (heard && asksForReminder(heard)) return REMINDS_ELSEWHERE
        const form = query.long_reply ? 'long' : 'scene'
        const others: ChatMessage[] = []
        for (const id of ['1', '2', '3']) {
          // Each version is told with the earlier ones added to the chat, and with its own seed:
          // request "abc" uses "abc1", "abc2" and "abc3". The added messages exist only for this
          // call and are not stored.
          const text = speech.say(user, agent, [...messages, ...others], {
            heard,
            form,
            scope: 'ORDINARY',
            seed: query.request_id + id,
            isReworded: true,
          })
          others.push({ id, from: 'agent', text, createdAt: 0 })
        }
        return others.map(({ text }) => panelOf(agent) + text)
      }),
  )

  service.post('/message/editMessage', { body: { id: 'id', content: 'text' } }, ({ user, body }) => {
    const message = state.chats
      .filter(({ userId }) => userId === user.id)
      .flatMap(({ messages }) => messages)
      .find(({ id }) => id === body.id)
    if (!message) throw refuse(404, '消息不存在')
    message.text = body.content
    // the voice has spoken the old text
    message.voiceUrl = undefined
    return true
  })

  service.post('/newChat/HuiSu', { body: { model_id: 'id', message_id: 'id' } }, ({ user, body }) => {
    const chat = chatOf(user, body.model_id)
    const place = chat.messages.findIndex(({ id }) => id === body.message_id)
    if (place < 0) throw refuse(404, '消息不存在')
    // Keeps the chosen message and removes what follows: at place 4 of 10 messages, five stay and
    // five are forgotten. Splice edits the array in place, so the open archive loses the same
    // messages.
    forgetWords(state, chat, chat.messages.splice(place + 1))
  })

  const SEND = { body: { ...REPLY_FIELDS, content: 'text' } } as const
  // Without the content field, startReply sees undefined and lets the agent go on by itself.
  const CONTINUE = { body: REPLY_FIELDS } as const
  // The four routes share startReply and its record of request ids, so they differ only in whether
  // content is sent and whether the reply arrives in pieces or whole.
  service.post('/ai/Chat/stream', SEND, ({ user, body }) => streamReply(startReply(user, body)))
  service.post('/ai/Chat', SEND, ({ user, body }) => writeReply(startReply(user, body)))
  service.post('/ai/Go/stream', CONTINUE, ({ user, body }) => streamReply(startReply(user, body)))
  service.post('/ai/Go', CONTINUE, ({ user, body }) => writeReply(startReply(user, body)))
}
