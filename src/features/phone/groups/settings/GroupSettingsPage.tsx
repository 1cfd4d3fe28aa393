import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './GroupSettingsPage.module.css'
import { createGroupSettings } from './groupSettings'
import { MembersCard } from './MembersCard'
import { BackgroundCard, ProfileCard } from './ProfileCard'

type GroupSettingsPageProps = ScreenProps<'/dezIVGroupSettings'>

const titleOf = ({ showsMembers }: GroupSettingsPageProps) => (showsMembers ? '群成员' : '群聊管理')

/** Shows all settings of a group, or only its members. */
export default function GroupSettingsPage(props: GroupSettingsPageProps) {
  const groupId = props.groupId?.trim()
  if (groupId) return <OpenSettings {...props} groupId={groupId} />
  return (
    <PageFrame title={titleOf(props)}>
      <EmptyStateView icon="cloud_off" title="缺少真实群聊ID" />
    </PageFrame>
  )
}

function OpenSettings(props: GroupSettingsPageProps & { groupId: string }) {
  const { groupId, groupName, showsMembers, identity } = props
  const settings = usePageHolder((page) => createGroupSettings(page, groupId, groupName))
  const { value: group, error, loading } = useHolder(settings.group.state)
  const isBusy = useHolder(settings.group.busy)
  return (
    <PageFrame
      title={titleOf(props)}
      actions={isBusy && <Spinner size={20} label="正在保存" />}
      onRefresh={group && settings.refresh}
      testId={identity}
    >
      {group ? (
        <div className={styles.cards} aria-busy={isBusy}>
          {!showsMembers && <ProfileCard settings={settings} group={group} />}
          {!showsMembers && <BackgroundCard settings={settings} group={group} />}
          <MembersCard settings={settings} members={group.members} />
          {!showsMembers && (
            <Tappable
              className={styles.delete}
              testId="sim-qq-delete-group"
              onTap={isBusy ? undefined : () => void settings.delete()}
            >
              删除群聊
            </Tappable>
          )}
        </div>
      ) : error && !loading ? (
        <LoadErrorView
          title={apiErrorTextOr(error, '群聊设置加载失败')}
          retryLabel="重试"
          onRetry={() => void settings.refresh()}
        />
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}
