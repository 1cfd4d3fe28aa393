/*
 * Flips an agent's pin through a sheet with a single row, sends the flipped value to the service
 * and then reloads the shared agent list. A failed request ends in a toast and leaves that list as
 * it was.
 */
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type MyAgentSummary, ownAgents } from '@/shared/agents'
import { showToast, tellFailure } from '@/ui/feedback'
import { MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { setProfilePin } from './api'

type Agent = Pick<MyAgentSummary, 'agentId' | 'agentName' | 'pinned'>

function askForPin({ agentName, pinned }: Agent): Promise<boolean | undefined> {
  return showAppSheet<boolean>(({ close }) => (
    <AppBottomSheet title={agentName} padding="0 8px 16px">
      <MenuRow
        icon={pinned ? 'push_pin_outlined' : 'push_pin'}
        title={pinned ? '取消置顶' : '置顶到主页'}
        subtitle={pinned ? '恢复按创建时间排' : '排在「我的智能体」最前面，别人看你主页时也在最前面'}
        testId="my-agent-pin"
        end={null}
        onTap={() => close(true)}
      />
    </AppBottomSheet>
  ))
}

/** Lets the user pin or unpin an agent after a long press. */
export async function offerProfilePin(page: Pick<Page, 'alive'>, agent: Agent, ask = askForPin): Promise<void> {
  haptic('medium')
  // An undefined answer means that nothing was chosen. The page may also have gone while the sheet
  // was open, and then nothing is sent either.
  if (!(await ask(agent)) || !page.alive) return
  const isWanted = !agent.pinned
  try {
    await setProfilePin(agent.agentId, isWanted)
    showToast(isWanted ? '已置顶' : '已取消置顶')
    // Not awaited, so the toast can appear before the list has its new order.
    void ownAgents.refresh()
  } catch (error) {
    tellFailure(error, '操作失败，请稍后重试', showToast)
  }
}
