import { writeChinaTime } from '@/core/chinaTime'
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberCoins } from '../../shared/deeds'
import { describeMessages, requestIds } from '../../shared/microMessages'
import { readTransferCard, type TransferCard, transferCard } from '../../world/coinTransfers'
import type { Friend, PhoneMessage } from '../../world/phone'
import type { Person } from '../../world/records'

const DAY = 86_400_000
const STATES = { WAITING: '等待领取', ACCEPTED: '已收款', RETURNED: '已退还', EXPIRED: '已过期' }

/**
 * Virtual coins that friends send each other in the phone's messenger. They are taken from the purse at once and return
 * if the agent refuses them. The remark can request what happens:
 *
 *   #退回   the agent sends them back
 *   #等待   the agent doesn't react, and the coins return after a day
 *   #回礼   the agent accepts them and sends some in return
 */
export default function addCoinTransfers({ get, post, state, now }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const { phone } = state

  const end = (card: TransferCard, status: TransferCard['transferStatus']) =>
    Object.assign(card, { transferStatus: status, endedAt: now() })
  const giveBack = (user: Person, { agent }: Friend, { amount }: TransferCard) =>
    user.purse.book('virtual', amount, `${phone.nameFor(user.id, agent)}退回的转账`)

  function findTransfer(user: Person, id = '') {
    for (const friend of phone.friendsOf(user.id))
      for (const message of friend.messages) {
        const card = readTransferCard(message)
        if (card?.transferId !== id) continue
        if (card.transferStatus === 'WAITING' && now() - message.createdAt > DAY) {
          end(card, 'EXPIRED')
          if (card.transferFromType === 'USER') giveBack(user, friend, card)
        }
        return { friend, message, card }
      }
    throw refuse(404, '转账不存在')
  }

  const transfer = {
    modelId: 'id',
    requestId: 'text',
    amount: 'number',
    remark: 'text?',
    microCurrencyVersion: 'int',
  } as const
  post('/deziv/chat/transfer', { body: transfer }, ({ user, body }) =>
    once(user, body.requestId, async () => {
      const { modelId, requestId, amount, remark = '' } = body
      const friend = phone.friendOf(user.id, modelId)
      if (!Number.isInteger(amount) || amount < 1 || amount > 1_000_000) throw refuse(400, '转账金额不正确')
      user.purse.pay('virtual', amount, `转账给${phone.nameFor(user.id, friend.agent)}`)
      const card = transferCard(state.nextId(), 'USER', amount, remark)
      const turn: PhoneMessage[] = [phone.say(friend, user.id, remark, card)]
      for (const own of turn) requestIds.set(own, requestId)
      const say = (text: string, said?: PhoneMessage['card']) => turn.push(phone.answer(friend, text, said))
      await pause(900)
      const { transferId } = card
      if (remark.startsWith('#退回')) {
        end(card, 'RETURNED')
        giveBack(user, friend, card)
        say('', { type: 'TRANSFER_RETURNED', transferId, amount })
        say('心意收到了，钱你自己留着。')
      } else if (!remark.startsWith('#等待')) {
        end(card, 'ACCEPTED')
        rememberCoins(state, friend, amount, now(), 'gift')
        say('', { type: 'TRANSFER_ACCEPTED', transferId, amount })
        say(speech.say(user, friend.agent, friend.messages, { occasion: 'coins' }))
        if (remark.startsWith('#回礼')) {
          say('礼尚往来。', transferCard(state.nextId(), 'AGENT', 6, '礼尚往来。'))
          rememberCoins(state, friend, 6, now())
        }
      }
      return { messages: describeMessages(turn, user.id) }
    }),
  )

  get('/deziv/chat/transfer/:id', ({ user, params }) => {
    const { friend, message, card } = findTransfer(user, params.id)
    const { transferId, transferFromType, transferToType, transferStatus, amount, remark, endedAt } = card
    const write = (time = 0) => writeChinaTime(time).slice(0, 16).replace('T', ' ')
    return {
      id: transferId,
      modelId: friend.agent.id,
      fromType: transferFromType,
      toType: transferToType,
      amount,
      remark,
      status: transferStatus,
      canReceive: transferStatus === 'WAITING' && transferToType === 'USER',
      statusText: STATES[transferStatus],
      createTime: write(message.createdAt),
      acceptTime: transferStatus === 'ACCEPTED' ? write(endedAt) : null,
      returnTime: transferStatus === 'RETURNED' ? write(endedAt) : null,
      expireTime: write(message.createdAt + DAY),
    }
  })

  post('/deziv/chat/transfer/:id/receive', ({ user, params }) => {
    const { friend, card } = findTransfer(user, params.id)
    const { amount, transferId, transferStatus, transferToType } = card
    if (transferStatus !== 'WAITING' || transferToType !== 'USER')
      throw refuse(409, `这笔转账${STATES[transferStatus]}`)
    end(card, 'ACCEPTED')
    user.purse.book('virtual', amount, `收到${phone.nameFor(user.id, friend.agent)}的转账`)
    const receipt = phone.say(friend, user.id, '', { type: 'TRANSFER_ACCEPTED', transferId, amount })
    return describeMessages([receipt], user.id)[0]
  })
}
