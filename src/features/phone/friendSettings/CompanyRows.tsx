/*
 * Draws the menu rows for the agent's proactive messages, its knowledge of the time and its
 * greetings. The values come from two separately loaded settings of `company`, so one can fail
 * while the other stays usable. A row whose setting is absent doesn't change anything when tapped
 * but loads the setting again. Changes go through `company`, which puts the saved setting back
 * into the same state that these rows watch.
 */
import { apiErrorTextOr } from '@/core/api'
import { type AsyncState, useHolder, useLoaded } from '@/core/holders'
import { describeGreetings, openGreetingSettings } from '@/features/talk/companion'
import { MenuRow, MenuSwitchRow } from '@/ui/MenuRows'
import type { Company } from './company'
import { tint } from './tint'

/** The subtitle of a row: the current setting, or why it isn't available. */
function describe<T>({ value, loading, error }: AsyncState<T>, text: (value: T) => string, failure: string): string {
  // A known value comes before loading and errors, so a failed reload doesn't replace a setting
  // that is already shown.
  if (value !== undefined) return text(value)
  // Reached only without a value. The text ends with an invitation to tap because the rows'
  // handlers then refresh.
  return loading ? '正在读取设置...' : `${apiErrorTextOr(error, failure)}，点按重试`
}

interface CompanyRowsProps {
  company: Company
  agentId: string
  name: string
}

/** Settings for what the agent does by itself. */
export function CompanyRows({ company, agentId, name }: CompanyRowsProps) {
  const proactive = useLoaded(company.proactive)
  const companion = useLoaded(company.companion)
  // Kept apart from loading, so a row can be busy with a save while its old value stays visible.
  const saving = useHolder(company.saving)
  // An unknown setting shows as off. The handler therefore tests `proactive.value` and not this
  // flag, or a tap on an unloaded row would be taken for switching on.
  const isOn = proactive.value?.enabled ?? false
  const knowsTime = companion.value?.realTime ?? false
  // Held in a constant so that the check in the tap handler also narrows the type for the call
  // that opens the settings.
  const greetings = companion.value
  return (
    <>
      <MenuSwitchRow
        icon="mark_chat_unread_outlined"
        {...tint('#07c160')}
        title="智能体主动消息"
        subtitle={describe(
          proactive,
          ({ enabled, frequencyLabel, energyPerMessage }) =>
            enabled ? `${frequencyLabel} · ${energyPerMessage} 能量/次` : '关闭 · 开启后由智能体主动联系你',
          '主动消息设置暂不可用',
        )}
        value={isOn}
        busy={proactive.loading || saving.proactive}
        testId="friend-proactive"
        onChange={(enabled) => void (proactive.value ? company.switchProactive(enabled) : company.proactive.refresh())}
      />
      {proactive.value?.enabled && (
        <MenuRow
          icon="schedule"
          {...tint('#5b8def')}
          title="主动消息频率"
          subtitle={`${proactive.value.frequencyLabel}${proactive.value.nextSendTime ? ' · 已安排下一次' : ''}`}
          busy={saving.proactive}
          testId="friend-frequency"
          onTap={() => void company.changeFrequency()}
        />
      )}
      <MenuSwitchRow
        icon="access_time"
        {...tint('#f3ae49')}
        title="让ta知道现在的时间"
        subtitle={describe(
          companion,
          ({ realTime }) => (realTime ? '已开启 · ta 知道现在的日期、星期和几点' : '已关闭 · ta 不清楚现实中的时间'),
          '设置暂不可用',
        )}
        value={knowsTime}
        busy={companion.loading || saving.companion}
        testId="friend-time"
        onChange={(value) => void (greetings ? company.switchTime(value) : company.companion.refresh())}
      />
      <MenuRow
        icon="bedtime"
        {...tint('#7c8ea3')}
        title="定时早安晚安"
        subtitle={describe(companion, describeGreetings, '设置暂不可用')}
        busy={companion.loading}
        testId="friend-greetings"
        onTap={() => {
          // There is nothing to edit yet, so the tap serves as the retry that the subtitle offers.
          if (!greetings) return void company.companion.refresh()
          // The greetings belong to the same setting as the time switch, so storing the saved
          // result here updates both rows.
          const onSaved = company.companion.set
          void openGreetingSettings({ agentId, agentName: name, scope: 'SIM', setting: greetings, onSaved })
        }}
      />
    </>
  )
}
