import { router } from '@/core/router'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './StudioTop.module.css'

export const StudioTopBar = () => (
  <nav className={styles.bar}>
    <StudioIconButton icon="arrow_back" label="返回" onTap={() => void router.back()} />
    <span className={styles.gap} />
    <StudioIconButton icon="auto_stories" label="我的故事" onTap={() => void router.push('/stories/mine')} />
    <StudioIconButton icon="drafts" label="草稿箱" onTap={() => void router.push('/draftPage')} />
  </nav>
)

interface StudioIconButtonProps {
  icon: IconName
  label: string
  onTap: () => void
}

const StudioIconButton = ({ icon, label, onTap }: StudioIconButtonProps) => (
  <button type="button" className={styles.button} aria-label={label} title={label} onClick={onTap}>
    <Icon name={icon} size={18} />
  </button>
)

export const StudioHeader = () => (
  <header className={styles.header}>
    <p className={styles.tag}>AGENT STUDIO</p>
    <h1 className={styles.title}>创作中心</h1>
    <p className={styles.message}>创建角色，也创建他们共同经历的故事</p>
  </header>
)
