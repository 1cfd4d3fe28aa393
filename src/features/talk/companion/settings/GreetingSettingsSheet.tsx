import { useHolder } from '@/core/holders'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { pickTime } from '@/ui/form/TimePicker'
import { showAppSheet } from '@/ui/sheets'
import { createGreetings, type Greeting, type GreetingsInput } from './greetings'
import { GreetingTimeRow, SheetNote } from './pieces'

export interface GreetingSettingsInput extends GreetingsInput {
  agentName: string
}

const ROWS = [
  { greeting: 'morning', icon: 'light_mode', label: '早安' },
  { greeting: 'night', icon: 'bedtime', label: '晚安' },
] as const

interface GreetingSheetProps {
  greetings: ReturnType<typeof createGreetings>
  agentName: string
  onClose: () => void
}

function GreetingSettingsSheet({ greetings, agentName, onClose }: GreetingSheetProps) {
  const { setting, saving, errorText } = useHolder(greetings.state)

  const pickGreetingTime = async (greeting: Greeting, label: string) => {
    const time = await pickTime({ title: `每天几点说${label}`, time: setting[`${greeting}Time`] })
    if (time) await greetings.setTime(greeting, time)
  }
  return (
    <FormSheet icon="schedule" title="定时早安晚安" onClose={onClose} testId="greeting-settings">
      <SheetNote
        text={`到点由${agentName}主动发来一句问候，和平时的消息一样出现在聊天里。每条 ${setting.energyPerGreeting} 能量，能量不够那天就不发。`}
      />
      {ROWS.map(({ greeting, icon, label }) => (
        <GreetingTimeRow
          key={greeting}
          icon={icon}
          label={label}
          time={setting[`${greeting}Time`]}
          enabled={setting[`${greeting}Enabled`]}
          savingThis={saving === greeting}
          savingAny={saving !== undefined}
          onToggle={(enabled) => void greetings.setEnabled(greeting, enabled)}
          onPickTime={() => void pickGreetingTime(greeting, label)}
          testId={`companion-${greeting}`}
        />
      ))}
      <SheetNote text="点时间可以修改，可选 05:00～23:30" />
      <FormErrorBanner message={errorText} />
    </FormSheet>
  )
}

export function openGreetingSettings({ agentName, ...input }: GreetingSettingsInput) {
  const greetings = createGreetings(input)
  return showAppSheet(({ close }) => (
    <GreetingSettingsSheet greetings={greetings} agentName={agentName} onClose={close} />
  )).finally(greetings.close)
}
