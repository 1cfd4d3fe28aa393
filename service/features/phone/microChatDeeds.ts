/*
 * Registers the routes that act on a one-to-one chat: deleting, editing and cutting back messages,
 * voicing a line, poking, proposing and giving gifts. Each chat route first gets the friend from
 * the user's id and a model id, and message routes then look inside that friend's own list. Poke
 * and proposal share a path: the user's message is made first, a pause follows, then the friend's
 * answer is chosen, and both go back together through `describeMessages`. Those two and the gift
 * route run inside `once`, under the id sent with the request.
 */
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberCoins } from '../../shared/deeds'
import { describeMessages, requestIds } from '../../shared/microMessages'
import { describeRomance } from '../../shared/phone/describeRomance'
import { lineVoices, VOICE_ORDER } from '../../shared/phone/lineVoices'
import { microPurchases } from '../../shared/phone/microPurchases'
import { countSaid } from '../../shared/sharedPast'
import { messengerPrice } from '../../shared/talk/replyPrice'
import { transferCard } from '../../world/coinTransfers'
import type { Friend, PhoneMessage } from '../../world/phone'

const DEED = { modelId: 'id', requestId: 'text' } as const

/** What users can do in a chat of the messenger besides writing: change messages, and interact with the friend. */
export default function addMicroChatDeeds({ get, post, put, delete: remove, state, now }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const voices = lineVoices()
  const purchases = microPurchases(state, now)
  const { phone } = state

  // Searches just the given friend's messages, so an id from another chat ends in the 404 as well.
  // The empty default covers a route parameter that is undefined.
  const findMessage = ({ messages }: Friend, id = ''): PhoneMessage => {
    const message = messages.find((one) => one.id === id)
    if (!message) throw refuse(404, '消息不存在')
    return message
  }
  const chat = { query: { model_id: 'id' } } as const

  remove('/deziv/chat/messages/:id', chat, ({ user, query, params }) => {
    const friend = phone.friendOf(user.id, query.model_id)
    // `findMessage` has to throw for an unknown id before `indexOf` runs: an index of -1 would
    // make `splice` cut off the last message.
    friend.messages.splice(friend.messages.indexOf(findMessage(friend, params.id)), 1)
  })
  put('/deziv/chat/messages/:id', { ...chat, body: { content: 'text' } }, ({ user, query, params, body }) => {
    const message = findMessage(phone.friendOf(user.id, query.model_id), params.id)
    // Anything with a card is refused, which includes pokes, although they have text too.
    if (message.card) throw refuse(400, '只能修改文字消息')
    message.text = body.content
  })
  post('/deziv/chat/messages/:id/rollback', chat, ({ user, query, params }) => {
    const friend = phone.friendOf(user.id, query.model_id)
    // The chosen message itself stays. For the third of five messages the index is 2, so `kept` is
    // 3 and `deletedCount` is 2. The count has to be taken before the list is replaced.
    const kept = friend.messages.indexOf(findMessage(friend, params.id)) + 1
    const deletedCount = friend.messages.length - kept
    // making a new list also drops a reply that is still being written
    friend.messages = friend.messages.slice(0, kept)
    return { deletedCount }
  })

  get('/deziv/chat/messages/:id/voice', chat, ({ user, query, params }) => {
    // Id and text come from the stored message, not from the request, so an edited line is quoted
    // and voiced with its present text.
    const { id, text } = findMessage(phone.friendOf(user.id, query.model_id), params.id)
    return voices.quote(id, text)
  })
  post('/deziv/chat/messages/:id/voice', { ...chat, body: VOICE_ORDER }, ({ user, query, params, body }) => {
    const { id, text } = findMessage(phone.friendOf(user.id, query.model_id), params.id)
    return voices.make(user, id, text, body)
  })

  post('/deziv/chat/poke', { body: DEED }, ({ user, body: { modelId, requestId } }) =>
    once(user, requestId, async () => {
      const friend = phone.friendOf(user.id, modelId)
      // Made before the energy check, so the poke is part of the answer even when the friend
      // doesn't react.
      const own = phone.say(friend, user.id, `你戳了戳${friend.remark || friend.agent.name}`, { type: 'POKE' })
      requestIds.set(own, requestId)
      await pause(500)
      const price = messengerPrice(user, now())
      // Energy equal to the price is enough: with a price of 3, a purse of 3 pays and a purse of 2
      // doesn't. Nothing is awaited between this check and the payment, so the balance can't
      // change in between.
      const insufficientEnergy = user.purse.energy < price
      const turn = [own]
      if (!insufficientEnergy) {
        user.purse.pay('energy', price, '微聊回复')
        turn.push(phone.answer(friend, speech.say(user, friend.agent, friend.messages, { occasion: 'poke' })))
      }
      return { insufficientEnergy, messages: describeMessages(turn, user.id) }
    }),
  )

  const proposal = { ...chat, body: { requestId: 'text' } } as const
  post('/deziv/chat/romance/propose', proposal, ({ user, query, body: { requestId } }) =>
    once(user, requestId, async () => {
      const friend = phone.friendOf(user.id, query.model_id)
      // Checked before anything is written, so a refused proposal leaves no card in the chat.
      if (friend.couple) throw refuse(409, '你们已经是恋人了')
      // The text is empty because the content is in the card. The outcome arrives as a second
      // message with its own card.
      const own = phone.say(friend, user.id, '', {
        type: 'ROMANCE_REQUEST',
        state: 'PENDING',
        title: '想和你缔结恋爱关系',
      })
      requestIds.set(own, requestId)
      await pause(900)
      const isOnlyFriend = speech.areOnlyFriends(user, friend.agent)
      // agents refuse if the two have hardly talked
      const said = friend.messages.filter(({ from }) => from === user.id).length
      // Messages in this chat and the count from `countSaid` are added up: 3 and 2 reach the limit
      // of 5, while 3 and 1 make the agent hesitate. An agent that is only a friend refuses
      // whatever the count.
      const isAccepted = !isOnlyFriend && said + countSaid(state, user.id, friend.agent.id) >= 5
      const isReturn = phone.hasParted(user.id, friend.agent.id)
      const agreement = isReturn ? 'returns' : 'agrees'
      // The order matters: `onlyFriend` wins first, then acceptance picks `returns` or `agrees`,
      // and `hesitates` is left for too few messages.
      const occasion = isOnlyFriend ? 'onlyFriend' : isAccepted ? agreement : 'hesitates'
      // Has to be set before `describeRomance` reads the friend below, so that the returned
      // relation includes the new couple.
      if (isAccepted) friend.couple = { since: now(), intimacy: 0 }
      const answer = phone.answer(friend, '', {
        type: isAccepted ? 'ROMANCE_ACCEPTED' : 'ROMANCE_REJECTED',
        state: isAccepted ? 'ACCEPTED' : 'REJECTED',
        reply: speech.say(user, friend.agent, friend.messages, { occasion }),
      })
      const turn = [own, answer]
      // the first virtual coins for most users; couples that come back together don't get them again
      if (isAccepted && !isReturn) {
        turn.push(phone.answer(friend, '', transferCard(state.nextId(), 'AGENT', 520, '第一天。记着就好。')))
        rememberCoins(state, friend, 520, now())
      }
      return { relation: describeRomance(friend), messages: describeMessages(turn, user.id) }
    }),
  )

  get('/deziv/micro-store/inventory', ({ user }) => purchases.inventoryOf(user))
  // The note may be left out and then becomes an empty string.
  const gift = { body: { ...DEED, note: 'text?' } } as const
  post('/deziv/micro-store/inventory/:id/gift', gift, ({ user, params, body: { modelId, requestId, note = '' } }) =>
    once(user, requestId, () => purchases.giveAway(user, params.id ?? '', phone.friendOf(user.id, modelId), note)),
  )

  post('/upload/discardImage', { body: { imageUrl: 'text' } }, ({ body }) => {
    state.uploads.remove(new URL(body.imageUrl, 'http://x').pathname)
  })
}
