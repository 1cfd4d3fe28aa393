import { expect, test } from 'vitest'
import { readStoryMessage, type StoryMessage } from '../records/storyMessage'
import { readStoryEvents, type StoryStreamEvent } from './storyStream'
import { createTurnAssembler } from './turnAssembler'

const streamOf = (...parts: (string | Uint8Array)[]) =>
  new ReadableStream<Uint8Array<ArrayBuffer>>({
    start(controller) {
      for (const part of parts)
        controller.enqueue(new Uint8Array(typeof part === 'string' ? new TextEncoder().encode(part) : part))
      controller.close()
    },
  })

async function readAll(stream: ReadableStream<Uint8Array<ArrayBuffer>>) {
  const events: StoryStreamEvent[] = []
  for await (const event of readStoryEvents(stream)) events.push(event)
  return events
}

test('reads complete events, no matter how the answer is split into parts', async () => {
  const text = new TextEncoder().encode(
    'event: delta\r\ndata:{"content":"雨停了"}\r\n\r\ndata: [DONE]\n\nevent: done\ndata: {"status":\ndata: "DONE"}',
  )
  for (const size of [1, 5, 1000]) {
    const parts = Array.from({ length: Math.ceil(text.length / size) }, (_, at) =>
      text.slice(at * size, (at + 1) * size),
    )
    expect(await readAll(streamOf(...parts))).toMatchObject([
      { type: 'delta', content: '雨停了' },
      { type: 'done', status: 'DONE' },
    ])
  }
  await expect(readAll(streamOf('data: [1]\n\n'))).rejects.toThrow('故事流事件格式错误')
  expect(await readAll(streamOf('{"code":40201,"message":"能量不足"}'))).toMatchObject([
    { type: 'error', code: '40201', message: '能量不足' },
  ])
})

const follow = (...events: StoryStreamEvent[]) => {
  const { apply, makeUserLine } = createTurnAssembler('save')
  return events.reduce<readonly StoryMessage[]>(
    (lines, event) => apply(lines, event, 'r1'),
    [makeUserLine('r1', 'message', '走')],
  )
}
const read = (lines: readonly StoryMessage[]) =>
  lines.map(({ id, senderName, content, streaming }) => `${id} ${senderName}：${content}${streaming ? '…' : ''}`)

const begin = { type: 'speaker_start', turnId: 't' }
const stored = readStoryMessage({ message_id: 'm1', sender_name: '韩渡', content: '来了' })

test.each<[string, StoryStreamEvent[], string[]]>([
  ['ignores text without a speaker', [{ type: 'delta', content: 'x' }], []],
  [
    'shows only the latest piece, because each piece contains the whole text',
    [begin, { type: 'delta', content: '雨' }, { type: 'delta', content: '雨停' }],
    ['stream-t-0 角色：雨停…'],
  ],
  [
    'completes a line when the next speaker starts',
    [begin, { type: 'delta', content: '我' }, { ...begin, speakerId: '__STORY_NARRATOR__' }],
    ['stream-t-0 角色：我', 'stream-t-1 旁白：…'],
  ],
  ['replaces a line with the stored one', [begin, { type: 'speaker_done', storyMessage: stored }], ['m1 韩渡：来了']],
  [
    'adds a stored line only once',
    [{ type: 'speaker_done', storyMessage: stored }, begin, { type: 'speaker_done', storyMessage: stored }],
    ['m1 韩渡：来了'],
  ],
  [
    'keeps the text of a line if only its id arrives',
    [begin, { type: 'delta', content: '嗯' }, { type: 'speaker_done', messageId: 'm2' }],
    ['m2 角色：嗯'],
  ],
  ['removes the line of a discarded speaker', [begin, { type: 'speaker_discard' }], []],
  ['removes the lines of a failed turn', [begin, { type: 'delta', content: '半' }, { type: 'error' }], []],
])('%s', (_, events, lines) => {
  expect(read(follow(...events))).toEqual(['local-user-r1 我：走', ...lines])
})

test("the user's line gets the id of its turn, and an ignored event doesn't change the list", () => {
  const lines = follow({ type: 'turn_start', turnId: 't7' })
  expect(lines[0]).toMatchObject({ turnId: 't7', messageOrder: 1_000_000_001 })
  expect(createTurnAssembler('save').apply(lines, { type: 'delta', content: 'x' })).toBe(lines)
})
