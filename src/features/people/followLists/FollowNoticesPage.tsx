/*
 * Lists the users who have followed the current user, as cards with a button for following back.
 * One paged holder loads the records; `PageFrame` gets its `refresh`, and `PagedList` shows the
 * placeholder cards, the empty view, the error or the cards, depending on its state. Each card
 * draws the record as it was loaded, but its button asks `useFollowing`, so a tap changes the
 * button without loading the list again.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { router, usePageHolder } from '@/core/router'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { useFollowing } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { ActionButton, Tappable } from '@/ui/buttons'
import { showSnack } from '@/ui/feedback'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { fetchFollowNotices } from './api'
import styles from './FollowNoticesPage.module.css'
import type { ListedPerson } from './listedPerson'

export default function FollowNoticesPage() {
  // a user who has followed several times only gets one row
  const list = usePageHolder(() =>
    pagedHolder<ListedPerson>({ load: fetchFollowNotices, keyOf: ({ userId }) => userId }),
  )
  return (
    <PageFrame title="关注消息" onRefresh={list.refresh}>
      <PagedList
        list={list}
        loading={<FollowNoticesSkeleton />}
        empty={<EmptyStateView icon="person_outline" title="暂无关注消息" message="有人关注你时，会显示在这里" />}
        failed={(_, retry) => <LoadErrorView message="网络异常或服务暂不可用，请稍后重试" onRetry={retry} />}
        end=""
      >
        {(notices) => (
          <ul className={styles.list}>
            {notices.map((notice) => (
              <FollowNoticeCard key={notice.userId} notice={notice} />
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * For a deleted account the card has no tap handler, title badge or id, and a text takes the
 * button's place. `fetchPeople` also leaves such users out of what it passes on to
 * `followChanges`.
 */
function FollowNoticeCard({ notice }: { notice: ListedPerson }) {
  const { userId, userName, title, deleted } = notice
  return (
    <li className={styles.card}>
      <Tappable className={styles.person} onTap={deleted ? undefined : () => void router.push('/authorPage', userId)}>
        <FramedAvatar
          src={notice.avatarUrl}
          size={58}
          frameId={notice.avatarFrameKey}
          frameUrl={notice.avatarFrameUrl}
          placeholderIcon={deleted ? 'person_off' : 'person'}
        />
        <span className={styles.words}>
          <span className={styles.title}>
            <span className={styles.name}>{userName}</span>
            {deleted ? <span className={styles.gone}>已注销</span> : title && <TitleBadge title={title} compact />}
          </span>
          {!deleted && <span className={styles.id}>ID: {userId}</span>}
          <span className={styles.event}>关注了你</span>
        </span>
      </Tappable>
      {deleted ? (
        <span className={styles.deleted}>账号已注销</span>
      ) : (
        <FollowBackButton userId={userId} recorded={notice.followed} />
      )}
    </li>
  )
}

/**
 * `recorded` is the state in the loaded record; `useFollowing` starts from it. Hooks can't be
 * called conditionally, so a component of its own lets the cards of deleted users go without this
 * one.
 */
function FollowBackButton({ userId, recorded }: { userId: string; recorded: boolean }) {
  const { following, busy } = useFollowing(userId, recorded)
  const label = following ? '取关' : '关注'
  const toggle = async () => {
    // `following` belongs to the render in which the user tapped. After the await it still holds
    // the state before the toggle, so true means that the user has just been unfollowed. If the
    // result is false, no success text is shown.
    if (await toggleFollow(userId, following, '操作失败，请稍后再试')) showSnack(following ? '已取关' : '已关注')
  }
  return (
    <ActionButton label={label} className={styles.follow} spinnerSize={16} busy={busy} onTap={() => void toggle()}>
      <span data-following={following ? '' : undefined}>{label}</span>
    </ActionButton>
  )
}

const FollowNoticesSkeleton = () => (
  <ul className={styles.list} role="progressbar" aria-label="加载中">
    {Array.from({ length: 8 }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: placeholders never move
      <li key={place} className={`${styles.card} ${styles.skeleton}`}>
        <span className={styles.circle} />
        <span className={styles.bars} />
        <span className={styles.pill} />
      </li>
    ))}
  </ul>
)
