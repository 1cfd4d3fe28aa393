import { useHolder } from '@/core/holders'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import type { Group } from '../group'
import styles from './GroupSettingsPage.module.css'
import type { GroupSettings } from './groupSettings'

interface CardProps {
  settings: GroupSettings
  group: Group
}

export function ProfileCard({ settings, group }: CardProps) {
  const isBusy = useHolder(settings.group.busy)
  const unlessBusy = (action: () => Promise<void>) => (isBusy ? undefined : () => void action())
  return (
    <section className={styles.card}>
      <div className={styles.profile}>
        <Tappable className={styles.avatar} label="更换群头像" onTap={unlessBusy(settings.changeAvatar)}>
          <AgentAvatar src={group.avatarUrl} name="" size={66} radius={18} color="#07c160" icon="groups" />
          <span className={styles.camera}>
            <Icon name="photo_camera" size={13} />
          </span>
        </Tappable>
        <div className={styles.words}>
          <strong className={styles.groupName}>{group.name}</strong>
          <span>智能体群聊</span>
        </div>
      </div>
      <ValueRow icon="edit" color="#07c160" label="群聊名称" value={group.name} onTap={unlessBusy(settings.rename)} />
      <ValueRow
        icon="badge"
        color="#4f8cff"
        label="我的群昵称"
        value={group.nickname}
        onTap={unlessBusy(settings.changeNickname)}
      />
    </section>
  )
}

export function BackgroundCard({ settings, group }: CardProps) {
  const isBusy = useHolder(settings.group.busy)
  return (
    <section className={styles.card}>
      <Tappable
        className={styles.row}
        testId="group-background"
        onTap={isBusy ? undefined : () => void settings.openBackground()}
      >
        <RowIcon icon="wallpaper" color="#07c160" />
        <span className={styles.words}>
          <strong>聊天背景</strong>
          <span>{group.backgroundUrl ? '已设置' : '默认背景'}</span>
        </span>
        <span
          className={styles.thumbnail}
          data-testid={`sim-qq-group-background-${group.backgroundUrl ? 'custom' : 'default'}`}
        >
          {group.backgroundUrl ? (
            <CachedImageView src={group.backgroundUrl} variant="thumb" errorView={<Icon name="image" size={18} />} />
          ) : (
            <Icon name="image" size={18} />
          )}
        </span>
        <Icon name="chevron_right" size={20} className={styles.chevron} />
      </Tappable>
    </section>
  )
}

const RowIcon = ({ icon, color }: { icon: IconName; color: string }) => (
  <span className={styles.rowIcon} style={{ color, background: `color-mix(in srgb, ${color} 13%, transparent)` }}>
    <Icon name={icon} size={18} />
  </span>
)

interface ValueRowProps {
  icon: IconName
  color: string
  label: string
  value: string
  onTap: (() => void) | undefined
}

const ValueRow = ({ icon, color, label, value, onTap }: ValueRowProps) => (
  <Tappable className={styles.row} onTap={onTap}>
    <RowIcon icon={icon} color={color} />
    <span className={styles.label}>{label}</span>
    <span className={styles.value}>{value}</span>
    <Icon name="chevron_right" size={20} className={styles.chevron} />
  </Tappable>
)
