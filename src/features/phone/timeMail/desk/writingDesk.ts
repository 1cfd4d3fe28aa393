import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { writeChinaTime } from '@/core/chinaTime'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, parseJson, readRawText, readText } from '@/core/json'
import type { Page } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { energyOverview } from '@/shared/energy'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { keepWork } from '@/shared/keptWork'
import { forSameUser, isRefusal } from '@/shared/outbox'
import { showSnack, showToast } from '@/ui/feedback'
import { countGraphemes } from '@/ui/text/graphemes'
import { fetchTimeMailHome, type LetterToSend } from '../api'
import { DELIVERIES, DELIVERY_CODES, type DeliveryCode, deliveryMoment } from '../deliveries'
import { isScheduled, type TimeMailLetter } from '../letter'
import { type LetterCosts, letterCosts, type TimeMailFriend, type TimeMailHome } from '../postOffice'
import { awaitOthers, findArrived, sendOnce } from './sending'

export const LONGEST_LETTER = 2000
export const LONGEST_TITLE = 40

export interface LetterDraft extends Omit<LetterToSend, 'scheduledAt' | 'maxAcceptedCost'> {
  readonly delivery: DeliveryCode
}

const EMPTY: LetterDraft = {
  agentId: '',
  subject: '',
  body: '',
  paperCode: 'PLAIN_IVORY',
  stampCode: 'STAR',
  delivery: 'NOW',
  isReplyRequested: true,
}

/** What the user confirms before paying for a letter. */
export interface Posting {
  readonly recipient: TimeMailFriend
  readonly draft: LetterDraft
  readonly moment: Date
  readonly costs: LetterCosts
}

interface DeskDialogs {
  confirmPosting(posting: Posting): Promise<boolean>
  /** Asks whether to send this letter, too, because an earlier version has already been sent. */
  askAnother(): Promise<boolean>
  /** Closes the page after the letter was sent. */
  leave(page: Pick<Page, 'close'>, sent?: TimeMailLetter): void
}

/** The last request. A new desk waits for its end, so that it doesn't restore a letter that is being sent. */
let sending: Promise<unknown> = Promise.resolve()

/** Puts the restored text before what was typed meanwhile. */
const joinDrafts = (old: LetterDraft, now: LetterDraft): LetterDraft => ({
  ...old,
  subject: now.subject || old.subject,
  body: [old.body, now.body].filter(Boolean).join('\n'),
  agentId: now.agentId || old.agentId,
})

function readDraft(text: string): LetterDraft {
  const kept = asJsonObject(parseJson(text)) ?? {}
  const delivery = DELIVERY_CODES.find((code) => code === kept.delivery) ?? EMPTY.delivery
  return {
    agentId: readText(kept.agentId),
    subject: readRawText(kept.subject),
    body: readRawText(kept.body),
    paperCode: readText(kept.paperCode, EMPTY.paperCode),
    stampCode: readText(kept.stampCode, EMPTY.stampCode),
    delivery,
    isReplyRequested: kept.isReplyRequested !== false,
  }
}

