import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './guide.module.css'

/** Opens the guide for the more difficult parts of the form. */
export const AuthoringGuideCard = () => (
  <Tappable className={styles.door} onTap={() => void router.push('/agentAuthoringGuide')} testId="authoring-guide">
    <span>
      <Icon name="school" size={22} color="var(--accent-light)" />
      <span>
        <b>不知道下面这些怎么填？</b>
        <small>指令、美化、正则的教程和现成例子，可直接复制</small>
      </span>
      <Icon name="chevron_right" size={20} />
    </span>
  </Tappable>
)
