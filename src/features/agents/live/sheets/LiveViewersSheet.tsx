import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { asyncHolder, useHolder, useLoaded } from '@/core/holders'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { IconButton } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { TabStrip } from '@/ui/TabStrip'
import { fetchAudience, fetchGivers } from '../api'
import { formatLiveCount } from '../records/figures'
import { type Giver, type PresentViewer, pageIdOf, type Viewer } from '../records/viewer'
import type { LiveRoom } from '../room/liveRoom'
import styles from './LiveViewersSheet.module.css'

export type ViewersTab = 'viewers' | 'givers'

const MEDALS = ['👑', '🥈', '🥉']
const MOST_GIVERS = 20
const FAILED = '加载失败，下拉重试'

async function loadPeople(roomId: string) {
  const [audience, givers] = await Promise.all([fetchAudience(roomId), fetchGivers(roomId, MOST_GIVERS)])
  return { ...audience, givers }
}

function LiveViewersSheet({ room, first }: { room: LiveRoom; first: ViewersTab }) {
  const [tab, setTab] = useState(first)
  const [people] = useState(() => asyncHolder(() => loadPeople(room.roomId)))
  const { value, loading, error } = useLoaded(people)
  const { isAnonymous, onlineCount } = useHolder(room.state)

  const refresh = async () => {
    await people.refresh()
    const now = people.state.get()
    // if there is no list yet, the sheet shows the error in its place
    if (now.value && now.error) tellFailure(now.error, FAILED, showToast)
  }
  const draw = () => {
    if (!value) return <div className={styles.state}>{loading ? <Spinner /> : apiErrorTextOr(error, FAILED)}</div>
    if (tab === 'givers') {
      if (value.givers.length === 0) return <p className={styles.state}>还没有人送礼，第一个上榜的会是你吗</p>
      return value.givers.map((giver) => <GiverRow key={giver.place} giver={giver} isMe={room.isMe(giver.userId)} />)
    }
    if (value.viewers.length === 0) return <p className={styles.state}>还没有人在看，把直播间分享给朋友吧</p>
    return value.viewers.map((viewer) => (
      <ViewerRow key={viewer.place} viewer={viewer} isMe={room.isMe(viewer.userId)} />
    ))
  }
  return (
    <AppBottomSheet padding="0 12px 12px" className={styles.sheet} testId="live-viewers">
      <header className={styles.header}>
        <TabStrip
          tabs={[
            { value: 'viewers', label: `在线观众 ${formatLiveCount(value?.onlineCount ?? onlineCount)}` },
            { value: 'givers', label: '贡献榜', testId: 'live-givers-tab' },
          ]}
          value={tab}
          onChange={setTab}
          layout="scroll"
          label="观众"
        />
        <IconButton icon="refresh" size={20} label="刷新" busy={loading} onTap={() => void refresh()} />
      </header>
      {tab === 'viewers' && isAnonymous && (
        <p className={styles.notice} data-testid="live-viewers-self-anonymous">
          <Icon name="theater_comedy" size={16} />
          你现在是匿名观众，大家看到的是「匿名观众」
        </p>
      )}
      <div className={styles.list} data-keeps-drag>
        <ScrollArea key={tab} className={styles.rows} onRefresh={refresh}>
          {draw()}
        </ScrollArea>
      </div>
      <p className={styles.foot}>
        {tab === 'givers' ? '按本场送礼贡献排序，发弹幕和点赞不计入' : '最近 90 秒内有互动的人算在线'}
      </p>
    </AppBottomSheet>
  )
}

interface PersonRowProps {
  person: Viewer
  medal: string | number | undefined
  tags: readonly (string | false)[]
  value?: string
  testId: string
}

function PersonRow({ person, medal, tags, value, testId }: PersonRowProps) {
  const pageId = pageIdOf(person)
  return (
    <div className={styles.row} data-testid={testId}>
      <AuthorLink userId={pageId} name={person.name} className={styles.link}>
        <span className={styles.person}>
          <span className={styles.medal}>{medal}</span>
          <AvatarPicture
            src={person.avatarUrl}
            diameter={38}
            placeholderIcon={person.isAnonymous ? 'theater_comedy' : 'person'}
          />
          <strong>{person.name}</strong>
          {tags.map((tag) => tag && <em key={tag}>{tag}</em>)}
          {value && <span className={styles.value}>{value}</span>}
          {pageId && <Icon name="chevron_right" size={18} color="var(--text-dim)" className={styles.way} />}
        </span>
      </AuthorLink>
    </div>
  )
}

const GiverRow = ({ giver, isMe }: { giver: Giver; isMe: boolean }) => (
  <PersonRow
    person={giver}
    medal={MEDALS[giver.place] ?? giver.place + 1}
    tags={[isMe && '我']}
    value={`${formatLiveCount(giver.coins)} 贡献`}
    testId={`live-ranking-${giver.place}`}
  />
)

const ViewerRow = ({ viewer, isMe }: { viewer: PresentViewer; isMe: boolean }) => (
  <PersonRow
    person={viewer}
    medal={viewer.rank === undefined ? undefined : MEDALS[Math.min(Math.max(viewer.rank, 1), MEDALS.length) - 1]}
    tags={[viewer.isAuthor && !viewer.isAnonymous && '主播', isMe && '我']}
    testId={`live-viewer-${viewer.place}`}
  />
)

/** Shows who is watching and who has given most. */
export async function openLiveViewers(room: LiveRoom, tab: ViewersTab): Promise<void> {
  await showAppSheet(() => <LiveViewersSheet room={room} first={tab} />, { heightShare: 0.72 })
  void room.loadTopGivers()
}
