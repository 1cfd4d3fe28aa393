import { showActionSheet } from '@/ui/sheets'
import { UserAvatar } from '../UserAvatar'
import styles from './UserAvatarSheet.module.css'

type AvatarAction = 'choose' | 'reset'

/** `avatarUrl` is the user's avatar for this agent, if there is one. */
export const chooseAvatarAction = (avatarUrl: string | undefined): Promise<AvatarAction | undefined> =>
  showActionSheet<AvatarAction>({
    title: '专属头像',
    subtitle: '只在与当前好友聊天时显示',
    head: (
      <div className={styles.preview}>
        <UserAvatar src={avatarUrl} size={76} />
      </div>
    ),
    actions: [
      { label: '从相册选择', value: 'choose', icon: 'photo_library', testId: 'user-avatar-choose' },
      ...(avatarUrl
        ? [{ label: '恢复账号头像', value: 'reset', icon: 'restart_alt', testId: 'user-avatar-reset' } as const]
        : []),
    ],
  })
