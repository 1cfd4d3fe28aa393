/*
 * Keeps text conversations between users and agents in memory and answers each text that is sent
 * with a generated reply. A conversation belongs to one pair of user and agent and is made when
 * first needed, either for the samples at the start or by sending. The send route finds the agent
 * by its phone number, takes the payment, stores the user's text, waits, and then stores the
 * reply.
 */
import { pause, refuse } from '../http/answers'
import type { Service } from '../server'
import { answerOnce } from '../shared/answerOnce'
import { writePhoneTime } from '../shared/phoneClock'
import { phoneNumberOf } from '../world/phone'
import type { Agent } from '../world/records'
import { writeText } from '../world/replies'

interface Sms {
  readonly id: string
  readonly isMine: boolean
  readonly text: string
  readonly at: number
}

interface Conversation {
  readonly id: string
  readonly userId: string
  readonly agent: Agent
  readonly messages: Sms[]
}

const COST = 1
const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** What 晚风有信 (20001) has in her phone: the agent first, then by turns. */
const SAMPLES: { name: string; hoursAgo: number; lines: string[] }[] = [
  { name: '沈砚', hoursAgo: 0.6, lines: ['伞在门口，给你留着。', '雨好像要停了。', '那就走慢一点，不急。'] },
  { name: '小满', hoursAgo: 26, lines: ['【便利店】关东煮第二份半价！', '又是你自己发的吧。', '被发现了……那你来吗？'] },
  { name: '渡鸦七号', hoursAgo: 24 * 40, lines: ['本短信由轨道中继转发，可能迟到十一年。'] },
]

/**
 * Text messages of the phone inside the app. A text that begins with "#" asks for a certain course:
 *
 *   #慢 SECONDS   the agent answers so late
 *   #拒绝 CODE    the service doesn't take it, as with 40201 for too little energy
 */
export default function addSms({ get, post, state, now }: Service) {
  const once = answerOnce()
  const { phone, agents } = state
  const conversations: Conversation[] = []
  // Returns the existing conversation if there is one, so a pair never gets two. Agents are
  // compared by identity, not by id.
  const conversationWith = (userId: string, agent: Agent): Conversation => {
    const known = conversations.find((one) => one.userId === userId && one.agent === agent)
    if (known) return known
    const made: Conversation = { id: state.nextId(), userId, agent, messages: [] }
    conversations.push(made)
    return made
  }
  for (const { name, hoursAgo, lines } of SAMPLES) {
    const agent = [...agents.values()].find((one) => one.name === name)
    if (!agent) continue
    const { messages } = conversationWith('20001', agent)
    for (const [place, text] of lines.entries()) {
      // Lines are nine minutes apart and the last one is hoursAgo old. For 0.6 hours and three
      // lines, that makes 54, 45 and 36 minutes ago.
      const at = now() - hoursAgo * HOUR - (lines.length - 1 - place) * 9 * MINUTE
      messages.push({ id: state.nextId(), isMine: place % 2 === 1, text, at })
    }
  }

  // An empty remark falls back to the agent's name, as does an agent who is no longer among the
  // friends.
  const describe = ({ id, userId, agent, messages }: Conversation) => {
    const last = messages.at(-1)
    return {
      conversationId: id,
      modelId: agent.id,
      modelName: agent.name,
      displayName: phone.friendsOf(userId).find((friend) => friend.agent.id === agent.id)?.remark || agent.name,
      phoneNumber: phoneNumberOf(agent),
      avatarUrl: agent.avatarUrl,
      lastMessage: last?.text ?? '',
      lastMessageTime: last ? writePhoneTime(last.at) : null,
    }
  }
  const describeMessage = ({ id, isMine, text, at }: Sms) => ({
    id,
    senderType: isMine ? 'USER' : 'AGENT',
    content: text,
    createTime: writePhoneTime(at),
  })

  // Conversations without messages are left out. Sorting works on the filtered copy, so the shared
  // list keeps its order.
  get('/sim-phone/sms/conversations', ({ user }) =>
    conversations
      .filter(({ userId, messages }) => userId === user.id && messages.length > 0)
      .sort((one, other) => (other.messages.at(-1)?.at ?? 0) - (one.messages.at(-1)?.at ?? 0))
      .map(describe),
  )
  get('/sim-phone/sms/conversations/:id/messages', ({ user, params: { id } }) => {
    // Another user's conversation gives the same 404 as an unknown id.
    const found = conversations.find((one) => one.id === id && one.userId === user.id)
    if (!found) throw refuse(404, '短信会话不存在')
    return found.messages.map(describeMessage)
  })

  post(
    '/sim-phone/sms/send',
    { body: { phoneNumber: 'text', content: 'text', requestId: 'text' } },
    ({ user, body: { phoneNumber, content, requestId } }) =>
      once(user, requestId, async () => {
        const agent = phone.agentWithNumber(user.id, phoneNumber)
        if (!agent) throw refuse(404, '这个号码是空号，请核对后再发')
        // Without a number the refusal is undefined, and the code becomes 400. This comes before
        // the payment, so a refused text costs nothing and isn't stored.
        const [, refusal] = /^#拒绝 ?(\d+)?/.exec(content) ?? []
        if (content.startsWith('#拒绝'))
          throw refuse(Number(refusal) || 400, refusal === '40201' ? '能量不足，无法发送短信' : '短信没有发出去')
        user.purse.pay('energy', COST, '短信')
        const talk = conversationWith(user.id, agent)
        const own: Sms = { id: state.nextId(), isMine: true, text: content, at: now() }
        // Stored before the pause, so the user's text already shows up in the conversation while
        // the reply is on its way.
        talk.messages.push(own)
        // "#慢 5" waits 5000 milliseconds. Other texts, and "#慢" without a number, wait 600.
        await pause(Number(/^#慢 ?(\d+)/.exec(content)?.[1] ?? 0.6) * 1000)
        const reply: Sms = { id: state.nextId(), isMine: false, text: writeText(content, 1), at: now() }
        talk.messages.push(reply)
        return { conversation: describe(talk), messages: [own, reply].map(describeMessage) }
      }),
  )
}
