import { isFailureTold } from '@/core/api'
import { type StateHolder, stateHolder, type Watchable } from '@/core/holders'
import { isCommentsClosed } from '@/core/refusals'
import { haptic } from '@/platform/phone'
import { fetchActiveRedPacket } from '@/shared/comments/api'
import { energyOverview } from '@/shared/energy'
import { changeSurely, isRefusal, outboxFor } from '@/shared/outbox'
import { type RedPacketDraft, sendRedPacket } from './api'

const packets = outboxFor('red packet', { endsWithRefusal: true })

export interface RedPacketFields {
  readonly amount: string
  readonly count: string
  readonly mode: RedPacketDraft['mode']
  readonly minChatCount: string
  readonly blessing: string
}

export const EMPTY_PACKET: RedPacketFields = { amount: '', count: '', mode: 'RANDOM', minChatCount: '', blessing: '' }

const readWholeNumber = (text: string) => (/^\d*$/.test(text.trim()) ? Number(text) : Number.NaN)

/** Returns an error message or an empty text. An unknown balance isn't an error, because the service checks it, too. */
export function validateRedPacket(draft: RedPacketDraft, balance = Number.POSITIVE_INFINITY): string {
  const { amount, count, minChatCount } = draft
  if (Number.isNaN(amount + count + minChatCount)) return '金额、个数和句数都要填整数'
  if (amount < 1) return '请填写红包总金额'
  if (count < 1) return '请填写红包个数'
  if (amount < count) return '红包个数不能超过总金额，每个至少 1 铜币'
  return balance < amount ? '铜币余额不足' : ''
}

export function createRedPacketForm(
  agentId: string,
  balance: number | undefined,
  fields: StateHolder<RedPacketFields> = stateHolder(EMPTY_PACKET),
) {
  const state = stateHolder({ sending: false, errorText: '' })
  let running: Promise<boolean> | undefined
  let isClosed = false

  function explain(error: unknown): string {
    isClosed ||= isCommentsClosed(error)
    if (isClosed) return '作者已关闭评论区'
    if (isFailureTold(error)) return ''
    if (!isRefusal(error)) return '没等到回应，红包可能已经发出。再点一次不会重复扣铜币'
    return (error instanceof Error && error.message) || '红包发送失败'
  }

  /**
   * Finds out whether a red packet was sent, after a lost answer. There can only be one active red packet, and there
   * was none before, so it is enough to compare the numbers.
   */
  async function wasSent({ amount, count }: RedPacketDraft): Promise<boolean> {
    const active = await fetchActiveRedPacket(agentId)
    return active?.totalAmount === amount && active.totalCount === count
  }

  async function deliver(draft: RedPacketDraft): Promise<boolean> {
    const entry = { place: agentId, key: JSON.stringify(draft) }
    const send = () => packets.send(entry, ({ id }) => sendRedPacket(agentId, draft, id))
    const look = async () => {
      if (!(await wasSent(draft))) return false
      // it has arrived. Sending the same values again later must create a new red packet
      for (const { id, place, key } of packets.state.get())
        if (place === entry.place && key === entry.key) void packets.settle(id)
      return true
    }
    try {
      await changeSurely(send, look)
      return true
    } catch (error) {
      state.patch({ errorText: explain(error) })
      return false
    } finally {
      state.patch({ sending: false })
      void energyOverview.refresh()
    }
  }

  return {
    fields: fields as Watchable<RedPacketFields>,
    state: state as Watchable<{ readonly sending: boolean; readonly errorText: string }>,
    balance,
    /**
     * Whether the last attempt succeeded, which may become clear after the sheet was closed. Undefined without an
     * attempt.
     */
    outcome: () => running,
    isClosed: () => isClosed,
    fill(change: Partial<RedPacketFields>) {
      fields.patch(change)
      state.patch({ errorText: '' })
    },

    /** Returns whether the red packet was sent. */
    async send(): Promise<boolean> {
      if (state.get().sending) return false
      const { amount, count, mode, minChatCount, blessing } = fields.get()
      const draft = {
        amount: readWholeNumber(amount),
        count: readWholeNumber(count),
        mode,
        minChatCount: readWholeNumber(minChatCount),
        blessing: blessing.trim(),
      }
      const errorText = validateRedPacket(draft, balance)
      if (errorText) {
        state.patch({ errorText })
        return false
      }
      haptic('medium')
      state.patch({ sending: true, errorText: '' })
      running = deliver(draft)
      return running
    },
  }
}
