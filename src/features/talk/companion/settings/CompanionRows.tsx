import { useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { SettingLinkRow, SettingSwitchRow, SettingsSectionTitle } from '@/ui/SettingRows'
import { openGreetingSettings, openProactiveSettings } from '../sheets'
import { createCompanionRows } from './companionRows'
import { describeGreetings } from './companionSetting'
import { proactiveSummary } from './proactiveSetting'

interface CompanionRowsProps {
  agentId: string
  /** The agent's name in this chat. */
  agentName: string
}

/** The section "陪伴" of a chat's drawer. */
export function CompanionRows({ agentId, agentName }: CompanionRowsProps) {
  const [rows] = useState(() => createCompanionRows(agentId))
  const { companion, proactive, loading, saving, loadError } = useHolder(rows.state)
  useEffect(() => void rows.load(), [rows])
  const name = agentName.trim() || 'ta'

  /** The subtitle of a row. `retry` is added to an error if a tap loads the settings again. */
  const describe = (text: string | undefined, retry = '') =>
    loading || (!text && !loadError) ? '正在读取…' : loadError ? loadError + retry : (text ?? '')
  const isReady = !loading && !loadError
  const time = companion?.realTime ? '已开启 · ta 知道现在的日期、星期和几点' : '已关闭 · ta 不清楚现实中的时间'
  return (
    <>
      <SettingsSectionTitle title="陪伴" />
      <SettingSwitchRow
        icon="schedule"
        title="让 ta 知道现在的时间"
        subtitle={describe(companion && time)}
        value={companion?.realTime ?? false}
        onChange={isReady && companion && !saving ? (knowsTime) => void rows.setRealTime(knowsTime) : undefined}
        testId="companion-real-time"
      />
      <SettingLinkRow
        icon="mark_chat_unread_outlined"
        title="主动消息"
        subtitle={describe(proactive && proactiveSummary(proactive), '，点按重试')}
        onTap={() => {
          if (!isReady || !proactive) return void rows.load()
          void openProactiveSettings({
            agentId,
            agentName: name,
            setting: proactive,
            onSaved: (saved) => rows.take({ proactive: saved }),
          })
        }}
        testId="companion-proactive"
      />
      <SettingLinkRow
        icon="bedtime"
        title="定时早安晚安"
        subtitle={describe(companion && describeGreetings(companion), '，点按重试')}
        onTap={() => {
          if (!isReady || !companion) return void rows.load()
          void openGreetingSettings({
            agentId,
            agentName: name,
            scope: 'ORDINARY',
            setting: companion,
            onSaved: (saved) => rows.take({ companion: saved }),
          })
        }}
        testId="companion-greetings"
      />
    </>
  )
}