/** The letter is stored on the device until the service has received it. */
export function createWritingDesk(
  page: Pick<Page, 'alive' | 'onClose' | 'close'>,
  given: TimeMailHome | undefined,
  dialogs: DeskDialogs,
) {
  const draft = stateHolder(EMPTY)
  const isSending = stateHolder(false)
  const home = asyncHolder(fetchTimeMailHome)
  const say = (text: string) => showToast(text, { place: 'centre' })

  /**
   * The stored letter, until it is clear whether it was already sent. It stays stored if the user leaves before that.
   */
  let returning: LetterDraft | undefined
  const kept = keepWork(page, {
    name: () => 'letter',
    state: draft,
    write() {
      const now = returning ? joinDrafts(returning, draft.get()) : draft.get()
      return now.subject || now.body ? JSON.stringify(now) : undefined
    },
  })

  /** Selects the recipient if there is only one friend, and replaces choices that are no longer offered. */
  function applyDefaults() {
    const { value } = home.state.get()
    if (!value) return
    const { agentId, paperCode, stampCode, delivery } = draft.get()
    const [first] = value.friends
    const isFriend = value.friends.some(({ id }) => id === agentId)
    const choose = (items: TimeMailHome['papers'], chosen: string) =>
      items.some(({ code }) => code === chosen) ? chosen : (items[0]?.code ?? chosen)
    draft.patch({
      agentId: isFriend ? agentId : value.friends.length === 1 && first ? first.id : '',
      paperCode: choose(value.papers, paperCode),
      stampCode: choose(value.stamps, stampCode),
      delivery: DELIVERIES[delivery].days <= value.maxScheduleDays ? delivery : 'NOW',
    })
  }

  async function restore() {
    await sending
    const stored = await kept.start()
    if (!stored || !page.alive) return
    const old = readDraft(stored)
    returning = old
    // only look for this version now: earlier ones are looked for when the user sends the letter
    const isOld = ({ agentId, body }: Pick<LetterDraft, 'agentId' | 'body'>) =>
      agentId === old.agentId && body === old.body.trim()
    const arrived = await findArrived(isOld).catch(() => [])
    if (arrived.length > 0) {
      returning = undefined
      await kept.update()
      return showSnack('上次那封信已经寄出')
    }
    if (!page.alive) return
    returning = undefined
    draft.set((now) => joinDrafts(old, now))
    applyDefaults()
    showSnack('已恢复上次没寄出的信')
  }

  /** Returns why the letter can't be sent, or undefined if it can. */
  function findFault(recipient: TimeMailFriend | undefined, body: string): string | undefined {
    if (!home.state.get().value) return '邮局信息还没有加载完成'
    if (!recipient) return '先选择一位收件人'
    if (!body) return '信里还没有写下内容'
    return countGraphemes(body) > LONGEST_LETTER ? `一封信最多写${LONGEST_LETTER}字` : undefined
  }

  /**
   * Returns whether to send the letter. It may already have been sent without an answer, or an earlier version of it.
   */
  async function isWanted(letter: LetterDraft): Promise<boolean> {
    const { agentId, subject, body } = letter
    let arrived = await findArrived()
    if (arrived.length === 0) {
      await awaitOthers(letter)
      arrived = await findArrived()
    }
    if (arrived.some((sent) => sent.agentId === agentId && sent.subject === subject && sent.body === body)) {
      await kept.forget()
      say('信件已经寄出')
      if (page.alive) dialogs.leave(page)
      return false
    }
    if (arrived.length === 0) return true
    // load the prices again, because the paper may have been bought with the earlier letter
    const [isSure] = await Promise.all([dialogs.askAnother(), home.refresh()])
    return isSure
  }

  async function post({ draft: letter, costs, moment }: Posting) {
    const delivery = sendOnce(
      {
        ...letter,
        scheduledAt: writeChinaTime(moment),
        maxAcceptedCost: costs.total,
      },
      letter.delivery,
    )
    sending = delivery.then(kept.forget, () => {})
    try {
      const sent = await forSameUser(delivery)
      say(isScheduled(sent) ? '信件已交给未来邮差' : '信件已经寄出')
      if (page.alive) dialogs.leave(page, sent)
    } catch (error) {
      if (isFailureTold(error)) return
      const reason = isRefusal(error)
        ? apiErrorTextOr(error, '信件寄出失败')
        : '没等到回应，信可能已经寄出。再寄一次不会重复扣费'
      if (!page.alive) showSnack(isRefusal(error) ? `信没有寄出，还留在写信台：${reason}` : `信还留在写信台：${reason}`)
      else if (!tellEnergyShortage(error)) say(reason)
      // the service may have refused the letter because a price has changed, so load the prices before the next try
      if (isRefusal(error) && page.alive) await home.refresh()
    } finally {
      void energyOverview.refresh()
    }
  }

  home.state.watch(({ loading }) => !loading && applyDefaults())
  if (given) home.set(given)
  else void home.refresh()
  void restore()

  return {
    draft: draft as Watchable<LetterDraft>,
    isSending: isSending as Watchable<boolean>,
    home,
    write: draft.patch,

    async send() {
      if (isSending.get()) return
      const { value } = home.state.get()
      const now = draft.get()
      const letter = { ...now, subject: now.subject.trim(), body: now.body.trim() }
      const recipient = value?.friends.find(({ id }) => id === letter.agentId)
      const fault = findFault(recipient, letter.body)
      if (fault || !value || !recipient) return say(fault ?? '')
      isSending.set(true)
      try {
        const wanted = await isWanted(letter).catch(() => undefined)
        if (wanted === undefined) return say('暂时查不到上一封信是否寄出，请稍后再试')
        if (!wanted || !page.alive) return
        const costs = letterCosts(home.state.get().value ?? value, letter.paperCode, letter.stampCode)
        const posting = {
          recipient,
          draft: letter,
          costs,
          moment: deliveryMoment(letter.delivery, new Date(serviceTime())),
        }
        if ((await dialogs.confirmPosting(posting)) && page.alive) await post(posting)
      } finally {
        isSending.set(false)
      }
    },
  }
}

export type WritingDesk = ReturnType<typeof createWritingDesk>
