import { useHolder } from '@/core/holders'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { confirmInDialog, showAppSheet } from '@/ui/sheets'
import { FrequencyOptionRow, SavedSwitch, SheetNote } from './pieces'
import styles from './pieces.module.css'
import { createProactive, type ProactiveInput } from './proactive'
import { PROACTIVE_FREQUENCIES, proactiveSummary } from './proactiveSetting'

export interface ProactiveSettingsInput extends Omit<ProactiveInput, 'confirmOn'> {
  agentName: string
}

const confirmProactiveOn = (agentName: string, price: number) =>
  confirmInDialog({
    title: '开启主动消息',
    message: `${agentName}会不时主动给你发消息。每条成功送达收取 ${price} 能量，生成失败不扣费，能量不够会自动暂停。`,
    no: '暂不开启',
    yes: '确认开启',
    filled: true,
    careful: true,
    yesTestId: 'companion-proactive-confirm',
  })

interface ProactiveSheetProps {
  proactive: ReturnType<typeof createProactive>
  agentName: string
  onClose: () => void
}

function ProactiveSettingsSheet({ proactive, agentName, onClose }: ProactiveSheetProps) {
  const { setting, saving, errorText } = useHolder(proactive.state)
  const canChoose = setting.enabled && !saving
  return (
    <FormSheet icon="mark_chat_unread_outlined" title="主动消息" onClose={onClose} testId="proactive-settings">
      <div className={styles.head}>
        <span className={styles.words}>
          <span className={styles.name}>让{agentName}主动找我</span>
          <span className={styles.description}>{proactiveSummary(setting)}</span>
        </span>
        <SavedSwitch
          label={`让${agentName}主动找我`}
          value={setting.enabled}
          saving={saving === true}
          onChange={(enabled) => void proactive.setEnabled(enabled)}
          testId="companion-proactive-switch"
        />
      </div>
      <div className={styles.list}>
        <span className={styles.label}>频率</span>
        {PROACTIVE_FREQUENCIES.map((option) => (
          <FrequencyOptionRow
            key={option.code}
            option={option}
            selected={option.code === setting.frequencyCode}
            onSelect={canChoose ? () => void proactive.selectFrequency(option.code) : undefined}
          />
        ))}
      </div>
      <SheetNote
        text={`23:00～08:00 不打扰；上一条没回复不会连着发；你们正在聊天时也不会插话。每条成功送达 ${setting.energyPerMessage} 能量，生成失败不扣费。`}
      />
      <FormErrorBanner message={errorText} />
    </FormSheet>
  )
}

export function openProactiveSettings({ agentName, ...input }: ProactiveSettingsInput) {
  const proactive = createProactive({
    ...input,
    confirmOn: ({ energyPerMessage }) => confirmProactiveOn(agentName, energyPerMessage),
  })
  return showAppSheet(({ close }) => (
    <ProactiveSettingsSheet proactive={proactive} agentName={agentName} onClose={close} />
  )).finally(proactive.close)
}
