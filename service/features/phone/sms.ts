/*
 * Lists the text message conversations of a user and lets the user write to an agent by phone
 * number. Sending finds the agent, handles a requested refusal, takes the energy, and only then
 * opens the conversation and adds the user's text. After a pause the agent's reply follows, and
 * both messages are returned together. The request id goes to `once`, which wraps the whole
 * exchange.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { PRICING } from '../../shared/languageModels'
import { dropNarration } from '../../shared/replyStyles'
import { safetyNotice } from '../../shared/safetyNotice'
import { type PhoneMessage, phoneNumberOf, type SmsTalk } from '../../world/phone'
import { withoutOrder } from '../../world/replies'

/**
 * Text messages of the simulated phone. Texts with "#" request a certain kind of reply:
 *
 *   #慢 SECONDS   the agent answers after this time
 *   #拒绝 CODE    the service refuses the text, for example with 40201 for too little energy
 */
export default function addSms({ get, post, state, now }: Service) {
  const once = answerOnce()
  const { phone } = state
  const speech = agentWords({ state, now })

  const describe = ({ id, userId, agent, messages }: SmsTalk) => {
    const last = messages.at(-1)
    return {
      conversationId: id,
      modelId: agent.id,
      modelName: agent.name,
      displayName: phone.nameFor(userId, agent),
      phoneNumber: phoneNumberOf(agent),
      avatarUrl: agent.avatarUrl,
      lastMessage: last?.text ?? '',
      lastMessageTime: last ? writeChinaTime(last.createdAt) : null,
    }
  }
  const describeMessage = ({ id, from, text, createdAt }: PhoneMessage, userId: string) => ({
    id,
    senderType: from === userId ? 'USER' : 'AGENT',
    content: text,
    createTime: writeChinaTime(createdAt),
  })
  // The time of the last message, by which conversations are sorted. An empty one counts as 0, the
  // oldest.
  const timeOf = ({ messages }: SmsTalk) => messages.at(-1)?.createdAt ?? 0

  // Conversations without messages are left out. The newest comes first.
  get('/sim-phone/sms/conversations', ({ user }) =>
    phone
      .smsOf(user.id)
      .filter(({ messages }) => messages.length > 0)
      .sort((one, other) => timeOf(other) - timeOf(one))
      .map(describe),
  )
  get('/sim-phone/sms/conversations/:id/messages', ({ user, params: { id } }) => {
    const talk = phone.smsOf(user.id).find((one) => one.id === id)
    if (!talk) throw refuse(404, '短信会话不存在')
    return talk.messages.map((message) => describeMessage(message, user.id))
  })

  post(
    '/sim-phone/sms/send',
    { body: { phoneNumber: 'text', content: 'text', requestId: 'text' } },
    ({ user, body: { phoneNumber, content, requestId } }) =>
      once(user, requestId, async () => {
        const agent = phone.agentWithNumber(user.id, phoneNumber)
        if (!agent) throw refuse(404, '这个号码是空号，请核对后再发')
        // The code is optional: `#拒绝 40201` gives "40201", `#拒绝` alone gives undefined and ends up
        // as 400. Other texts don't match, hence the empty array. This comes before the payment,
        // so a refused text costs nothing and isn't kept.
        const [, refusal] = /^#拒绝 ?(\d+)?/.exec(content) ?? []
        if (content.startsWith('#拒绝'))
          throw refuse(Number(refusal) || 400, refusal === '40201' ? '能量不足，无法发送短信' : '短信没有发出去')
        // Paid before the conversation is opened, so nothing is added to it if the payment throws.
        user.purse.pay('energy', PRICING.simSingleTurnCost, '短信')
        const talk = phone.smsWith(user.id, agent)
        const say = (from: string, text: string) => {
          const message: PhoneMessage = { id: state.nextId(), from, text, createdAt: now() }
          talk.messages.push(message)
          return describeMessage(message, user.id)
        }
        // Called before the new text is added to the conversation; the agent gets that text
        // separately as `heard`, without the order in it.
        const answer = speech.say(user, agent, talk.messages, { heard: withoutOrder(content) })
        const own = say(user.id, content)
        // `#慢 5` waits 5 seconds, other texts 0.6 seconds.
        await pause(Number(/^#慢 ?(\d+)/.exec(content)?.[1] ?? 0.6) * 1000)
        // Added after the pause, so the reply has a later time than the user's text and becomes
        // the conversation's last message.
        const reply = say(agent.id, dropNarration(answer))
        return { conversation: describe(talk), messages: [own, reply], safety_notice: safetyNotice(user, content) }
      }),
  )
}
