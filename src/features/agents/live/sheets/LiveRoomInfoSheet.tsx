import { type ReactNode, useEffect, useState } from 'react'
import { asyncHolder, useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { type AuthorProfile, fetchAuthorProfile } from '@/features/people/authorPage'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import { useFollowing } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { ActionButton, GradientActionButton, SecondaryButton, Tappable, TextButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { elapsedText, formatLiveCount } from '../records/figures'
import type { LiveRoomInfo } from '../records/room'
import type { LiveRoom } from '../room/liveRoom'
import { useSecond } from '../view/useSecond'
import styles from './LiveRoomInfoSheet.module.css'
import { reportRoom } from './reportLive'

/** What opens after the sheet has closed. */
type Way = 'edit' | 'report'

function LiveRoomInfoSheet({ room, onClose }: { room: LiveRoom; onClose: (way: Way) => void }) {
  const { room: info, isAuthor, onlineCount } = useHolder(room.state)
  const likes = useHolder(room.likes, ({ total, pending }) => total + pending)
  const { authorId } = info
  const [author] = useState(() => asyncHolder(() => fetchAuthorProfile(authorId)))
  const profile = useHolder(author.state).value
  useEffect(() => void (authorId && author.ensure()), [author, authorId])
  const openAuthor = authorId ? () => void router.push('/authorPage', authorId) : undefined
  return (
    <AppBottomSheet
      testId="live-info"
      footer={
        isAuthor ? (
          <GradientActionButton label="编辑直播卡" icon="edit" testId="live-info-edit" onTap={() => onClose('edit')} />
        ) : (
          <>
            <FollowButton authorId={authorId} profile={profile} onChange={() => void author.refresh()} />
            <SecondaryButton label="作者主页" icon="person" onTap={openAuthor} />
          </>
        )
      }
    >
      <header className={styles.header}>
        <span className={styles.ring}>
          <AvatarPicture src={info.avatarUrl} diameter={62} />
        </span>
        <div>
          <h2>
            {info.name || '直播间'} <em>LIVE</em>
          </h2>
          <p>
            <OnAir since={room.enteredAt} />
            {info.motto && ` · ${info.motto}`}
          </p>
        </div>
      </header>
      <dl className={styles.figures}>
        <Figure label="在线" value={formatLiveCount(onlineCount)} />
        <Figure label="点赞" value={formatLiveCount(likes)} />
        <Figure label="作者粉丝" value={profile ? formatLiveCount(profile.fanCount) : '—'} />
        <Figure label="智能体" value={profile ? String(profile.agentCount) : '—'} />
      </dl>
      {info.topic && (
        <Part title="正在聊">
          <p className={styles.topic}>{info.topic}</p>
        </Part>
      )}
      {info.introduction && (
        <Part title="直播间简介">
          <p>{info.introduction}</p>
        </Part>
      )}
      {info.openingRemarks && (
        <Part title="开播语">
          <p className={styles.remarks}>「{info.openingRemarks}」</p>
        </Part>
      )}
      <Part title="玩法与费用">
        <Rules info={info} isAuthor={isAuthor} />
      </Part>
      {isAuthor && <OwnSettings info={info} />}
      <Part title="作者">
        <Tappable className={styles.author} onTap={openAuthor} label="作者主页">
          <AvatarPicture src={profile?.avatarUrl ?? ''} diameter={44} />
          <span>
            <strong>{profile?.name ?? '加载中…'}</strong>
            {profile?.introduction && <small>{profile.introduction}</small>}
          </span>
          <Icon name="chevron_right" size={20} color="var(--text-dim)" />
        </Tappable>
      </Part>
      {!isAuthor && (
        <div className={styles.report}>
          <TextButton
            label="举报直播间"
            icon="flag"
            color="var(--text-dim)"
            testId="live-info-report"
            onTap={() => onClose('report')}
          />
        </div>
      )}
    </AppBottomSheet>
  )
}

const OnAir = ({ since }: { since: number }) => `已开播 ${elapsedText(useSecond() - since)}`

const Figure = ({ label, value }: { label: string; value: string }) => (
  <div>
    <dt>{label}</dt>
    <dd>{value}</dd>
  </div>
)

const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.part}>
    <h3>{title}</h3>
    {children}
  </section>
)

