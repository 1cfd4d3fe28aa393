/*
 * Supplies the building blocks of the insight page: header, introduction with start button,
 * progress card and error banner. They hold no state of their own. Texts and pictures come from
 * FEATURE_WORDS by feature, while the page passes in the state and the callbacks.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import type { InsightFeature } from '@/shared/records/kinds'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './InsightPieces.module.css'
import { FEATURE_WORDS, type InsightTask } from './insight'

interface InsightHeaderProps {
  feature: InsightFeature
  name: string
  avatarUrl: string
  tagline: string
}

/**
 * A name of nothing but spaces is shown as "智能体". The avatar gets the name as it is, along with
 * its own sign for a missing one.
 */
export function InsightHeader({ feature, name, avatarUrl, tagline }: InsightHeaderProps) {
  const { noun, picture, icon } = FEATURE_WORDS[feature]
  return (
    <header className={styles.header}>
      <CachedImageView
        src={assetUrl(picture) ?? ''}
        eager
        width={78}
        height={78}
        className={styles.picture}
        errorView={<Icon name={icon} size={33} color="#b999f4" />}
      />
      <div className={styles.words}>
        <span className={styles.agent}>
          <AgentAvatar src={avatarUrl} name={name} size={28} color="#332a3f" nameless="角" />
          <span>{name.trim() || '智能体'}</span>
        </span>
        <h2>{noun}</h2>
        <span className={styles.tagline}>{tagline}</span>
      </div>
    </header>
  )
}

/**
 * What the start button needs to know, shared with the introduction card, which passes it on
 * unchanged.
 */
interface StartProps {
  isOpen: boolean
  isBusy: boolean
  onStart: () => void
}

/**
 * While the feature is closed the button gets no tap handler, so onStart can't be reached. The
 * button doesn't explain this itself: the caller has to choose a fitting label.
 */
export const InsightStartButton = ({ label, isOpen, isBusy, onStart }: StartProps & { label: string }) => (
  <ActionButton
    className={styles.start}
    label={label}
    busy={isBusy}
    onTap={isOpen ? onStart : undefined}
    testId="start-insight"
  >
    <span>
      <Icon name="auto_awesome" size={18} />
      {label}
    </span>
  </ActionButton>
)

/**
 * The rest of the props goes straight to the button. The least number of chat lines is mentioned
 * only while the feature is open, since it is of no use otherwise.
 */
export const InsightIntroCard = ({ feature, ...start }: StartProps & { feature: InsightFeature }) => (
  <section className={styles.intro}>
    <p>{FEATURE_WORDS[feature].introduction}</p>
    <InsightStartButton {...start} label={start.isOpen ? '开始生成' : '暂未开放'} />
    {start.isOpen && <small>需至少有 {FEATURE_WORDS[feature].lines} 句聊天记录</small>}
  </section>
)

/** Shown while a piece is being written. */
export const InsightTaskCard = ({ feature, task }: { feature: InsightFeature; task: InsightTask }) => (
  <section className={styles.task} role="status">
    <Spinner size={26} />
    <h3>{task.status === 'queued' ? '任务正在排队' : `正在整理${FEATURE_WORDS[feature].noun}`}</h3>
    {task.progressNote && <p className={styles.progress}>{task.progressNote}</p>}
    <p className={styles.hint}>可以离开此页面，完成后会发送通知</p>
  </section>
)

/**
 * The alert role makes screen readers announce the message at once, whereas the status role of the
 * task card waits for a pause. What a retry does is up to the caller.
 */
export const InsightErrorBanner = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <div className={styles.error} role="alert">
    <Icon name="error_outline" size={20} color="#ff9bab" />
    <p>{message}</p>
    <TextButton icon="refresh" label="重试" color="#ffcad5" onTap={onRetry} />
  </div>
)
