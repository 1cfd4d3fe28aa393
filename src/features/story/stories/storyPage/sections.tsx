/*
 * Draws the parts of the story page that need nothing but the story's details: cast, chapters and
 * opening lines. They share the frame `DetailSection`, which the page also uses for the endings,
 * and keep no state of their own. Missing data is handled differently in each: an empty cast gets
 * a hint, chapters depend on the story type first, and an opening without messages isn't drawn.
 * Tapping a character opens a sheet or a page.
 */
import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { NARRATOR_ID, type StoryCharacter, type StoryDetail } from '@/shared/stories'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { StoryAvatar } from '../play/view/StoryAvatar'
import styles from './sections.module.css'

interface DetailSectionProps {
  eyebrow: string
  title: string
  /**
   * Undefined or an empty string leaves the header with the title alone.
   */
  note?: string
  children: ReactNode
}

export const DetailSection = ({ eyebrow, title, note, children }: DetailSectionProps) => (
  <section className={styles.section}>
    <small className={styles.eyebrow}>{eyebrow}</small>
    <header className={styles.header}>
      <h2>{title}</h2>
      {note && <span>{note}</span>}
    </header>
    {children}
  </section>
)

/** Shows a character that isn't an agent and so has no page. */
const showCharacter = ({ name, avatarUrl, introduction }: StoryCharacter) =>
  showAppSheet(() => (
    <AppBottomSheet padding="8px 28px 28px">
      <div className={styles.character}>
        <StoryAvatar picture={avatarUrl} name={name} size={112} />
        <h2>{name}</h2>
        <small>本故事中的角色</small>
        <p>{introduction.trim() || '作者没有写这个角色的介绍，进入故事去认识 ta 吧。'}</p>
      </div>
    </AppBottomSheet>
  ))

/**
 * `CastSection` picks its icon by the same `isCustom` flag, an info sign for the sheet and an
 * arrow for the page, so change both together.
 */
const openCharacter = (character: StoryCharacter) =>
  character.isCustom ? showCharacter(character) : router.push('/modelInfo', character.agentId)

/**
 * `agentId` is the React key, so it must be unique within the cast, custom characters included. An
 * introduction of nothing but spaces is trimmed away and adds no empty line.
 */
export const CastSection = ({ story }: { story: StoryDetail }) => (
  <DetailSection eyebrow="THE CAST" title="即将与你相遇的人" note={`${story.characters.length} 位`}>
    {story.characters.length === 0 && <p className={styles.none}>作者还没有配置可用角色</p>}
    {story.characters.map((character) => (
      <Tappable key={character.agentId} className={styles.member} onTap={() => void openCharacter(character)}>
        <StoryAvatar picture={character.avatarUrl} name={character.name} size={52} />
        <span className={styles.words}>
          <strong>{character.name}</strong>
          {character.introduction.trim() && <span>{character.introduction.trim()}</span>}
        </span>
        <Icon name={character.isCustom ? 'info_outlined' : 'chevron_right'} size={20} />
      </Tappable>
    ))}
  </DetailSection>
)

export function ChapterSection({ story: { storyType, chapters } }: { story: StoryDetail }) {
  // This differs from a PLOTTED story without chapters, which keeps the section and explains that
  // the plot is drafted after the start.
  if (storyType !== 'PLOTTED') return null
  return (
    <DetailSection
      eyebrow="CHAPTERS"
      title="主线章节"
      note={chapters.length > 0 ? `共 ${chapters.length} 章` : undefined}
    >
      {chapters.length === 0 && (
        <p className={styles.none}>作者没有预设章节，开局后导演会按故事设定拟一份主线，一章章推进到结局。</p>
      )}
      <ol className={styles.chapters}>
        {chapters.map((title, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: chapters are identified by their position
          <li key={place}>
            <span>第 {place + 1} 章</span>
            <strong>{title}</strong>
          </li>
        ))}
      </ol>
    </DetailSection>
  )
}

/**
 * With 3 opening messages, the first 2 are shown and the line about more follows; with exactly 2,
 * that line is absent.
 */
const SHOWN_LINES = 2

export function OpeningPreviewSection({ story: { openingMessages } }: { story: StoryDetail }) {
  if (openingMessages.length === 0) return null
  return (
    <DetailSection eyebrow="FIRST SCENE" title="开场预览">
      <div className={styles.opening}>
        {openingMessages.slice(0, SHOWN_LINES).map(({ id, speakerAgentId, speakerName, content }) => {
          // Narration is shown without a speaker's name and carries `data-narrator`, so CSS can
          // style it apart from speech.
          const isNarrator = speakerAgentId === NARRATOR_ID
          return (
            <p key={id} data-narrator={isNarrator ? '' : undefined} data-testid={`story-opening-preview-${id}`}>
              {!isNarrator && <b>{speakerName}：</b>}
              {content}
            </p>
          )
        })}
        {openingMessages.length > SHOWN_LINES && <small>……更多开场，进入故事后揭晓</small>}
      </div>
    </DetailSection>
  )
}
