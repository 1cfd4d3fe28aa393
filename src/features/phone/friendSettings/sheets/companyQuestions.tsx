import { FrequencyOptionRow, PROACTIVE_FREQUENCIES } from '@/features/talk/companion'
import { accentStyle } from '@/ui/accent'
import { FormSheet } from '@/ui/form/FormSheet'
import { Icon, type IconName } from '@/ui/Icon'
import { confirmInDialog, showAppSheet } from '@/ui/sheets'
import styles from './companyQuestions.module.css'

const COLORS: Readonly<Record<string, string>> = { RELAXED: '#7c8ea3', BALANCED: '#5b8def', CLOSE: '#ff6f91' }

const Rule = ({ icon, text }: { icon: IconName; text: string }) => (
  <span className={styles.rule}>
    <Icon name={icon} size={17} color="var(--accent)" />
    {text}
  </span>
)

export const companyQuestions = {
  confirmOn: (energyPerMessage: number): Promise<boolean> =>
    confirmInDialog({
      icon: 'mark_chat_unread_outlined',
      title: '开启主动消息',
      barrier: 0.34,
      children: (
        <>
          <p>每次成功送达收取 {energyPerMessage} 能量。生成失败不扣费，余额不足时会自动暂停。</p>
          <Rule icon="bedtime" text="23:00 至 08:00 不发送" />
          <Rule icon="chat_bubble_outline" text="上一条未回复时不会连续催发" />
        </>
      ),
      no: '暂不开启',
      yes: '确认开启',
      filled: true,
      careful: true,
      yesTestId: 'proactive-confirm',
    }),

  chooseFrequency: (code: string, energyPerMessage: number): Promise<string | undefined> =>
    showAppSheet<string>(
      ({ close }) => (
        <FormSheet title="主动消息频率" onClose={close} testId="proactive-frequencies">
          {PROACTIVE_FREQUENCIES.map((option) => (
            <div key={option.code} style={accentStyle(COLORS[option.code])}>
              <FrequencyOptionRow option={option} selected={option.code === code} onSelect={() => close(option.code)} />
            </div>
          ))}
          <p className={styles.price}>
            <Icon name="bolt" size={18} />
            每次成功送达 {energyPerMessage} 能量，失败不扣费
          </p>
        </FormSheet>
      ),
      { barrier: 0.3 },
    ),
}
