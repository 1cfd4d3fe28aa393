/*
 * Shows one story before it is played: a loading or error view until its details arrive, then the
 * cover, introduction, cast, chapters, opening and endings, with a button at the bottom that
 * starts or continues it. The data sits in the entry made by `createStoryEntry`, which begins to
 * load as soon as it is created; the components here subscribe to its holders and call its
 * methods. Endings and saves are requested after the details, so the page is first drawn without
 * them, and the gallery and the button label may change a moment later.
 */
import { useEffect, useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { formatStoryCount, NO_ENDINGS, StoryCover, type StoryDetail, storyTypeLabel } from '@/shared/stories'
import { IconButton, SecondaryButton } from '@/ui/buttons'
import { useLetterFont } from '@/ui/fonts/useLetterFont'
import { Icon } from '@/ui/Icon'
import { useInView } from '@/ui/motion'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { reportStory } from '../reportStory'
import { StoryActionButton } from '../StoryActionButton'
import { openStorySaveSheet } from '../saves/StorySaveSheet'
import { EndingGallery } from './EndingGallery'
import { EntryPanels } from './EntryPanels'
import styles from './StoryDetailPage.module.css'
import { CastSection, ChapterSection, DetailSection, OpeningPreviewSection } from './sections'
import { createStoryEntry, type StoryEntry } from './storyEntry'

/** The page about one story, from which it is started. */
export default function StoryDetailPage({ storyId }: { storyId: string }) {
  // The sheet opener is passed in, so the entry doesn't depend on the sheet's component and a test
  // can hand it a simple function instead.
  const entry = usePageHolder((page) => createStoryEntry(page, storyId, openStorySaveSheet))
  const { value: story, loading, error } = useHolder(entry.detail)
  useLetterFont()
  // The story is checked before the error, so a failed refresh that keeps the old story leaves the
  // page open; `load` then reports the failure in a toast.
  if (story) return <OpenStoryDetail story={story} entry={entry} />
  // With neither a story nor an error, the loading view is shown even if `loading` is false, so an
  // error view never appears without an error. The retry runs the same `load` as the first
  // attempt.
  return (
    <div className={`${styles.page} ${styles.unloaded}`}>
      <header className={styles.bar}>
        <RoundBackButton onTap={() => void router.back()} />
      </header>
      {loading || !error ? (
        <LoadingView />
      ) : (
        <LoadErrorView
          title={apiErrorTextOr(error, '故事详情加载失败')}
          retryLabel="重试"
          onRetry={() => void entry.load()}
        />
      )}
    </div>
  )
}

function OpenStoryDetail({ story, entry }: { story: StoryDetail; entry: StoryEntry }) {
  // The endings may still be loading or may have failed, and neither holds up the page. The note
  // in the endings section is left out while `totalPlayers` is below 1.
  const endings = useHolder(entry.endings).value ?? NO_ENDINGS
  const title = useRef<HTMLHeadingElement>(null)
  // While the heading in the hero is in view, the bar has no `data-solid` attribute. Once it
  // isn't, the attribute is present with an empty value, so CSS must test for its presence, not
  // for a value.
  const isTitleSeen = useInView(title)
  // most users play the story next, so load the code for that now
  useEffect(() => router.prepare('/stories/chat/:conversationId'), [])
  return (
    <div className={styles.page} data-testid="story-detail">
      <header className={styles.bar} data-solid={isTitleSeen ? undefined : ''}>
        <RoundBackButton onTap={() => void router.back()} />
        <span className={styles.barTitle}>{story.title}</span>
        {story.isOwner ? (
          <IconButton icon="edit" label="编辑故事" onTap={() => void entry.edit()} testId="story-detail-edit" />
        ) : (
          <IconButton
            icon="flag"
            label="举报故事"
            onTap={() => void reportStory(story.id, story.title)}
            testId="story-detail-report"
          />
        )}
      </header>
      <div className={styles.body}>
        <ScrollArea onRefresh={entry.load} ringTop={56}>
          <section className={styles.hero}>
            <StoryCover src={story.backgroundUrl || story.coverUrl} />
            <div className={styles.heroWords}>
              <span className={styles.type}>
                {storyTypeLabel(story.storyType)} · 第 {story.version} 版
              </span>
              <h1 ref={title}>{story.title}</h1>
              <p>
                <AuthorLink userId={story.authorId} name={story.authorName} className={styles.author}>
                  由 {story.authorName} 创作
                </AuthorLink>
                {` · ${formatStoryCount(story.playCount)} 次开局`}
              </p>
            </div>
          </section>
          <div className={styles.sections}>
            <StoryIntroSection story={story} />
            {story.playable && <EntryPanels entry={entry} hasActive={story.activeConversationId !== undefined} />}
            <CastSection story={story} />
            <ChapterSection story={story} />
            <OpeningPreviewSection story={story} />
            <DetailSection
              eyebrow="ENDINGS"
              title="结局图鉴"
              note={
                endings.totalPlayers >= 1 ? `${formatStoryCount(endings.totalPlayers)} 位旅人走到过结局` : undefined
              }
            >
              <EndingGallery endings={endings} />
            </DetailSection>
          </div>
        </ScrollArea>
      </div>
      <EnterBar story={story} entry={entry} />
    </div>
  )
}

/**
 * The comments button passes on `backgroundUrl` as it is, without the fallback to the cover that
 * the hero uses.
 */
const StoryIntroSection = ({ story }: { story: StoryDetail }) => (
  <section className={styles.intro}>
    <p>{story.introduction}</p>
    {story.backgroundMusicName && (
      <p className={styles.music}>
        <Icon name="music_note" size={16} />
        <span>{story.backgroundMusicName}</span>
      </p>
    )}
    <SecondaryButton
      label="查看故事评论区"
      icon="forum"
      height={44}
      onTap={() => void router.push('/storyComment', { story_id: story.id, share_background_url: story.backgroundUrl })}
    />
  </section>
)

/**
 * `enter(false)` continues the current save and creates one if there is none, so one call serves
 * both labels. If the story isn't playable, the button gets no tap handler and no icon.
 */
function EnterBar({ story, entry }: { story: StoryDetail; entry: StoryEntry }) {
  const saves = useHolder(entry.saves).value ?? []
  const entering = useHolder(entry.entering)
  // Either source is enough. The saves arrive after the story, so `activeConversationId` gives the
  // right label at once; if it is undefined, a loaded list with one save still turns the label
  // into "继续故事".
  const hasSave = saves.length > 0 || story.activeConversationId !== undefined
  const label = hasSave ? '继续故事' : '开始故事'
  return (
    <footer className={styles.enter}>
      <StoryActionButton
        label={story.playable ? label : '故事暂不可进入'}
        icon={story.playable ? (hasSave ? 'play_arrow' : 'auto_stories') : undefined}
        height={52}
        busy={entering}
        onTap={story.playable ? () => void entry.enter(false) : undefined}
        testId="story-enter"
      />
    </footer>
  )
}