function Rules({ info, isAuthor }: { info: LiveRoomInfo; isAuthor: boolean }) {
  const rules: (readonly [IconName, string] | false)[] = [
    ['chat_bubble', `发弹幕免费；被主播翻牌回复那一条，消耗你 ${info.replyEnergyCost} 能量`],
    [
      'card_giftcard',
      info.acceptGifts ? '礼物用铜币购买，60% 按 1:1 转为能量实时给作者' : '主播关闭了礼物，这个直播间不能送礼',
    ],
    info.likeReply && ['favorite', '点赞后主播会念出你的名字感谢'],
    [
      'paid',
      info.allowsLuckyBags
        ? `主播会不定时发福袋（单次最高 ${info.luckyBagMax} 铜币），真人参与、到点随机开奖`
        : '本直播间主播不发福袋',
    ],
    ['auto_awesome', '主播由人工智能扮演，持续开播、挑弹幕回应；内容仅供娱乐'],
    !isAuthor && [
      'theater_comedy',
      '可以匿名观看：点输入框上方的身份标签切换，匿名时所有人（包括作者）只看到「匿名观众」',
    ],
  ]
  return (
    <ul className={styles.rules}>
      {rules.map(
        (rule) =>
          rule && (
            <li key={rule[0]}>
              <Icon name={rule[0]} size={15} />
              <span>{rule[1]}</span>
            </li>
          ),
      )}
    </ul>
  )
}

function OwnSettings({ info }: { info: LiveRoomInfo }) {
  const settings = [
    ['自动暖场', info.autoWarmup],
    ['点赞回复', info.likeReply],
    ['收礼物', info.acceptGifts],
  ] as const
  return (
    <Part title="互动设置（只有你看得到）">
      <ul className={styles.settings}>
        {settings.map(([label, isOn]) => (
          <li key={label} data-on={isOn ? '' : undefined}>
            {label}
            <span>{isOn ? '已开启' : '已关闭'}</span>
          </li>
        ))}
      </ul>
      <p className={styles.note}>
        开着的这几项由你出能量，主播每说一段扣你 {info.segmentEnergyCost} 能量；点下面「编辑直播卡」可以改
      </p>
    </Part>
  )
}

interface FollowButtonProps {
  authorId: string
  profile: AuthorProfile | undefined
  /** Called after the number of followers has changed. */
  onChange: () => void
}

function FollowButton({ authorId, profile, onChange }: FollowButtonProps) {
  const { following, busy } = useFollowing(authorId, profile?.following ?? false)
  const toggle = async () => {
    if (!(await toggleFollow(authorId, following, '操作失败，稍后再试'))) return
    onChange()
    showToast(following ? '已取消关注' : '已关注，TA 开播能在关注里找到')
  }
  const isSelf = profile?.isSelf === true
  const label = isSelf ? '这是你的直播间' : following ? '已关注' : '关注作者'
  return (
    <ActionButton
      label={label}
      className={styles.follow}
      busy={busy}
      testId="live-info-follow"
      onTap={profile && !isSelf ? () => void toggle() : undefined}
    >
      <span data-following={following ? '' : undefined}>{label}</span>
    </ActionButton>
  )
}

/** Shows what the room is about, what it costs and who its author is. */
export async function openLiveInfo(room: LiveRoom): Promise<void> {
  const way = await showAppSheet<Way>(({ close }) => <LiveRoomInfoSheet room={room} onClose={close} />, {
    heightShare: 0.82,
  })
  if (way === 'report') await reportRoom(room)
  if (way !== 'edit') return
  await router.push('/createLiveCard', { model_id: room.roomId })
  await room.readAgain()
}
