/*
 * Shows two switches for how agents write, for brackets and for voice messages. Both save through
 * the shared `replyStyle`, and a change names only the field that was switched. If the style can't
 * be read, the switches still work with assumed values, and a note under the card offers to read
 * it again.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { usePage } from '@/core/router'
import styles from './ReplySections.module.css'
import { type ReplyStyle, readReplyStyle } from './replyRecords'
import { replyStyle } from './replyStyle'
import { PhoneSwitchRow, ReadAgainButton, SettingsSection } from './SettingsPieces'
import { changeSetting } from './settingsMessages'

/** How agents write in the messenger. */
export function ReplyStyleSection() {
  const page = usePage()
  const { value, loading } = useLoaded(replyStyle)
  const isSaving = useHolder(replyStyle.isSaving)
  // Without a value both fields are true, because `readReplyStyle` takes an absent flag as on. The
  // note in the footer tells the user so.
  const { bracketNarrationEnabled, agentVoiceEnabled } = value ?? readReplyStyle(undefined)
  // A first load hides the switches behind spinners, but reading again with a known value doesn't.
  // A save makes both switches busy, not only the tapped one.
  const isBusy = isSaving || (loading && !value)
  const change = (fields: Partial<ReplyStyle>, done: string, failed: string) => {
    // Asks the holder and not the rendered `isSaving`, which may be out of date if a second tap
    // comes before the next render.
    if (!replyStyle.isSaving.get()) void changeSetting(page, () => replyStyle.change(fields), { done, failed })
  }
  return (
    <SettingsSection
      title="聊天表现"
      footer={
        !value &&
        !loading && (
          <p className={styles.note}>
            回复样式读取失败，当前暂按开启显示
            <ReadAgainButton label="重新读取" onTap={() => void replyStyle.refresh()} />
          </p>
        )
      }
    >
      <PhoneSwitchRow
        icon="format_quote"
        tile={['#ffb340', '#ff8a00']}
        title="括号描写"
        subtitle={bracketNarrationEnabled ? '智能体会按语境加入动作与心理描写' : '仅显示智能体真正说出口的文字'}
        value={bracketNarrationEnabled}
        isBusy={isBusy}
        onChange={(next) =>
          change(
            { bracketNarrationEnabled: next },
            next ? '括号描写已开启' : '已切换为纯对话',
            '回复样式保存失败，请稍后重试',
          )
        }
        testId="bracket-narration-switch"
      />
      <PhoneSwitchRow
        icon="graphic_eq"
        tile={['#ff7a9c', '#ff375f']}
        title="智能体语音"
        subtitle={agentVoiceEnabled ? '智能体可按语境发送语音消息' : '智能体不会发送语音消息'}
        value={agentVoiceEnabled}
        isBusy={isBusy}
        onChange={(next) =>
          change(
            { agentVoiceEnabled: next },
            next ? '智能体语音已开启' : '智能体将只发送文字',
            '语音设置保存失败，请稍后重试',
          )
        }
        testId="agent-voice-switch"
      />
    </SettingsSection>
  )
}
