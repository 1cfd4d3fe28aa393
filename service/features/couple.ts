/*
 * Lets a user and an agent who are a couple exchange set gestures, answer a question of the day,
 * or part. Each handler gets the friend through coupleOf, which refuses with 409 when there is no
 * couple. Gestures and answers then run through talk, which charges energy, puts the user's line
 * in the chat and adds the agent's reply after a pause. The three posts are wrapped in once, keyed
 * by user and requestId.
 */
import { chinaDay } from '@/core/chinaTime'
import { pause, refuse } from '../http/answers'
import type { Service } from '../server'
import { answerOnce } from '../shared/answerOnce'
import { describeRomance } from '../shared/describeRomance'
import { PRICING } from '../shared/languageModels'
import { describeMessages } from '../shared/microMessages'
import { growCloser } from '../world/intimacy'
import type { Couple, Friend } from '../world/phone'
import type { Person } from '../world/records'

/** Whoever has come so close doesn't let go. */
const INSEPARABLE = 1000

const ACTIONS: Record<string, { own: string; reply: string }> = {
  HUG: { own: '抱了抱你', reply: '再抱一会儿，不急着松手。' },
  KISS: { own: '亲了亲你', reply: '……再来一次，刚才没准备好。' },
  PAT: { own: '摸了摸你的头', reply: '头发都被你揉乱了。' },
  HOLD_HANDS: { own: '牵起了你的手', reply: '手怎么这么凉，放我口袋里。' },
  CUDDLE: { own: '贴了贴你', reply: '嗯，就这样待着。' },
}

/**
 * One per day, picked by the day number modulo the length, so everybody sees the same one: day
 * 20000 gives 20000 % 3 = 2, the third question.
 */
const QUESTIONS = [
  '第一次觉得“就是 ta 了”，是哪个瞬间？',
  '如果明天一起休息，你最想和 ta 做什么？',
  '有没有一句话，一直想说却没说出口？',
]

/** What couples of the messenger do beside talking. */
export default function addCouple({ get, post, state, now }: Service) {
  const once = answerOnce()
  const { phone } = state
  const today = () => chinaDay(now())

  const coupleOf = (user: Person, agentId: string): Friend & { couple: Couple } => {
    const friend = phone.friendOf(user.id, agentId)
    if (!friend.couple) throw refuse(409, '你们还不是恋人')
    // The check narrows friend.couple but not friend itself, hence the cast.
    return friend as Friend & { couple: Couple }
  }
  /** As a turn of the chat, which costs as much. */
  async function talk(user: Person, friend: Friend & { couple: Couple }, own: string, reply: string) {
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
      const turn = talk(user, friend, action.own, action.reply)
      growCloser(friend, '互动', 3, now())
      return turn
    }),
  )
  post('/deziv/chat/romance/answer', { body: { ...deed, answer: 'text' } }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const friend = coupleOf(user, body.modelId)
      const turn = talk(user, friend, body.answer, '我记下了。我的答案，下次见面当面说给你听。')
      // Only the first answer of a day adds intimacy; later ones still go through talk at its
      // usual cost. The comparison must come before the next line, which marks today as answered.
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
      // Read after the pause, so closeness gained meanwhile counts. 1000 is enough to stay
      // together, 999 is not.
      const staysTogether = friend.couple.intimacy >= INSEPARABLE
      // Once couple is undefined, coupleOf refuses this friend in later requests.
      if (!staysTogether) Object.assign(friend, { couple: undefined })
      phone.say(
        friend,
        friend.agent.id,
        staysTogether ? '我不答应。有话我们坐下来慢慢说。' : '好。谢谢你陪我走到这里。',
      )
      return { relation: describeRomance(friend) }
    }),
  )
}
