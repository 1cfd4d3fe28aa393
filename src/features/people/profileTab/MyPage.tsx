import { router } from '@/core/router'
import { RoundBackButton } from '@/ui/RoundBackButton'
import ProfileTab from './ProfileTab'
import styles from './ProfileTab.module.css'

/** The profile tab of the home page as a page of its own. */
export default function MyPage() {
  return (
    <div className={styles.page}>
      <ProfileTab />
      <div className={styles.back}>
        <RoundBackButton onTap={() => void router.back()} />
      </div>
    </div>
  )
}
