import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { startReleaseAgent } from './release'

/** Offers what only the agent's author can do. */
export async function openManagementSheet(page: Page, detail: AgentDetail): Promise<void> {
  haptic('selection')
  const wantsRelease = await showAppSheet<boolean>(({ close }) => (
    <AppBottomSheet
      floating
      title="智能体管理"
      subtitle="你可以在这里管理当前智能体的归属状态。"
      padding="4px 16px 16px"
    >
      <MenuGroupCard>
        <MenuRow
          icon="logout"
          color="var(--error)"
          fill="var(--error-tint)"
          title="释放智能体"
          danger
          onTap={() => close(true)}
        />
      </MenuGroupCard>
    </AppBottomSheet>
  ))
  if (wantsRelease && page.alive) await startReleaseAgent(page, detail)
}
