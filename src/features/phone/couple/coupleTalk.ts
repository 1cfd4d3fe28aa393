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
  /** It decides whether the two part. */
  readonly isParting: boolean
  /** What it has said last. */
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

  /** Paid once: a lost answer is asked for again under the same id, now or at the next tap. */
  const send = <T>(key: string, request: (requestId: string) => Promise<T>): Promise<T> =>
    setSurely(() => attentions.send({ place: agentId, key }, ({ id }) => request(id)))

  /** True when the agent has it. */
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
    /** Whoever comes back finds what they were still waiting for, and nothing older. */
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

    /** What the agent has decided, if it says so; false when nobody knows. */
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

/** By agent. It outlives the page: the answer comes all the same when that is left. */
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
