import { afterEach, expect, test, vi } from 'vitest'
import { ApiException } from '@/core/api'
import { prompts } from '@/core/prompts'
import { UnclearAnswerError } from '@/shared/outbox'
import { InsufficientEnergyError, StreamInterruptedError } from './replyFailures'
import { consumeReplyStream, readReplyEvents } from './replyStream'

afterEach(() => vi.restoreAllMocks())

/** A body that arrives in parts of `size` bytes. */
function streamOf(text: string, size = 1_000_000) {
  const bytes = new TextEncoder().encode(text)
  let at = 0
  return new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(out) {
      if (at >= bytes.length) return out.close()
      out.enqueue(bytes.slice(at, at + size))
      at += size
    },
  })
}

const readReply = async (text: string, size?: number) => {
  const shown: string[] = []
  const reply = await consumeReplyStream(readReplyEvents(streamOf(text, size)), {
    startedAt: 7,
    show: (content) => shown.push(content),
    applyAffinity: () => {},
  })
  return { ...reply, shown }
}

const DONE = 'event: done\ndata: {"replyId":" 42 ","has_voice":1,"reasoning_content":" 想 "}\n\n'

test.each([1, 2, 3, 7])(
  'reads a reply that arrives in pieces of %i bytes, with all kinds of line breaks',
  async (size) => {
    const reply = await readReply(
      [
        ': 保持连接\r\n',
        'event: delta\r\ndata: {"content":"你好"}\r\n\r\n',
        'data: {"type":"delta",\ndata: "content":"，"}\n\n',
        'data: [DONE]\n\n',
        'event:delta\rdata:{"content":""}\r\r',
        'event: delta\ndata: {"content":"海。"}\n\n',
        'event: newer\ndata: {"content":"?"}\n\n',
        // the last event has no empty line after it
        DONE.trimEnd(),
      ].join(''),
      size,
    )
    expect(reply).toMatchObject({ id: '42', content: '你好，海。', reasoning: '想', hasVoice: true, role: 'ai' })
    expect(reply.shown.at(-1)).toBe('你好，海。')
  },
)

const delta = 'event: delta\ndata: {"content":"一半"}\n\n'
const failed = (code: unknown, message = '') => `event: error\ndata: ${JSON.stringify({ code, message })}\n\n`

test.each([
  ['a stream that ends before the reply does', delta, new UnclearAnswerError('回复流意外中断，请重试')],
  ['a completed reply without text', DONE, new UnclearAnswerError('回复流意外中断，请重试')],
  ['an empty stream', '', new UnclearAnswerError('回复流意外中断，请重试')],
  ['a lack of energy', failed('INSUFFICIENT_ENERGY'), new InsufficientEnergyError()],
  [
    'a missing phone number',
    failed(42830, '请先绑定'),
    new ApiException('请先绑定', 42830, { code: 42830, message: '请先绑定' }),
  ],
  ['an agent that was taken down', failed(' 40071 '), new ApiException('', 40071)],
  [
    'an interrupted reply that was not charged',
    delta + failed('REPLY_GENERATION_FAILED_NOT_CHARGED', '断了'),
    new StreamInterruptedError('断了', '一半'),
  ],
  ['an unknown error code', delta + failed('X', ' '), new ApiException('回复生成失败，请重试')],
  ['a refusal that is not streamed', '{"code":40071,\n"msg":"已下架"}', new ApiException('已下架', 40071)],
  ['a lack of energy that is not streamed', '{"code":40201,"message":"能量不足"}', new InsufficientEnergyError()],
  ['a success without a stream', '{"code":200}', new UnclearAnswerError('回复流意外中断，请重试')],
  ['an event that is not a JSON object', 'data: [1]\n\n', new Error('聊天流事件不是 JSON 对象')],
])('throws the matching error for %s', async (_, text, failure) => {
  await expect(readReply(text)).rejects.toEqual(failure)
})

test('safety notices and account restrictions are shown, and a reply continues after a safety notice', async () => {
  const safety = vi.spyOn(prompts, 'safety')
  const restriction = vi.spyOn(prompts, 'restriction')
  const notice = 'event: safety_notice\ndata: {"type":"CRISIS"}\n\n'
  expect(await readReply(delta + notice + DONE)).toMatchObject({ content: '一半' })
  await expect(readReply(failed('42910', '已暂停'))).rejects.toMatchObject({ code: 42910 })
  await expect(readReply('{"code":42920,"message":""}')).rejects.toMatchObject({ code: 42920 })
  expect([safety.mock.calls.length, restriction.mock.calls.length]).toEqual([1, 2])
})

test('pieces of a reply that arrive together are shown in one update, and nothing is shown after the end', async () => {
  vi.useFakeTimers()
  const shown: string[] = []
  async function* write() {
    for (const content of ['一', '二', '三']) yield { type: 'delta', content }
    await new Promise((done) => setTimeout(done, 50))
    yield { type: 'delta', content: '四' }
    yield { type: 'done' }
  }
  const reading = consumeReplyStream(write(), { startedAt: 7, show: (text) => shown.push(text), applyAffinity() {} })
  await vi.advanceTimersByTimeAsync(200)
  expect((await reading).id).toBe('ai_7')
  expect(shown).toEqual(['一二三', '一二三四'])
  vi.useRealTimers()
})
