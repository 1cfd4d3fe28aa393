import { ApiException } from '@/core/api'
import { pickInt } from '@/core/fields'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, readInt } from '@/core/json'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { energyOverview } from '@/shared/energy'
import { outboxFor } from '@/shared/outbox'
import { createWriting } from '@/shared/paidTasks/writtenPiece'
import { aiPricing } from '@/shared/pricing'
import { showSnack } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import {
  fetchCurrentInspectionTask,
  fetchInspectionTask,
  fetchLatestSnapshot,
  fetchSnapshot,
  submitInspection,
} from './api'
import { type InspectionTask, inspectionFailureText } from './inspectionTask'
import type { PhoneInspectionApp } from './phoneApps'
import type { PhoneSnapshot, SnapshotChat } from './phoneSnapshot'

const inspections = outboxFor('phoneInspection', { endsWithRefusal: true, isMeantOnce: true })

/** What is open on the phone: its home screen, an app, or a chat in the app. */
export interface PhonePlace {
  readonly app: PhoneInspectionApp | undefined
  readonly chat: SnapshotChat | undefined
}
const HOME: PhonePlace = { app: undefined, chat: undefined }

/** The refusal may contain the amounts. Otherwise the usual price and the user's balance are shown. */
async function showShortage(error: unknown): Promise<void> {
  const data = asJsonObject(error instanceof ApiException ? error.data : undefined) ?? {}
  const required = Math.max(readInt(data.requiredEnergy), 0) || aiPricing.get().phoneInspectionCost
  const told = pickInt(data, ['remainingEnergy', 'availableEnergy'])
  if (told === undefined) await energyOverview.refresh()
  const remaining = told ?? energyOverview.state.get().value?.energy
  const left = remaining === undefined ? '' : `，当前剩余 ${Math.max(remaining, 0)}`
  const wantsMore = await confirmInDialog({
    title: '能量不足',
    message: `本次需要 ${required} 能量${left}。`,
    no: '稍后再说',
    yes: '补充能量',
  })
  if (wantsMore) void router.push('/energyPage')
}

interface InspectionInputs {
  readonly agentId: string
  /** The id of the snapshot to show. If it is empty, the latest one is shown. */
  readonly resultId: string
  confirm(): Promise<boolean>
}

/** Shows what is on an agent's phone, and orders new snapshots of it. */
export function createInspection(
  page: Pick<Page, 'alive' | 'onClose'>,
  { agentId, resultId, confirm }: InspectionInputs,
) {
  const place = stateHolder<PhonePlace>(HOME)
  const writing = createWriting<InspectionTask, PhoneSnapshot>(page, {
    outbox: inspections,
    agentId,
    feature: 'phoneInspection',
    resultId,
    confirm,
    unheard: '手机快照没有开始生成',
    fetchTask: fetchInspectionTask,
    fetchCurrentTask: () => fetchCurrentInspectionTask(agentId),
    fetchPiece: fetchSnapshot,
    fetchLatest: () => fetchLatestSnapshot(agentId),
    submit: (requestId) => submitInspection(agentId, requestId),
    onOrdered: (as) =>
      showSnack(as === 'new' ? '已在后台生成，可以放心离开页面' : '已恢复正在生成的任务，不会重复扣费'),
    onWritten() {
      place.set(HOME)
      haptic('medium')
      showSnack('手机快照已生成完成')
    },
    onFailed: (task) => showSnack(inspectionFailureText(task)),
    onShortage: (error) => void showShortage(error),
  })
  return {
    ...writing,
    place: place as Watchable<PhonePlace>,
    async generate() {
      if (aiPricing.get().phoneInspectionEnabled) await writing.generate()
    },
    openApp(app: PhoneInspectionApp) {
      haptic('selection')
      place.set({ app, chat: undefined })
    },
    openChat: (chat: SnapshotChat) => place.patch({ chat }),
    /** Goes one level up. Returns false on the home screen. */
    goUp(): boolean {
      const { app, chat } = place.get()
      if (!app) return false
      place.set({ app: chat ? app : undefined, chat: undefined })
      return true
    },
  }
}

export type Inspection = ReturnType<typeof createInspection>
