import { isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { isOffline } from '@/platform/network'
import { haptic } from '@/platform/phone'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isRefusal, outboxFor, setSurely } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { askToPart, type CoupleQuestion, sendCoupleAction } from './api'
import { createCoupleAnswers } from './coupleAnswers'

const attentions = outboxFor('couple', { endsWithRefusal: true })

export interface CoupleTalk {
  /** The agent is answering. */
  readonly busy: boolean
  /** The agent is deciding whether to end the relationship. */
  readonly isParting: boolean
  /** The agent's last reply. */
  readonly reply: string | undefined
}

const QUIET: CoupleTalk = { busy: false, isParting: false, reply: undefined }

function tell(error: unknown, refusal: string) {
  if (tellEnergyShortage(error)) return
  if (isRefusal(error) || isOffline()) tellFailure(error, refusal)
  else if (!isFailureTold(error)) showSnack('没等到回应，ta 可能已经收到了。再发一次不会重复', { error: true })
}

function createCoupleTalk(agentId: string) {
  const state = stateHolder(QUIET)
  const answers = createCoupleAnswers(agentId)

  /** A repeat after a lost answer has the same id, also at the next tap, so that the user only pays once. */
  const send = <T>(key: string, request: (requestId: string) => Promise<T>): Promise<T> =>
    setSurely(() => attentions.send({ place: agentId, key }, ({ id }) => request(id)))

  /** Returns whether the agent has received it. */
  async function attend(run: () => Promise<string>, silence: string, refusal: string): Promise<boolean> {
    if (state.get().busy) return false
    state.patch({ busy: true, reply: undefined })
    try {
      state.patch({ reply: (await run()) || silence })
      return true
    } catch (error) {
      tell(error, refusal)
      return false
    } finally {
      state.patch({ busy: false })
    }
  }

  return {
    state: state as Watchable<CoupleTalk>,
    answers,
    /** Removes the last reply. A reply that is still being written will be shown when the user returns. */
    leave() {
      if (!state.get().busy) state.patch({ reply: undefined })
    },

    act(code: string, label: string): Promise<boolean> {
      if (!state.get().busy) haptic('light')
      const run = () => send(code, (id) => sendCoupleAction(agentId, code, id))
      return attend(run, `（ta 收到了你的${label}）`, '互动失败，请稍后重试')
    },
    answer: (question: CoupleQuestion): Promise<boolean> =>
      attend(() => answers.send(question), '（ta 看到了你的回答）', '回答失败，请稍后重试'),

    /**
     * Returns the relationship after the agent's decision, undefined if the answer doesn't contain it, or false if the
     * request has failed.
     */
    async part() {
      if (state.get().isParting) return false
      state.patch({ isParting: true })
      try {
        return await send('part', (id) => askToPart(agentId, `rom_end_${id}`))
      } catch (error) {
        tell(error, '解除关系申请发送失败，请稍后重试')
        return false
      } finally {
        state.patch({ isParting: false })
      }
    },
  }
}

/** One for each agent. They outlive the page, so that a reply also arrives after the user has left. */
export const coupleTalks = perUser(() => {
  const talks = new Map<string, ReturnType<typeof createCoupleTalk>>()
  return {
    of(agentId: string) {
      const talk = talks.get(agentId) ?? createCoupleTalk(agentId)
      talks.set(agentId, talk)
      return talk
    },
  }
})
