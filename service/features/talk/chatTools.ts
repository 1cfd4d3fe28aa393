/*
 * Registers the chat endpoints that estimate a reply, empty a conversation, mark its messages as
 * reset and give speech for one message. The handlers look up the user's chat in the shared
 * `state` and change it in place.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { speechPrice } from '../../shared/languageModels'
import { forgetWords } from '../../shared/sharedPast'
import { estimateReply } from '../../shared/talk/replyPrice'

/** Tools of the chat: the estimate of its context, clearing and resetting it. */
export default function addChatTools(service: Service) {
  const { state } = service

  service.get(
    '/newChat/context-estimate',
    { query: { model_id: 'id', type: 'int?', long_memory: 'bool?', memory_rounds: 'int?', thinking_enabled: 'bool?' } },
    ({ user, query }) => estimateReply(state, user, query),
  )

  service.get('/model/deleteMessageByUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    const chat = state.chatOf(user.id, query.model_id)
    // `splice(0)` empties the existing array and hands the removed messages on. The array object
    // stays the same, which matters because command results are matched to a conversation by that
    // object.
    forgetWords(state, chat, chat.messages.splice(0))
  })

  service.get('/model/resetMessageByUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    for (const message of state.chatOf(user.id, query.model_id).messages) message.isReset = true
  })

  const SPEECH = { body: { model_id: 'id', text: 'text', comment_id: 'id', request_id: 'text?' } } as const
  service.post('/ai/TTS', SPEECH, ({ user, body }) => {
    const message = state.chatOf(user.id, body.model_id).messages.find(({ id }) => id === body.comment_id)
    if (!message) throw refuse(404, '消息不存在')
    // A second request for the same message finds the stored address and costs nothing. Payment
    // comes first, so if it throws, the message stays without an address.
    if (!message.voiceUrl) {
      user.purse.pay('energy', speechPrice(body.text), '语音播放')
      message.voiceUrl = `/media/voices/${message.id}.wav`
    }
    return { audio_url: message.voiceUrl }
  })
}
