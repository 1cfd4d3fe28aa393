import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { createRepeatable, type OpenRequest } from '@/shared/outbox'
import { createRestoredWork, type RestoredWork } from '@/shared/restoredWork'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showSnack, tellFailure } from '@/ui/feedback'
import { type CommandForm, fetchMarketPage, publishMarketCommand, updateMarketCommand } from './api'
import { COMMAND_LIMITS, type MarketCommand, truncateToUnits } from './marketCommand'

const MOST_PRICE = 10
const PLATFORM_PERCENT = 40
export const SUBMITTED = '已提交，审核通过后会出现在广场里'

/** The form as it is typed: the price may be any text. */
export interface CommandFields extends Omit<CommandForm, 'price'> {
  readonly price: string
}

const EMPTY: CommandFields = {
  title: '',
  description: '',
  commandName: '',
  commandDesc: '',
  commandPrompt: '',
  price: '0',
  displayRules: [],
}

const fieldsOf = (command: MarketCommand): CommandFields => ({
  title: command.title,
  description: command.description,
  commandName: truncateToUnits(command.commandName, COMMAND_LIMITS.name),
  commandDesc: truncateToUnits(command.commandDesc, COMMAND_LIMITS.description),
  commandPrompt: command.commandPrompt,
  price: String(Math.min(Math.max(command.price, 0), MOST_PRICE)),
  displayRules: command.displayRules,
})

export const readPrice = (typed: string): number => (/^\d*$/.test(typed.trim()) ? Number(typed) : Number.NaN)

/** The author's part of the price. The platform's part is rounded down. */
export const authorShare = (price: number): number =>
  price > 0 ? price - Math.trunc((price * PLATFORM_PERCENT) / 100) : 0

export function describePrice(price: number): string {
  if (Number.isNaN(price)) return '价格要填整数'
  if (price > MOST_PRICE) return `价格最多 ${MOST_PRICE} 能量`
  if (price <= 0) return '免费分享，别人可以直接获取。'
  return `每被获取一次，平台抽 ${PLATFORM_PERCENT}%，你得到 ${authorShare(price)} 能量。`
}

export interface CommandFormState {
  readonly fields: CommandFields
  readonly submitting: boolean
  readonly errorText?: string
}

export interface CommandFormHolder {
  readonly state: Watchable<CommandFormState>
  readonly restored: RestoredWork
  change(fields: Partial<CommandFields>): void
  /** Returns whether it was submitted. */
  submit(): Promise<boolean>
  /** Call this when the sheet is closed. The result of a running submission is then shown on the page. */
  close(): void
}

/**
 * Prevents that a lost answer leads to a second publication, which would be reviewed and sold, too. Outlives the sheet,
 * as the typed text does.
 */
const publications = perUser(() => createRepeatable<string>())

const formIn = ({ key }: OpenRequest) => JSON.parse(key) as CommandForm

/** The user's newest commands come first, so the first page is enough. */
async function findPublished(sent: OpenRequest): Promise<string | undefined> {
  const form = formIn(sent)
  const { items } = await fetchMarketPage(0, { tab: 'mine', sort: 'new', keyword: '' })
  const names = ['title', 'description', 'commandName', 'commandDesc', 'commandPrompt'] as const
  return items.find((known) => known.price === form.price && names.every((name) => known[name] === form[name].trim()))
    ?.id
}

function publish(form: CommandForm): Promise<string> {
  const change = async (id: string) => {
    await updateMarketCommand(id, form)
    return id
  }
  return publications.save(JSON.stringify(form), change, () => publishMarketCommand(form), findPublished)
}

/** The form for a new command, or for changing the given one. The typed text is kept until it is submitted. */
export function createCommandForm(command?: MarketCommand): CommandFormHolder {
  const place = `market command ${command?.id ?? 'new'}`
  const unsaved = unsavedTexts.read(place)
  const { sent, ...written } = JSON.parse(unsaved ?? '{}') as Partial<CommandFields> & { sent?: OpenRequest }
  const state = stateHolder<CommandFormState>({
    fields: { ...(command ? fieldsOf(command) : EMPTY), ...written },
    submitting: false,
  })
  const keep = () => {
    const open = command ? undefined : publications.findOpen()
    unsavedTexts.keep(place, JSON.stringify({ ...state.get().fields, sent: open }))
  }
  if (!command) publications.onChange(keep)
  if (sent && !publications.findOpen())
    publications.resume(sent, () => publishMarketCommand(formIn(sent)), findPublished)
  const giveUp = () => {
    unsavedTexts.drop(place)
    if (command) state.patch({ fields: fieldsOf(command) })
  }
  const restored = createRestoredWork(command && unsaved ? giveUp : undefined)
  const fallback = command ? '保存失败' : '发布失败'
  let isClosed = false
  const readForm = (): CommandForm => {
    const { fields } = state.get()
    return { ...fields, price: readPrice(fields.price) }
  }

  /**
   * The last command may have arrived after all, or be still on its way. The form is locked until that is clear, and
   * then emptied, so that the user doesn't write a new command over the old text.
   */
  async function clearArrived() {
    state.patch({ submitting: true })
    const made = await publications.settle('').catch(() => undefined)
    if (!made) return state.patch({ submitting: false })
    unsavedTexts.drop(place)
    state.set({ fields: EMPTY, submitting: false })
    showSnack('上次写的指令已经提交审核')
  }
  if (!command && publications.findOpen()?.key === JSON.stringify(readForm())) void clearArrived()

  return {
    state,
    restored,
    change(fields) {
      state.patch({ fields: { ...state.get().fields, ...fields } })
      keep()
    },
    async submit() {
      const form = readForm()
      if (state.get().submitting) return false
      if (!(form.price <= MOST_PRICE)) {
        state.patch({ errorText: describePrice(form.price) })
        return false
      }
      state.patch({ submitting: true, errorText: undefined })
      try {
        await (command ? updateMarketCommand(command.id, form) : publish(form))
        unsavedTexts.drop(place)
        if (isClosed) showSnack(SUBMITTED)
        return true
      } catch (error) {
        state.patch({ submitting: false })
        tellFailure(error, fallback, isClosed ? undefined : (errorText) => state.patch({ errorText }))
        return false
      }
    },
    close() {
      isClosed = true
    },
  }
}
