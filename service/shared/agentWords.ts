import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import type { Closeness, Occasion } from '../words/answers'
import { answerGrave, isChild } from '../words/grave'
import { writeLetter } from '../words/letter'
import { readName } from '../words/sentences'
import { type Form, type Moment, speak } from '../words/speak'
import { speakerOf } from '../words/speaker'
import { chanceOf } from '../world/chance'
import type { Agent, Person } from '../world/records'
import { TALES, VERDICTS } from '../world/sampleTales'
import { companyIn, type Scope } from './company'
import { toldTo } from './deeds'
import { dateAhead } from './outings'
import { relativesOf } from './relations'
import { countSaid } from './sharedPast'

/** The messages of a conversation, oldest first. The user's own are from "user" or the user's id. */
export type Talk = readonly { readonly from: string; readonly text: string }[]

interface Turn extends Pick<Moment, 'isReworded'> {
  /** The message to answer, or the event to react to. Without both, the agent speaks on its own. */
  readonly heard?: string
  readonly occasion?: Occasion
  readonly form?: Form
  /** Only for conversations in which the user can hide the time from the agent. */
  readonly scope?: Scope
  /** With another seed, the agent says the same in other words. */
  readonly seed?: string
}

/** After this many messages, the user is no longer a stranger to the agent. */
const ACQUAINTED = 8
/** The number of the user's sentences that an agent remembers. */
const MEMORY = 300

/** Returns a text such as "1月1日，星期五，5点42分。" */
function tellTime(now: number): string {
  const [, month, day, hour, minute] = writeChinaTime(now)
    .split(/[-T:.]/)
    .map(Number)
  return `${month}月${day}日，星期${'四五六日一二三'[chinaDay(now) % 7]}，${hour}点${minute ? `${minute}分` : '整'}。`
}

/** Returns what the agents have said. Consecutive messages are joined, because they may be parts of one sentence. */
function joinTurns(talk: Talk, isOwn: (line: Talk[number]) => boolean): string[] {
  const turns: string[] = []
  for (const [place, line] of talk.entries()) {
    const before = talk[place - 1]
    if (isOwn(line)) continue
    if (before && !isOwn(before)) turns.push(`${turns.pop()}${line.text}`)
    else turns.push(line.text)
  }
  return turns
}

/**
 * Everything that agents say in any feature comes from here. This collects what an agent knows about the user, and
 * `service/words` finds the words.
 */
export function agentWords({ state, now }: Pick<Service, 'state' | 'now'>) {
  const friendOf = (user: Person, agent: Agent) =>
    state.phone.friendsOf(user.id).find((one) => one.agent.id === agent.id)

  const closenessOf = (user: Person, agent: Agent): Closeness => {
    const friend = friendOf(user, agent)
    if (friend) return friend.couple ? 'partner' : 'friend'
    const isKnown = agent.authorId === user.id || countSaid(state, user.id, agent.id) >= ACQUAINTED
    return isKnown ? 'friend' : 'stranger'
  }

  /** Answers that depend on the current time, and on what has happened between the two. */
  function answersNow(user: Person, agent: Agent) {
    const friend = friendOf(user, agent)
    const [first] = state.findChat(user.id, agent.id)?.messages ?? []
    const met = Math.min(friend?.since ?? now(), first?.createdAt ?? now())
    const count = (since: number) => chinaDay(now()) - chinaDay(since) + 1
    const together = friend?.couple && `，在一起第${count(friend.couple.since)}天`
    const { scheduledFor, place } = dateAhead(state, user.id, agent.id) ?? {}
    return {
      howLong: `今天是我们认识的第${count(met)}天${together ?? ''}。`,
      ...(scheduledFor && place && { appointed: `${tellTime(scheduledFor)}${place.name}，我记着呢。` }),
      ...(!friend?.couple &&
        state.phone.hasParted(user.id, agent.id) && { us: '我们分开了。不过朋友的那个位置，我还坐着。' }),
    }
  }

  function momentOf(user: Person, agent: Agent, heard = '', scope?: Scope): Omit<Moment, 'said' | 'seed'> {
    const told = toldTo(state, user, agent, now(), scope)
    const name = told.flatMap((text) => readName(text) ?? []).at(-1) ?? speakerOf(agent).calls ?? user.name
    const hearsChild = isChild([...told, heard])
    const speaker = speakerOf(agent)
    const ties = relativesOf(state, user, agent).map(({ text }) => text)
    return {
      speaker: {
        ...speaker,
        ...answersNow(user, agent),
        knows: [...(speaker.knows ?? []), ...ties],
        isOnlyFriend: speaker.isOnlyFriend || hearsChild,
      },
      self: agent.name,
      name,
      closeness: hearsChild ? 'friend' : closenessOf(user, agent),
      told: [...told.slice(-MEMORY), `我叫${name}。`],
    }
  }

  return {
    say(user: Person, agent: Agent, talk: Talk, { heard, occasion, form, scope, seed = '', isReworded }: Turn): string {
      const isOwn = ({ from }: Talk[number]) => from === 'user' || from === user.id
      const said = joinTurns(talk, isOwn)
      const isPlayed = !answerGrave(heard ?? '', agent.name)
      const verdicts = VERDICTS[agent.name]
      if (verdicts && isPlayed) return chanceOf(`${heard} is it so?`).pick(verdicts)
      const tale = TALES[agent.name]
      if (tale && isPlayed) {
        const next = tale.find((part) => !said.some((line) => line.includes(part)))
        return next ?? tale[said.length % tale.length] ?? ''
      }
      const moment = momentOf(user, agent, heard, scope)
      const knowsTime = !scope || companyIn(state).of(user, scope, agent.id).setting.real_time
      const speaker = knowsTime ? { ...moment.speaker, clock: tellTime(now()) } : moment.speaker
      return speak({ ...moment, speaker, said, seed: `${seed} ${said.length}`, heard, occasion, isReworded }, form)
    },
    /**
     * Whether the two can't become a couple, because of the agent or because the user has said that they are a child.
     */
    areOnlyFriends: (user: Person, agent: Agent): boolean => momentOf(user, agent).speaker.isOnlyFriend === true,
    /** `place` is the number of earlier letters. */
    answerLetter: (user: Person, agent: Agent, { body, place }: { body: string; place: number }): string =>
      writeLetter(
        // letters use the name of the account, not that of the user's persona in chats
        { ...momentOf(user, agent, body), name: readName(body) ?? user.name, said: [], seed: `${place}` },
        body,
        place,
      ),
  }
}
