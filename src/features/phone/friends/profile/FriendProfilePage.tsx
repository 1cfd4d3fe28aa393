/*
 * Shows an agent's profile and offers what the user can do with it. The outer component checks the
 * id and sets up the screen guard, then `Profile` gets its state and actions from `openProfile`
 * and lays out the cards. `ActionBar` closes the page with buttons that depend on friendship and
 * on the latest friend request. Actions that change something run through `open`, which also
 * reloads the profile after the user returns from them.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { router, type ScreenProps, usePageHolder } from '@/core/router'
import { NamelessAgentPage } from '@/shared/agents/NamelessAgentPage'
import { useEndOfFriendship } from '@/shared/microChat/useEndOfFriendship'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { UnloadedView } from '@/ui/UnloadedView'
import { CommentsEntryCard, SpaceEntryCard } from './EntryCards'
import styles from './FriendProfilePage.module.css'
import type { FriendProfile } from './friendProfile'
import { type OpenProfile, openProfile } from './openProfile'
import { AuthorStatusNotice, FeaturedPhotosCard, IntroductionCard, RemarkCard, SignatureCard } from './ProfileCards'
import { ProfileHero } from './ProfileHero'
import { RequestNote } from './RequestNote'

/** The profile of an agent, whether it is a friend or not. */
export default function FriendProfilePage({ agentId = '', isFromChat }: ScreenProps<'/dezIVFriendInfo'>) {
  // An id of spaces only counts as missing. `Profile` is then never mounted, so nothing is fetched
  // for it.
  return agentId.trim() ? (
    <SecureScreenGuard agentId={agentId} kind="SIM_QQ">
      <Profile agentId={agentId} isFromChat={isFromChat} />
    </SecureScreenGuard>
  ) : (
    <NamelessAgentPage title="智能体资料" />
  )
}

function Profile({ agentId, isFromChat }: { agentId: string; isFromChat: boolean }) {
  const open = usePageHolder((page) => openProfile(page, agentId, isFromChat))
  // `endFriendship` doesn't close the page. It only sets what going back does from then on.
  useEndOfFriendship(open.endFriendship)
  const { value: profile } = useLoaded(open.profile)
  // Asks for the value, not for an error: a failed refresh leaves a profile that is already there
  // on screen, and `open.refresh` reports the failure. This view is for the time before the first
  // profile.
  if (!profile)
    return (
      <PageFrame title="智能体资料">
        <UnloadedView holder={open.profile} failedText="请求失败，请稍后重试" />
      </PageFrame>
    )
  // The links take `agentId` from the route and not from the profile, whose own id can be empty if
  // the answer has none. The notice, the photos and the remark card appear only if the profile
  // calls for them.
  return (
    <div className={styles.page} data-testid="friend-profile">
      <RoundBackButton floats onTap={() => void router.back()} />
      <ScrollArea onRefresh={open.refresh} ringTop={40}>
        <ProfileHero profile={profile} />
        <div className={styles.cards}>
          {profile.lostAuthor && <AuthorStatusNotice lost={profile.lostAuthor} />}
          <SignatureCard signature={profile.signature} />
          <IntroductionCard text={profile.introduction} />
          <SpaceEntryCard profile={profile} onTap={() => void router.push('/dezIVFriendSpace', agentId)} />
          <CommentsEntryCard
            profile={profile}
            onTap={() => void router.push('/agentComment', { model_id: agentId, profile_type: 'deziv' })}
          />
          {profile.photos.length > 0 && <FeaturedPhotosCard photos={profile.photos} />}
          {profile.isFriend && <RemarkCard onTap={() => void open.openSettings()} />}
        </div>
      </ScrollArea>
      <ActionBar profile={profile} open={open} />
    </div>
  )
}

function ActionBar({ profile, open }: { profile: FriendProfile; open: OpenProfile }) {
  // Read before the early return for friends, although they don't use it, because hooks must run
  // in the same order at each render.
  const { value: request } = useHolder(open.request)
  if (profile.isFriend)
    return (
      <footer className={styles.bar} data-friend="">
        <SecondaryButton label="资料设置" onTap={() => void open.openSettings()} />
        <PrimaryButton label="发消息" glow={false} onTap={() => void open.openChat(profile)} testId="profile-chat" />
      </footer>
    )
  // Shared by both buttons below, so the action and the test id stay the same while the label and
  // the weight of the button change.
  const ask = { onTap: () => void open.askToBeFriends(profile), testId: 'profile-add' }
  // Without a request there is no note, just the button to add a friend. A waiting request brings
  // the note and the quieter button for another letter. After a rejection the note stays, but the
  // main button is back.
  return (
    <footer className={styles.bar}>
      {request && <RequestNote request={request} />}
      {request?.state === 'waiting' ? (
        <SecondaryButton label="再写一封申请" {...ask} />
      ) : (
        <PrimaryButton label="添加好友" glow={false} {...ask} />
      )}
    </footer>
  )
}
