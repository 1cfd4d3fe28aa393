import { asyncHolder, useLoaded } from '@/core/holders'
import { type Page, router, type ScreenProps, usePageHolder } from '@/core/router'
import { ensureAgentChattable } from '@/shared/agents'
import { useEndOfFriendship } from '@/shared/microChat/useEndOfFriendship'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { tellFailure } from '@/ui/feedback'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import { fetchFriendProfile } from '../api'
import { CommentsEntryCard, SpaceEntryCard } from './EntryCards'
import styles from './FriendProfilePage.module.css'
import type { FriendProfile } from './friendProfile'
import { AuthorStatusNotice, FeaturedPhotosCard, IntroductionCard, RemarkCard, SignatureCard } from './ProfileCards'
import { ProfileHero } from './ProfileHero'

function openProfile(page: Page, agentId: string, isFromChat: boolean) {
  const profile = asyncHolder(() => fetchFriendProfile(agentId))
  async function refresh() {
    await profile.refresh()
    const { error, value } = profile.state.get()
    // without a profile the page itself says so
    if (error && value && page.alive) tellFailure(error, '请求失败，请稍后重试')
  }
  return {
    profile,
    refresh,
    async openChat({ reviewState }: FriendProfile) {
      // the same chat twice would only be in the way
      if (isFromChat && router.canPop()) return page.close()
      const onEdit = () => void router.push('/dezIVEdit', agentId)
      if (await ensureAgentChattable(agentId, reviewState, { kind: 'SIM_QQ', page, onEdit }))
        void router.push('/dezIVChat', agentId)
    },
    async openSettings() {
      await router.push('/dezIVFriendSetting', { model_id: agentId })
      if (page.alive) void refresh()
    },
    /** The profile stays, but a chat below hears of it. */
    endFriendship: () =>
      page.onBack(() => {
        page.close({ friendDeleted: true })
        return false
      }),
    async askToBeFriends({ name, avatarUrl }: FriendProfile) {
      await router.push('/dezIVFriendAdd', { model_id: agentId, model_name: name, avatar_url: avatarUrl })
      // also without a letter: whoever was refused may be a friend by now
      if (page.alive) void refresh()
    },
  }
}

type OpenProfile = ReturnType<typeof openProfile>

/** An agent of the messenger, friend or not. */
export default function FriendProfilePage({ agentId = '', isFromChat }: ScreenProps<'/dezIVFriendInfo'>) {
  return agentId.trim() ? (
    <SecureScreenGuard agentId={agentId} kind="SIM_QQ">
      <Profile agentId={agentId} isFromChat={isFromChat} />
    </SecureScreenGuard>
  ) : (
    <PageFrame title="智能体资料">
      <LoadErrorView message="缺少 model_id" retryLabel="返回" onRetry={() => void router.back()} />
    </PageFrame>
  )
}

function Profile({ agentId, isFromChat }: { agentId: string; isFromChat: boolean }) {
  const open = usePageHolder((page) => openProfile(page, agentId, isFromChat))
  useEndOfFriendship(open.endFriendship)
  const { value: profile } = useLoaded(open.profile)
  if (!profile)
    return (
      <PageFrame title="智能体资料">
        <UnloadedView holder={open.profile} failedText="请求失败，请稍后重试" />
      </PageFrame>
    )
  return (
    <div className={styles.page} data-testid="friend-profile">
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

const ActionBar = ({ profile, open }: { profile: FriendProfile; open: OpenProfile }) => (
  <footer className={styles.bar}>
    {profile.isFriend ? (
      <>
        <SecondaryButton label="资料设置" onTap={() => void open.openSettings()} />
        <PrimaryButton label="发消息" glow={false} onTap={() => void open.openChat(profile)} testId="profile-chat" />
      </>
    ) : (
      <PrimaryButton
        label="添加好友"
        glow={false}
        onTap={() => void open.askToBeFriends(profile)}
        testId="profile-add"
      />
    )}
  </footer>
)
