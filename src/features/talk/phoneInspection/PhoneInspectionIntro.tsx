import { useHolder } from '@/core/holders'
import { aiPricing } from '@/shared/pricing'
import { GradientActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { PhoneAppIcon } from './PhoneAppIcon'
import styles from './PhoneInspectionIntro.module.css'

interface PhoneInspectionIntroProps {
  agentName: string
  avatarUrl: string
  isBusy: boolean
  onGenerate: () => void
}

/** Shown if there is no snapshot of the phone yet. */
export function PhoneInspectionIntro({ agentName, avatarUrl, isBusy, onGenerate }: PhoneInspectionIntroProps) {
  const pricing = useHolder(aiPricing)
  const { phoneInspectionEnabled: isOpen, phoneInspectionFreeAvailable: isFree, phoneInspectionCost: cost } = pricing
  const label = isOpen ? `生成快照 · ${isFree ? '首次免费' : `${cost} 能量`}` : '玩法暂未开放'
  const idleNote = isFree ? '每位用户首次免费，生成失败会返还次数' : '已生成的快照可免费重看'
  return (
    <section className={styles.intro}>
      <CachedImageView
        src={avatarUrl}
        width={96}
        height={96}
        className={styles.picture}
        errorView={<Icon name="person" size={44} color="#b5a3ff" />}
      />
      <h2>{agentName} 的手机</h2>
      <p>{isBusy ? '任务正在后台生成' : '尚未生成剧情快照'}</p>
      <div className={styles.apps} aria-hidden>
        {(['messages', 'calls', 'browser', 'notes'] as const).map((app) => (
          <PhoneAppIcon key={app} app={app} size={50} />
        ))}
      </div>
      {isBusy ? (
        <p className={styles.busy} role="status">
          <Spinner size={18} />
          后台生成中
        </p>
      ) : (
        <GradientActionButton
          icon="auto_awesome"
          label={label}
          height={52}
          testId="generate-snapshot"
          onTap={isOpen ? onGenerate : undefined}
        />
      )}
      <small>{isBusy ? '关闭页面不会中断任务' : idleNote}</small>
    </section>
  )
}
