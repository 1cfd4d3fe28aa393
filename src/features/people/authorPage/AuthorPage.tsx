/*
 * Shows one author's page, choosing between four views: loading, load failure, blocked by the
 * author, and the full profile. `AuthorPage` creates the shared `VisitedAuthor` holder and passes
 * it down, and the sections below read their data from it and call its actions. The back button
 * lies outside that choice, so the visitor can leave in each state.
 */
import { apiErrorTextOr } from '@/core/api'
import { countWithFlag } from '@/core/flagChanges'
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { CoverPage } from '@/shared/people/CoverPage'
import { useFollowing } from '@/shared/people/follow'
import { Icon } from '@/ui/Icon'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { Spinner } from '@/ui/Spinner'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { AuthorAgentsSection } from './AuthorAgentsSection'
import { AuthorCountsBar } from './AuthorCountsBar'
import { AuthorIdentityBlock } from './AuthorIdentityBlock'
import styles from './AuthorPage.module.css'
import { AuthorPostsBlock } from './AuthorPostsBlock'
import { openAuthorMenu } from './authorMenu'
import type { AuthorProfile } from './authorProfile'
import { UpdateRequestButton } from './UpdateRequestButton'
import { createVisitedAuthor, type VisitedAuthor } from './visitedAuthor'

export default function AuthorPage({ authorId }: { authorId: string }) {
  // Creating the holder already starts the requests for the profile and the posts, so it must
  // outlast single renders. Creating it directly in the render would send them again each time.
  const author = usePageHolder((page) => createVisitedAuthor(page, authorId))
  // The value is tested before the error below. A failed reload therefore leaves the loaded page
  // in place, and the failure view appears only when there is no profile at all.
  const { value: profile, error } = useLoaded(author.profile)
  return (
    <div className={styles.page}>
      {profile ? (
        profile.blockedByAuthor ? (
          <AuthorBlockedView />
        ) : (
          <AuthorView author={author} authorId={authorId} profile={profile} />
        )
      ) : !error ? (
        <LoadingView />
      ) : (
        <div className={styles.failed}>
          <LoadErrorView
            title="作者信息加载失败"
            message={apiErrorTextOr(error, '请稍后重试')}
            retryLabel="点击重试"
            onRetry={() => void author.profile.refresh()}
          />
        </div>
      )}
      <div className={styles.back}>
        <RoundBackButton onTap={() => void router.back()} />
      </div>
    </div>
  )
}

/**
 * Replaces the whole `AuthorView`, so neither the profile's content nor the follow button and menu
 * are rendered for a visitor whom the author has blocked.
 */
const AuthorBlockedView = () => (
  <section className={styles.blocked}>
    <span>
      <Icon name="block" size={34} />
    </span>
    <h2>你已被该用户拉黑</h2>
    <p>对方的主页与智能体暂不可见</p>
  </section>
)

interface AuthorViewProps {
  author: VisitedAuthor
  authorId: string
  profile: AuthorProfile
}

/**
 * Puts the profile together from its sections. The fan count is corrected by the visitor's own
 * tap: with 10 fans on record and a new follow, it shows 11. Once the reloaded profile has 11 fans
 * and `following` set, both flags agree and nothing is added.
 */
function AuthorView({ author, authorId, profile }: AuthorViewProps) {
  // The record is just the starting point here; follows and unfollows tapped since then take
  // precedence.
  const { following, busy } = useFollowing(authorId, profile.following)
  // Trimmed first, so an introduction of nothing but spaces becomes empty and leaves no blank
  // paragraph.
  const introduction = profile.introduction.trim()
  return (
    <CoverPage
      pictureUrl={profile.backgroundUrl}
      videoUrl={profile.backgroundVideoUrl}
      className={styles.cover}
      testId="author-page"
      coverTestId={`author-bg-${profile.userId}`}
      bars={
        !profile.deleted && (
          <div className={styles.corner}>
            {!profile.blockedByViewer && <UpdateRequestButton authorId={authorId} />}
            {!profile.isSelf && <MoreButton author={author} profile={profile} />}
          </div>
        )
      }
    >
      <AuthorIdentityBlock
        profile={profile}
        authorId={authorId}
        following={following}
        followBusy={busy}
        onFollow={() => void author.toggleFollow(following)}
      />
      {introduction && <p className={styles.introduction}>{introduction}</p>}
      {!profile.deleted && (
        <>
          <AuthorCountsBar profile={profile} fanCount={countWithFlag(profile.fanCount, profile.following, following)} />
          <AuthorPostsBlock author={author} authorId={authorId} name={profile.name} />
          <AuthorAgentsSection agents={author.agents} />
        </>
      )}
    </CoverPage>
  )
}

/**
 * While a block or unblock is running, a spinner takes the button's place, so the menu can't be
 * opened with a profile that is about to change.
 */
function MoreButton({ author, profile }: Pick<AuthorViewProps, 'author' | 'profile'>) {
  const isBlocking = useHolder(author.blocking)
  if (isBlocking)
    return (
      <span className={styles.round}>
        <Spinner size={18} color="#fff" />
      </span>
    )
  return (
    <button
      type="button"
      className={styles.round}
      aria-label="更多"
      title="更多"
      onClick={() => void openAuthorMenu(author, profile)}
    >
      <Icon name="more_horiz" size={20} />
    </button>
  )
}
