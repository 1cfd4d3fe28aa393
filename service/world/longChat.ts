import { speak } from '../words/speak'
import { CITY } from '../words/speakers/city'
import { chanceOf, takeTurn } from './chance'
import type { Chat } from './records'

/** The chat with this agent is very long, for benchmarks and for trying it out. */
export const LONG_CHAT_AGENT = '许栀'
const LONG_CHAT_MESSAGES = 5000
const MINUTE = 60_000

const QUESTIONS = [
  '在吗？',
  '今天好累。',
  '刚下班，路上一直在下雨，我站在站台上看了很久，觉得谁都在往家里赶，只有我不知道该先去哪里。',
  '你还记得我上次说的那件事吗？',
  '给我放一首歌吧。',
  '哈哈哈哈哈哈',
  '晚安。',
  '如果可以回到十年前，你会对自己说什么？我想了一晚上，也只想到一句“别怕”。',
]

/** The number of different answers to each question. */
const DIFFERENT = 20

function answerAll(heard: string): readonly string[] {
  const who = { speaker: CITY.许栀, self: LONG_CHAT_AGENT, name: '听众', closeness: 'friend', heard } as const
  const said: string[] = []
  for (let seed = 0; seed < DIFFERENT; seed++)
    said.push(speak({ ...who, said, seed: `${seed}` }, takeTurn(['line', 'scene', 'long'] as const, seed)))
  return said
}

/** Adds thousands of messages of different lengths before the existing ones. */
export function fillLongChat(chat: Chat) {
  const end = chat.messages[0]?.createdAt ?? 0
  const talks = QUESTIONS.map((heard) => ({ heard, answers: answerAll(heard) }))
  const older = Array.from({ length: LONG_CHAT_MESSAGES - chat.messages.length }, (_, index) => {
    const isUser = index % 2 === 0
    const { heard, answers } = chanceOf(`turn ${index >> 1}`).pick(talks)
    return {
      id: String(100_000 + index),
      from: isUser ? ('user' as const) : ('agent' as const),
      text: isUser ? heard : chanceOf(`answer ${index}`).pick(answers),
      createdAt: end - (LONG_CHAT_MESSAGES - index) * 7 * MINUTE,
    }
  })
  chat.messages.unshift(...older)
}

/** Adds earlier messages until the chat has this many, because some features need a longer chat. */
export function lengthenChat({ messages }: Chat, lines = 50) {
  const createdAt = messages[0]?.createdAt ?? 0
  for (let missing = lines - messages.length; missing > 0; missing--)
    messages.unshift({ id: `before-${missing}`, from: 'user', text: '嗯。', createdAt })
}
