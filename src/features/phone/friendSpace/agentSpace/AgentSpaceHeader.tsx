import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import type { SpaceOwner } from '../api'
import styles from './AgentSpaceHeader.module.css'

export const AgentSpaceHeader = ({ owner, onTap }: { owner: SpaceOwner; onTap: () => void }) => (
  <header className={styles.header}>
    {owner.coverUrl && (
      <div className={styles.cover}>
        <CachedImageView src={owner.coverUrl} eager />
      </div>
    )}
    <h1 className={styles.title}>{owner.name} 的澜汀空间</h1>
    <Tappable className={styles.row} label={`查看${owner.name}的资料`} onTap={onTap}>
      <span className={styles.frame}>
        <AgentAvatar src={owner.avatarUrl} name={owner.name} size={74} radius={23} color="#ff8a65" icon="smart_toy" />
      </span>
      <span className={styles.names}>
        <b>{owner.name}</b>
        <span className={styles.chips}>
          <span>
            <Icon name="badge" size={14} />
            <em>{owner.account}</em>
          </span>
          <span>
            <i />
            在线
          </span>
        </span>
      </span>
      <span className={styles.arrow}>
        <Icon name="chevron_right" size={20} />
      </span>
    </Tappable>
  </header>
)
