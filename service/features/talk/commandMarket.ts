/*
 * Keeps a list of shared commands in memory and lets users browse, acquire, publish and edit them.
 * Answers that show a command pass through `describe`, which blanks the prompt for users who may
 * not read it. Publishing and editing both validate the form with `check` and start a timed
 * review, and the market lists a command once that time is over and while its status is 1.
 * Acquiring moves energy from the buyer to the author, less a platform cut.
 */
import { parseJson, readObjectList } from '@/core/json'
import { refuse } from '../../http/answers'
import type { Read } from '../../http/fields'
import type { Service } from '../../server'
import type { Person } from '../../world/records'
import { COMMANDS } from '../../world/sampleCommands'

const PLATFORM_PERCENT = 40
const MOST_PRICE = 10
/** How long the review of a new or changed command takes, in milliseconds. */
const CHECK_MS = 60_000

interface SharedCommand {
  id: string
  authorId: string
  title: string
  description: string
  command_name: string
  command_desc: string
  command_prompt: string
  /**
   * JSON text of a list of display rules, or null when the command has none.
   */
  display_regex: string | null
  price: number
  /**
   * Ids of the users who acquired the command. They keep their access when it is unpublished,
   * because the list of owned commands does not look at the status.
   */
  buyers: Set<string>
  sales: number
  /** When the review began. */
  submittedAt: number
  /**
   * 1 is listed and 0 is withdrawn by the author. The review is separate and follows from
   * `submittedAt` alone.
   */
  status: 0 | 1
}

const THOUGHTS_RULE = {
  scriptName: '心声',
  findRegex: '<heart>([\\s\\S]*?)</heart>',
  regexFlags: 'g',
  replaceWith: '（心声：{{1}}）',
  applyPhase: 'DISPLAY',
}

