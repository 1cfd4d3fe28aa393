/*
 * Draws what lies below the cover picture of the user's own profile: who the user is, the numbers,
 * and the menus. The body takes all its values from the profile it is given and loads none itself.
 * The menus are exported separately, so that the page can mount them one after another. Most taps
 * go straight to the router, while the creator centre is opened by a callback of the page.
 */
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { hasAvatarFrame } from '@/shared/avatars/avatarFrames'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import type { UserProfile } from '@/shared/people/userProfile'
import { PhoneBindHint } from '@/shared/phoneBinding'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { CopyUserIdButton } from './CopyUserIdButton'
import { CreatorRewardRow } from './CreatorRewardRow'
import { MeMenuGrid } from './MeMenuGrid'
import styles from './ProfileBody.module.css'
import { RechargeRow } from './RechargeRow'

export function ProfileBody({ profile }: { profile: UserProfile }) {
  // An introduction of nothing but spaces becomes an empty string, for which no paragraph is
  // rendered.
  const introduction = profile.introduction.trim()
  return (
    <>
      <IdentityHeader profile={profile} />
      {introduction && <p className={styles.introduction}>{introduction}</p>}
      <PhoneBindHint />
      <StatsRow profile={profile} />
    </>
  )
}

/**
 * `hasAgents` only matters to the reward row, which shows either the state of the rewards or a
 * hint to create an agent. The callback comes from the page because its top bar has a button for
 * the same place.
 */
export const CreatorMenu = ({ hasAgents, onCreatorCentre }: { hasAgents: boolean; onCreatorCentre: () => void }) => (
  <div className={styles.group}>
    <MenuGroupCard>
      <CreatorRewardRow hasAgents={hasAgents} />
      <MenuRow
        icon="auto_awesome"
        color="#fff"
        fill="var(--accent-gradient)"
        title="创作中心"
        subtitle="智能体 · 形象 · 草稿 · 素材"
        onTap={onCreatorCentre}
      />
    </MenuGroupCard>
  </div>
)

export const ContentMenu = () => (
  <>
    <h2 className={styles.heading}>我的内容</h2>
    <MeMenuGrid />
  </>
)

/**
 * The recharge row looks after its own status and its own opening, while the two rows below it are
 * plain links. The second one selects a tab of the guide through the query.
 */
export const HelpMenu = () => (
  <>
    <h2 className={styles.heading}>充值与帮助</h2>
    <div className={styles.group}>
      <MenuGroupCard>
        <RechargeRow />
        <MenuRow
          icon="explore"
          title="新手指南"
          subtitle="第一次来看这个"
          onTap={() => void router.push('/newcomerGuide')}
        />
        <MenuRow
          icon="paid"
          title="收费说明"
          subtitle="实时价格一览"
          onTap={() => void router.push('/userGuide?tab=pricing')}
        />
      </MenuGroupCard>
    </div>
  </>
)

/**
 * Shows avatar, name, title and ID, with buttons to copy the ID and to edit the profile.
 */
function IdentityHeader({ profile }: { profile: UserProfile }) {
  const { userName, title, avatarUrl, frameKey, frameUrl, frameAnimatedUrl } = profile
  // `||` rather than `??`, so that an empty display ID falls back to the user ID too. The same
  // value is shown and copied, so the user gets what they see.
  const shownId = profile.displayId || profile.userId
  // A framed avatar is drawn at 84 instead of 76 and without the ring. `undefined` removes the
  // `data-ringed` attribute, while an empty string sets it, so the style can select by its
  // presence.
  const isFramed = hasAvatarFrame(frameKey, frameUrl)
  return (
    <header className={styles.identity}>
      <span className={styles.avatar} data-ringed={isFramed ? undefined : ''}>
        <FramedAvatar
          src={avatarUrl}
          size={isFramed ? 84 : 76}
          frameId={frameKey}
          frameUrl={frameUrl}
          animatedUrl={frameAnimatedUrl}
        />
      </span>
      <div className={styles.words}>
        <p className={styles.name}>{userName}</p>
        {title && <TitleBadge title={title} />}
        <p className={styles.id}>
          <Icon name="badge" size={14} />
          <span>{shownId}</span>
          <CopyUserIdButton userId={shownId} />
        </p>
      </div>
      <span className={styles.edit}>
        <IconButton
          icon="edit"
          label="编辑资料"
          size={18}
          onTap={() => {
            haptic('medium')
            void router.push('/editUser')
          }}
        />
      </span>
    </header>
  )
}

/**
 * The first two numbers have no `onTap` and are therefore disabled buttons; the other two open the
 * lists behind them.
 */
function StatsRow({ profile }: { profile: UserProfile }) {
  return (
    <div className={styles.stats}>
      <ProfileStat value={profile.connectionCount} label="链接量" />
      <ProfileStat value={profile.agentCount} label="模型量" />
      <ProfileStat value={profile.followCount} label="关注" onTap={() => void router.push('/followPage')} />
      <ProfileStat value={profile.fanCount} label="粉丝" onTap={() => void router.push('/fanPage')} />
    </div>
  )
}

/**
 * The font shrinks with the number of digits so that long numbers fit. Up to five digits keep
 * 20px, since 108 / 5 is 21.6; six digits get 108 / 6 = 18px and eight get 13.5px.
 */
const ProfileStat = ({ value, label, onTap }: { value: number; label: string; onTap?: () => void }) => (
  <button type="button" className={styles.stat} disabled={!onTap} onClick={onTap}>
    <span className={styles.value} style={{ fontSize: `min(20px, ${108 / Math.max(String(value).length, 1)}px)` }}>
      {value}
    </span>
    <span className={styles.label}>{label}</span>
  </button>
)
