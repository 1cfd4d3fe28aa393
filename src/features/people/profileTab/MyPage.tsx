import { router } from '@/core/router'
import { RoundBackButton } from '@/ui/RoundBackButton'
import ProfileTab from './ProfileTab'
import styles from './ProfileTab.module.css'

/** The same as the tab of the home page, opened by its own location. */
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