/** Commands that users share, for free or for energy. */
export default function addCommandMarket({ state, get, post, put, now }: Service) {
  // Nothing marks a command as reviewed; the answer follows from the clock. The samples start with
  // `submittedAt` 0, so they count as reviewed from the beginning.
  const isChecked = ({ submittedAt }: SharedCommand) => now() - submittedAt >= CHECK_MS
  const commands: SharedCommand[] = COMMANDS.map(({ name, prompt, author, marksThoughts, ...sketch }, index) => ({
    ...sketch,
    id: `c${index + 1}`,
    authorId: author,
    command_name: name,
    command_desc: sketch.title,
    command_prompt: prompt,
    display_regex: marksThoughts ? JSON.stringify([THOUGHTS_RULE]) : null,
    buyers: new Set(),
    submittedAt: 0,
    status: 1,
  }))

  const find = (id: string | undefined): SharedCommand => {
    const command = commands.find((one) => one.id === id)
    if (!command) throw refuse(404, '这条指令已经不在广场里了')
    return command
  }
  const findOwn = (user: Person, id: string | undefined): SharedCommand => {
    const command = find(id)
    if (command.authorId !== user.id) throw refuse(403, '只能修改自己发布的指令')
    return command
  }

  const describe = (command: SharedCommand, user: Person, showsPrompt = false) => {
    // Takes the buyer ids and the internal time out of the answer. `rest` still contains the full
    // prompt, so the `command_prompt` below must stay after the spread to override it.
    const { buyers, sales, authorId, submittedAt, ...rest } = command
    const author = state.people.get(authorId)
    // The prompt is readable for the author, for buyers, for everyone when the price is 0, and
    // when the caller asks for it after an acquisition.
    const mayRead = showsPrompt || authorId === user.id || buyers.has(user.id) || command.price === 0
    return {
      ...rest,
      command_prompt: mayRead ? command.command_prompt : '',
      prompt_locked: !mayRead,
      author_id: authorId,
      author_name: author?.name,
      author_avatar: author?.avatarUrl,
      sales_count: sales,
      owned: buyers.has(user.id),
      review_status: isChecked(command) ? 1 : 0,
      review_note: '',
    }
  }
  // Pages count from 1: page 2 with a size of 10 gives the items at places 10 to 19.
  const pageOf = (found: SharedCommand[], user: Person, { page, page_size }: { page: number; page_size: number }) =>
    found.slice((page - 1) * page_size, page * page_size).map((command) => describe(command, user))

  const place = { page: 'int', page_size: 'int' } as const
  get('/agent-command/market', { query: { sort: 'text', keyword: 'text?', ...place } }, ({ user, query }) => {
    const found = commands.filter(
      (command) =>
        command.status === 1 &&
        isChecked(command) &&
        `${command.title}${command.description}${command.command_name}`.includes(query.keyword ?? ''),
    )
    // Any sort other than `hot` keeps the order of `commands`, where new publications stand first.
    return pageOf(query.sort === 'hot' ? found.toSorted((a, b) => b.sales - a.sales) : found, user, query)
  })
  get('/agent-command/market/owned', { query: place }, ({ user, query }) =>
    pageOf(
      commands.filter(({ buyers }) => buyers.has(user.id)),
      user,
      query,
    ),
  )
  get('/agent-command/market/mine', { query: place }, ({ user, query }) =>
    pageOf(
      commands.filter(({ authorId }) => authorId === user.id),
      user,
      query,
    ),
  )

  post('/agent-command/market/:id/acquire', ({ user, params }) => {
    const command = find(params.id)
    // Authors and earlier buyers skip this block, so a repeated request neither charges again nor
    // raises the sales, and works even for a withdrawn command.
    if (command.authorId !== user.id && !command.buyers.has(user.id)) {
      if (command.status !== 1) throw refuse(400, '这条指令已经下架了')
      // The buyer pays before anything else changes. If this throws, the author gets no share and
      // the user does not become a buyer.
      user.purse.pay('energy', command.price, `获取指令「${command.title}」`)
      // The platform's cut is rounded down, which favours the author: at a price of 7 the cut is
      // 2.8, truncated to 2, and the author gets 5. At a price of 1 the cut is 0.
      const share = command.price - Math.trunc((command.price * PLATFORM_PERCENT) / 100)
      state.people.get(command.authorId)?.purse.book('energy', share, `指令「${command.title}」被获取`)
      command.buyers.add(user.id)
      command.sales++
    }
    return describe(command, user, true)
  })

  const form = {
    title: 'text?',
    description: 'text?',
    command_name: 'text?',
    command_desc: 'text?',
    command_prompt: 'text?',
    display_regex: 'any?',
    price: 'int',
  } as const
  const check = (body: Read<typeof form>) => {
    const { display_regex, title, description = '', command_name, command_desc = '', command_prompt, price } = body
    if (!title) throw refuse(400, '请填写标题')
    if (!command_name || !command_prompt) throw refuse(400, '请填写指令名和指令内容')
    if (price < 0 || price > MOST_PRICE) throw refuse(400, `价格最多 ${MOST_PRICE} 能量`)
    // A `display_regex` that is not a string counts as having no rules.
    const rules = typeof display_regex === 'string' ? readObjectList(parseJson(display_regex), (rule) => rule) : []
    // A single rule with another phase refuses the whole form.
    if (rules.some(({ applyPhase }) => applyPhase !== 'DISPLAY')) throw refuse(400, '配套正则只能是「仅显示」的规则')
    const texts = { title, description, command_name, command_desc, command_prompt, price }
    return { ...texts, display_regex: rules.length > 0 ? JSON.stringify(rules) : null }
  }
  post('/agent-command/market', { body: form }, ({ user, body }) => {
    const command: SharedCommand = {
      ...check(body),
      id: `c${state.nextId()}`,
      authorId: user.id,
      buyers: new Set(),
      sales: 0,
      submittedAt: now(),
      status: 1,
    }
    commands.unshift(command)
    return describe(command, user)
  })
  // The arguments are evaluated before the assignment, so a foreign command or a refused form
  // leaves everything unchanged. The new `submittedAt` restarts the review and hides the command
  // from the market meanwhile, while id, buyers, sales and status are kept.
  put('/agent-command/market/:id', { body: form }, ({ user, params, body }) =>
    describe(Object.assign(findOwn(user, params.id), check(body), { submittedAt: now() }), user),
  )
  // Registers one address for each action. Relisting leaves `submittedAt` alone, so it starts no
  // new review.
  for (const [action, status] of [
    ['unpublish', 0],
    ['relist', 1],
  ] as const)
    put(`/agent-command/market/:id/${action}`, ({ user, params }) => {
      findOwn(user, params.id).status = status
    })
}
