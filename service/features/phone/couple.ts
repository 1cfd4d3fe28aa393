import { chinaDay } from '@/core/chinaTime'
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { PRICING } from '../../shared/languageModels'
import { describeMessages } from '../../shared/microMessages'
import { describeRomance } from '../../shared/phone/describeRomance'
import type { Occasion } from '../../words/answers'
import { growCloser } from '../../world/intimacy'
import type { Couple, Friend } from '../../world/phone'
import type { Person } from '../../world/records'

/** From this intimacy on, the agent doesn't let the user end the relationship. */
const INSEPARABLE = 1000

const ACTIONS: Record<string, { own: string; felt: Occasion }> = {
  HUG: { own: '抱了抱你', felt: 'hugged' },
  KISS: { own: '亲了亲你', felt: 'kissed' },
  PAT: { own: '摸了摸你的头', felt: 'patted' },
  HOLD_HANDS: { own: '牵起了你的手', felt: 'led' },
  CUDDLE: { own: '贴了贴你', felt: 'cuddled' },
}

/** One question for each day, so that none is repeated within two weeks. */
const QUESTIONS = [
  '第一次觉得“就是 ta 了”，是哪个瞬间？',
  '如果明天一起休息，你最想和 ta 做什么？',
  '有没有一句话，一直想说却没说出口？',
  'ta 的哪个小习惯，你其实很喜欢？',
  '心情不好的时候，你希望 ta 怎么陪你？',
  '有什么事，你只愿意和 ta 一起做？',
  '如果给 ta 起一个只有你能叫的名字，会是什么？',
  '最近一次因为 ta 笑出来，是因为什么？',
  '你想带 ta 去看哪一个地方？',
  '吵架以后，谁先开口比较好？',
  '你觉得 ta 还不知道你的哪一面？',
  '哪首歌会让你想起 ta？',
  '一年以后的今天，你希望你们在做什么？',
  '今天有哪件小事，你第一个想告诉 ta？',
]

/** What couples can do in the messenger: gestures, the question of the day, and breaking up. */
export default function addCouple({ get, post, state, now }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const { phone } = state
  const today = () => chinaDay(now())

  const coupleOf = (user: Person, agentId: string): Friend & { couple: Couple } => {
    const friend = phone.friendOf(user.id, agentId)
    if (!friend.couple) throw refuse(409, '你们还不是恋人')
    return friend as Friend & { couple: Couple }
  }
  /** Adds a turn to the chat. It costs as much as any other. */
  async function talk(user: Person, friend: Friend & { couple: Couple }, own: string, occasion: Occasion) {
    const reply = speech.say(user, friend.agent, friend.messages, { occasion })
    user.purse.pay('energy', PRICING.simSingleTurnCost, '情侣互动')
    const said = phone.say(friend, user.id, own)
    await pause(700)
    return describeMessages([said, phone.answer(friend, reply)], user.id)
  }

  get('/deziv/chat/romance/question', { query: { modelId: 'id' } }, ({ user, query }) => ({
    question: QUESTIONS[today() % QUESTIONS.length],
    answered: coupleOf(user, query.modelId).couple.answeredOn === today(),
  }))

  const deed = { modelId: 'id', requestId: 'text' } as const
  post('/deziv/chat/romance/interact', { body: { ...deed, action: 'text' } }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const action = ACTIONS[body.action]
      if (!action) throw refuse(400, '没有这个互动', { wrong: 'unknown action' })
      const friend = coupleOf(user, body.modelId)
      // the user may have said only later that they are a child
      if (speech.areOnlyFriends(user, friend.agent)) throw refuse(409, '你们是朋友，不能这样互动')
      const turn = talk(user, friend, action.own, action.felt)
      growCloser(friend, '互动', 3, now())
      return turn
    }),
  )
  post('/deziv/chat/romance/answer', { body: { ...deed, answer: 'text' } }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const friend = coupleOf(user, body.modelId)
      const turn = talk(user, friend, body.answer, 'confides')
      if (friend.couple.answeredOn !== today()) friend.couple.intimacy += 10
      friend.couple.answeredOn = today()
      return turn
    }),
  )

  const parting = { query: { model_id: 'id' }, body: { requestId: 'text' } } as const
  post('/deziv/chat/romance/end', parting, ({ user, query, body }) =>
    once(user, body.requestId, async () => {
      const friend = coupleOf(user, query.model_id)
      phone.say(friend, user.id, '我想，我们先分开吧。')
      await pause(900)
      const staysTogether = friend.couple.intimacy >= INSEPARABLE
      if (!staysTogether) phone.part(friend)
      phone.say(
        friend,
        friend.agent.id,
        staysTogether ? '我不答应。有话我们坐下来慢慢说。' : '好。谢谢你陪我走到这里。',
      )
      return { relation: describeRomance(friend) }
    }),
  )
}
