/*
 * Lists the likes that the user has received, loaded page by page through `fetchLikeNotices`.
 * Unlike comment notices, these have no read state, so a tap does nothing but open the liked
 * content. Whether there is something to open was settled when the notice was read, and the card
 * just follows its `place`.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { router, usePageHolder } from '@/core/router'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { formatAge, formatMonthDay } from '@/ui/text/times'
import { fetchLikeNotices } from './api'
import styles from './LikeNoticesPage.module.css'
import type { LikeNotice } from './likeNotice'

const AGES = { days: 7, date: formatMonthDay }

/**
 * Makes a new holder on each call, so a page or a test starts with its own list.
 */
export const createLikeNotices = () => pagedHolder<LikeNotice>({ load: fetchLikeNotices, keyOf: ({ id }) => id })

/** Likes for what the user has created. */
export default function LikeNoticesPage() {
  const notices = usePageHolder(createLikeNotices)
  return (
    <PageFrame title="点赞消息" onRefresh={notices.refresh}>
      <PagedList list={notices} empty={<EmptyStateView icon="favorite_border" title="暂无点赞消息" />} end="没有更多了">
        {(items) => (
          <ul className={styles.list}>
            {items.map((notice) => (
              <li key={notice.id}>
                <LikeNoticeCard notice={notice} />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}

function LikeNoticeCard({ notice }: { notice: LikeNotice }) {
  // `available` and `place` are separate: deleted content has no place, but existing content of a
  // type without a known page has none either. The latter still shows its text, on a disabled
  // button.
  const { person, available, place, detail } = notice
  return (
    <button
      type="button"
      className={styles.card}
      disabled={!place}
      data-gone={available ? undefined : ''}
      data-testid="like-notice"
      onClick={() => place && void router.push(...place)}
    >
      <FramedAvatar src={person.avatarUrl} frameId={person.frameKey} frameUrl={person.frameUrl} size={52} />
      <span className={styles.body}>
        <span className={styles.names}>
          <b>{person.name}</b>
          {person.title && <TitleBadge title={person.title} compact />}
          {person.deleted && <i>已注销</i>}
        </span>
        <span className={styles.content}>{available ? notice.content : '内容已删除'}</span>
        {detail && <span className={styles.detail}>{detail}</span>}
        <time>{formatAge(notice.createdAt, AGES)}</time>
      </span>
      <span className={styles.heart}>
        <Icon name="favorite" size={18} />
      </span>
    </button>
  )
}
