/*
 * Shows the user's own profile, or a spinner or an error as long as there is none. A profile that
 * is at hand wins over a failed refresh, which then only adds a line to retry above the body. The
 * view gives the same scroller ref to the cover page and to the top bar, so the bar can follow the
 * scrolling. The sections below the body are mounted step by step, from the creator menu down to
 * the agents.
 */
import { type ReactNode, useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useFreshlyLoaded } from '@/core/holders'
import { router, usePageMemory } from '@/core/router'
import { haptic } from '@/platform/phone'
import { CoverPage } from '@/shared/people/CoverPage'
import { type UserProfile, userProfile } from '@/shared/people/userProfile'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { LoadErrorView } from '@/ui/states'
import { useSteps } from '@/ui/useSteps'
import { CollapsingTopBar } from './CollapsingTopBar'
import { MyAgentsSection } from './MyAgentsSection'
import { ContentMenu, CreatorMenu, HelpMenu, ProfileBody } from './ProfileBody'
import styles from './ProfileTab.module.css'

const openSettings = () => {
  haptic('selection')
  void router.push('/setting')
}

/**
 * Used in the top bar of a loaded profile and in the corner of the frame that replaces it, so the
 * settings can be reached in both cases.
 */
const SettingsButton = () => (
  <button type="button" className={styles.round} aria-label="设置" title="设置" onClick={openSettings}>
    <Icon name="settings" size={19} />
  </button>
)

/** Shows the settings button even if the profile can't be loaded, because the user may have to sign out. */
const ProfileStateFrame = ({ children }: { children: ReactNode }) => (
  <div className={styles.state}>
    {children}
    <div className={styles.corner}>
      <SettingsButton />
    </div>
  </div>
)

export default function ProfileTab() {
  const { value: profile, error } = useFreshlyLoaded(userProfile)
  // An error beside a profile means that the last refresh failed and the shown data may be out of
  // date.
  if (profile) return <ProfileView profile={profile} isOld={Boolean(error)} />
  return (
    <ProfileStateFrame>
      {error ? (
        <LoadErrorView
          message={apiErrorTextOr(error, '请检查网络后重试')}
          retryLabel="点击重试"
          onRetry={() => void userProfile.refresh()}
        />
      ) : (
        <Spinner />
      )}
    </ProfileStateFrame>
  )
}

/**
 * The starting value for the scroll position: a page without a remembered place begins at the top.
 */
const makePlace = () => ({ top: 0 })

/**
 * A separate component, so that the scroller, the place and the steps only exist once there is a
 * profile to show.
 */
function ProfileView({ profile, isOld }: { profile: UserProfile; isOld: boolean }) {
  const place = usePageMemory(makePlace)
  const scroller = useRef<HTMLDivElement>(null)
  // The body is there from the start. Step 2 adds the creator menu, step 3 the content, step 4 the
  // help and step 5 the agents, whose loading hook therefore doesn't run before then. Another
  // section at the end needs a higher number here.
  const step = useSteps(5)
  // Shared by the button in the top bar and the row in the creator menu.
  const openCreatorCentre = () => {
    haptic('selection')
    void router.push('/creatorCenter')
  }
  return (
    <CoverPage
      pictureUrl={profile.backgroundUrl}
      videoUrl={profile.backgroundVideoUrl}
      scrollRef={scroller}
      place={place}
      testId="profile-tab"
      coverTestId="my-profile-bg"
      bars={
        <CollapsingTopBar scroller={scroller} title={profile.userName}>
          <button
            type="button"
            className={styles.create}
            aria-label="创作中心"
            title="创作中心"
            onClick={openCreatorCentre}
          >
            <Icon name="auto_awesome" size={17} />
            创作
          </button>
          <SettingsButton />
        </CollapsingTopBar>
      }
    >
      {isOld && (
        <TextButton label="资料刷新失败，点击重试" color="var(--error)" onTap={() => void userProfile.refresh()} />
      )}
      <ProfileBody profile={profile} />
      {step > 1 && <CreatorMenu hasAgents={profile.agentCount > 0} onCreatorCentre={openCreatorCentre} />}
      {step > 2 && <ContentMenu />}
      {step > 3 && <HelpMenu />}
      {step > 4 && <MyAgentsSection />}
    </CoverPage>
  )
}
