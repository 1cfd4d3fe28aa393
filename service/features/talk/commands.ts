/*
 * Serves the commands of agents: listing them, saving an author's list, running one for energy and
 * returning earlier results, plus reply suggestions. A run finds the command, waits, takes the
 * payment and lets `run` choose a kind of text from the wording of the prompt. The results are
 * kept in memory with the message array of their conversation, and `run` reads them back to tell
 * the text generators what was already written.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { readObjectList } from '@/core/json'
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { narrate, think } from '../../shared/narrator'
import { isSample } from '../../world/makeWorld'
import type { Agent, ChatMessage, Person } from '../../world/records'

const COST = 2

/** The commands of some sample agents. */
const COMMANDS = [
  { name: '内心独白', description: '看看 TA 此刻没有说出口的话', prompt: '写下角色此刻的内心独白。' },
  { name: '今日便签', description: 'TA 写给你的一张小纸条', prompt: '写一张便签。' },
  { name: '此刻场景', description: '', prompt: '描写此刻周围的样子。' },
]

interface AgentCommand {
  id: string
  name: string
  description: string
  prompt: string
  energy_cost: number
  is_enabled: boolean
  order: number
}

const MOST_COMMANDS = 8

/**
 * Wraps the text in a styled HTML card; the text is inserted as it is.
 */
const CARD = (text: string) =>
  `<div style="padding:18px;border-radius:14px;background:#fdf3dc;color:#5b4630;line-height:1.8"><b>便签</b><br>${text}</div>`

const LETTER = (text: string, name: string) => `见字如面。\n\n${text}\n\n${name}`

/** Repeats the user's last messages, at most three. */
function retell(messages: readonly ChatMessage[]): string {
  // Messages that begin with `#` are left out before the last three are taken, so they do not use
  // up a place.
  const said = messages.filter(({ from, text }) => from === 'user' && !text.startsWith('#')).slice(-3)
  const turns = ['你先说', '后来说', '最后说']
  // The openings must fit the number of messages: one gets a plain opening, two get the first and
  // last of the three turns, and three get all. With none, the result has no text and the caller
  // supplies a sentence of its own.
  const openings = said.length === 1 ? ['你说'] : said.length === 2 ? [turns[0], turns[2]] : turns
  return said.map(({ text }, place) => `${openings[place]}：“${text.trim()}”。`).join('')
}

