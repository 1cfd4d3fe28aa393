/*
 * Puts together the settings page for the chat with one agent, with a report button in the footer.
 * Two holders made for this page carry the state: one for the chat and friendship, one for what
 * the agent does by itself, and the row components read from them. The groups of rows appear only
 * if there is an agent id. The note in the middle divides them, so a setting that also affects
 * other chats belongs below it.
 */
import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { useEndOfFriendship } from '@/shared/microChat/useEndOfFriendship'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { TextButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { MenuGroupCard } from '@/ui/MenuRows'
import { PageFrame } from '@/ui/PageFrame'
import { reportAgent } from './api'
import { CompanyRows } from './CompanyRows'
import { createCompany } from './company'
import styles from './FriendChatSettingsPage.module.css'
import { nameOf } from './friendChat'
import { createFriendSettings } from './friendSettings'
import { HeaderCard } from './HeaderCard'
import { ChatRows, EndingRows, PersonaRows, SharedRows } from './SettingRows'
import { companyQuestions } from './sheets/companyQuestions'
import { openReportAgentSheet } from './sheets/ReportAgentSheet'

export default function FriendChatSettingsPage({ agentId }: ScreenProps<'/dezIVFriendSetting'>) {
  // The page is handed in so that long steps, such as picking a picture, can check whether it is
  // still alive before they go on.
  const settings = usePageHolder((page) => createFriendSettings(page, agentId))
  useEndOfFriendship(settings.endWithFriendship)
  // The questions to the user are passed in, which keeps the sheets out of the logic in
  // `createCompany`.
  const company = usePageHolder(() => createCompany(agentId, companyQuestions))
  // The remark wins over the agent's own name, so the report sheet and the rows call the agent
  // what the user calls it.
  const name = useHolder(settings.state, ({ chat }) => nameOf(chat))
  async function report() {
    const isReported = await openReportAgentSheet({
      agentId,
      name,
      // `reportAgent` rejects if the answer has no report id, so whoever calls `submit` has to
      // handle a failure as well as a success.
      submit: (reasonCode, description) => reportAgent(agentId, { reasonCode, description }),
    })
    // A sheet that ends without a report gives no thanks.
    if (isReported) showToast('举报已提交，我们会尽快处理')
  }
  return (
    <SecureScreenGuard agentId={agentId} kind="SIM_QQ">
      <PageFrame
        title="聊天设置"
        testId="friend-settings"
        footer={
          <div className={styles.footer}>
            <TextButton label="举报" icon="outlined_flag" color="var(--error)" onTap={() => void report()} />
          </div>
        }
      >
        <div className={styles.cards}>
          <HeaderCard settings={settings} />
          {agentId && (
            <MenuGroupCard>
              <ChatRows settings={settings} />
              <CompanyRows company={company} agentId={agentId} name={name} />
              <PersonaRows settings={settings} />
            </MenuGroupCard>
          )}
          {/* This is only true for the settings above. */}
          <p className={styles.note}>
            <Icon name="info_outlined" size={17} />
            这些设置只会影响当前智能体聊天，不会影响其他好友或群聊。
          </p>
          {agentId && (
            <MenuGroupCard>
              <SharedRows settings={settings} />
              <EndingRows settings={settings} />
            </MenuGroupCard>
          )}
        </div>
      </PageFrame>
    </SecureScreenGuard>
  )
}