/** The commands of agents, and their results for each user. */
export default function addCommands({ get, post, state, now }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  /**
   * Recognizes the most common kinds of commands: thoughts, scenes, summaries, notes and letters. For all others, the
   * agent tells something about itself.
   */
  const run = (user: Person, agent: Agent, { prompt }: AgentCommand, requestId: string) => {
    const { messages } = state.chatOf(user.id, agent.id)
    const written = resultsIn(messages).map(({ content }) => content)
    // The tests run from here downwards and the first match wins, so their order decides for
    // prompts that fit several kinds. If `think` returns nothing, the prompt goes on to the next
    // tests.
    const thought = /内心|想法/.test(prompt) && think(requestId, written)
    if (thought) return prompt.includes('<heart>') ? `<heart>${thought}</heart>` : thought
    if (/描写.*(周围|天气)/.test(prompt)) return narrate(requestId, written)
    if (/回顾|总结|聊到|记得/.test(prompt)) {
      const past = retell(messages) || '我们还没说上几句话，先聊一会儿吧。'
      return prompt.includes('十年后') ? `十年后的今天，我们又坐在了一起。\n\n${past}我都还记得。` : past
    }
    const text = speech.say(user, agent, messages, { form: 'page', seed: requestId })
    if (prompt.includes('便签')) return CARD(text)
    // Allows up to eight characters between the two words, so 写一封信 gives a letter.
    return /写.{0,8}信/.test(prompt) ? LETTER(text, agent.name) : text
  }
  // Undefined when nobody has saved a list. A saved list replaces the sample commands even if it
  // has no entries, because `??` falls back just for null and undefined.
  const savedCommands = (agentId: string) => state.agents.get(agentId)?.commands as AgentCommand[] | undefined
  /** `messages` is the message list of the conversation that was open, to recognize its results. */
  const results: { messages: unknown; answer: { content: string; executed_at: string } }[] = []
  // Compares the array object itself, not its contents. Clearing the messages in place therefore
  // keeps the results, while a different array has none of them.
  const resultsIn = (conversation: unknown) =>
    results.filter(({ messages }) => messages === conversation).map(({ answer }) => answer)
  // Without a saved list, sample agents whose number leaves remainder 1 when divided by 4 get the
  // three standard commands. Agent 5 qualifies and its commands are `5-1` to `5-3`; agent 6 gets
  // an empty list.
  const commandsOf = (agentId: string): AgentCommand[] =>
    savedCommands(agentId) ??
    (isSample({ id: agentId }) && Number(agentId) % 4 === 1
      ? COMMANDS.map((command, order) => ({
          id: `${agentId}-${order + 1}`,
          ...command,
          energy_cost: COST,
          is_enabled: true,
          order,
        }))
      : [])

  get('/agent/commands', { query: { model_id: 'id' } }, ({ query }) => commandsOf(query.model_id))

  /** Replaces the whole list. */
  post('/agent/commands/save', { body: { model_id: 'id', commands: 'list' } }, ({ user, body }) => {
    const agent = state.agents.get(body.model_id)
    // An unknown agent is refused here too, since its missing author never equals the user's id.
    if (agent?.authorId !== user.id) throw refuse(403, '只能修改自己的智能体')
    if (body.commands.length > MOST_COMMANDS) throw refuse(400, `最多 ${MOST_COMMANDS} 条指令`)
    // Ids that start with `temp_` or `market_` are replaced by new ones from the server; other ids
    // stay, so that a command keeps its identity when the list is saved again.
    agent.commands = readObjectList(body.commands, (command) => ({
      ...command,
      id: /^(temp|market)_/.test(String(command.id)) ? state.nextId() : command.id,
    }))
    return agent.commands
  })

  get('/agent/commands/history', { query: { model_id: 'id', limit: 'int' } }, ({ user, query }) =>
    resultsIn(state.chatOf(user.id, query.model_id).messages).slice(-query.limit),
  )

  const RUN = { body: { model_id: 'id', command_id: 'id', conversation_id: 'id', request_id: 'text' } } as const
  post('/agent/commands/execute', RUN, ({ user, body }) =>
    once(user, body.request_id, async () => {
      const command = commandsOf(body.model_id).find(({ id }) => id === body.command_id)
      if (!command) throw refuse(404, '指令不存在')
      // Checks the balance before the wait, so a user without enough energy is refused at once.
      // The payment itself follows after the wait.
      user.purse.mustHold('energy', COST)
      // Taken before the wait, so the result is filed under the conversation that was open when
      // the request arrived.
      const { messages } = state.chatOf(user.id, body.model_id)
      await pause(900)
      user.purse.pay('energy', COST, `指令「${command.name}」`)
      const answer = {
        command_id: command.id,
        command_name: command.name,
        content: run(user, state.agentFor(user.id, body.model_id), command, body.request_id),
        executed_at: writeChinaTime(now()),
        energy_cost: COST,
      }
      results.push({ messages, answer })
      return answer
    }),
  )

  post('/ai/inspiration', { body: { modelId: 'id', requestId: 'text' } }, ({ user, body }) =>
    once(user, body.requestId, async () => {
      if (!state.agents.has(body.modelId)) throw refuse(404, '智能体不存在')
      // Follows the same order as a command run: check the balance, wait, then pay. The
      // suggestions are a fixed list and are not added to `results`.
      user.purse.mustHold('energy', 1)
      await pause(700)
      user.purse.pay('energy', 1, '灵感回复')
      return [
        '（在你对面坐下）今天先不说别的，你吃饭了吗？',
        '我在路上想起你了，就给你也带了一份。',
        '如果明天什么都不用做，你想去哪里？',
        '刚才那句话，你能再说一遍吗？我想记住。',
      ]
    }),
  )
}
