/*
 * Lays out a finished piece under a line with its date and cost. The feature selects one of three
 * views, and each takes from the common content only the fields it needs. Optional parts that are
 * empty are left out together with their headings, so a sparse answer leaves no empty boxes.
 */
import type { ReactNode } from 'react'
import type { InsightFeature } from '@/shared/records/kinds'
import { formatClockTime, formatDate, twoDigits } from '@/ui/text/times'
import styles from './InsightViews.module.css'
import { type DiaryPage, type InsightContent, type InsightResult, joinStory } from './insight'

interface ContentProps {
  content: InsightContent
}

/** "2025.03.05  09:07" */
const formatWritten = (time: Date) => `${formatDate(time, '.')}\u00a0\u00a0${formatClockTime(time)}`

/**
 * A feature without a view here is a type error. The views are function declarations, which are
 * hoisted, so the table can name them before they appear.
 */
const VIEWS: Record<InsightFeature, (props: ContentProps) => ReactNode> = {
  impression: ImpressionView,
  diary: DiaryView,
  conversationStory: ConversationStoryView,
}

/**
 * The time must be a valid date, since toISOString throws on an invalid one. A cost of 0 is shown
 * as "首次免费", a cost of 5 as "5 能量".
 */
export function InsightResultView({ feature, result }: { feature: InsightFeature; result: InsightResult }) {
  const { createdAt, energyCost, content } = result
  // The capital letter matters: JSX would take a lower-case name for an HTML element.
  const View = VIEWS[feature]
  return (
    <article className={styles.result}>
      <p className={styles.meta}>
        <time dateTime={createdAt.toISOString()}>{formatWritten(createdAt)}</time>
        <span>{energyCost > 0 ? `${energyCost} 能量` : '首次免费'}</span>
      </p>
      <View content={content} />
    </article>
  )
}

/** Keeps the line breaks of the text, and lets the user select it. */
const Paragraphs = ({ text }: { text: string }) => (text ? <p className={styles.paragraphs}>{text}</p> : null)

/**
 * An empty title drops the heading and an empty text drops the paragraph, but the card itself
 * remains. Callers therefore check optional texts before they use it.
 */
const SectionCard = ({ title, text }: { title: string; text: string }) => (
  <section className={styles.card}>
    {title && <h3>{title}</h3>}
    <Paragraphs text={text} />
  </section>
)

/**
 * Inside the loop over the sections, content means the text of one section and hides the content
 * of the whole piece. The headline is drawn without a check, unlike the stage, the moments and the
 * unsaid words.
 */
function ImpressionView({ content }: ContentProps) {
  const { headline, relationshipStage, summary, sections, rememberedMoments, unsaidWords } = content
  return (
    <>
      <h2 className={styles.headline}>{headline}</h2>
      {relationshipStage && <p className={styles.stage}>{relationshipStage}</p>}
      <Paragraphs text={summary} />
      {sections.map(({ title, content }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the sections never change
        <SectionCard key={place} title={title} text={content} />
      ))}
      {rememberedMoments.length > 0 && (
        <section className={styles.moments}>
          <h3>我真正记住的</h3>
          <ul>
            {rememberedMoments.map((moment, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two moments may have the same text
              <li key={place}>
                <Paragraphs text={moment} />
              </li>
            ))}
          </ul>
        </section>
      )}
      {unsaidWords && <SectionCard title="一直没有告诉你的话" text={unsaidWords} />}
    </>
  )
}

/**
 * Pages appear in the order in which they came. Their numbers are derived from the position, so
 * the first page, at index 0, gets number 1, whatever its date says.
 */
function DiaryView({ content }: ContentProps) {
  const { headline, summary, pages, afterword } = content
  return (
    <>
      <h2 className={styles.headline}>{headline}</h2>
      <Paragraphs text={summary} />
      {pages.map((page, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pages of a finished diary never change
        <DiaryPageCard key={place} page={page} number={place + 1} />
      ))}
      {afterword && <SectionCard title="末页" text={afterword} />}
    </>
  )
}

/**
 * Empty parts are removed before mood and weather are joined, so no separator is left over: "平静"
 * and "雨" give "平静 · 雨", and a mood alone gives just "平静".
 */
function DiaryPageCard({ page, number }: { page: DiaryPage; number: number }) {
  const { date, title, mood, weather, body, privateNote, theme } = page
  return (
    <section className={styles.card}>
      <p className={styles.pageHead}>
        <b>{twoDigits(number)}</b>
        <span>{date}</span>
        {theme && <i>{theme}</i>}
      </p>
      <h3 className={styles.pageTitle}>{title}</h3>
      {(mood || weather) && <p className={styles.stage}>{[mood, weather].filter(Boolean).join(' · ')}</p>}
      <Paragraphs text={body} />
      {privateNote && <p className={styles.note}>补记：{privateNote}</p>}
    </section>
  )
}

/**
 * The story is joined into one text and shown as a single block, so its line breaks are the only
 * division between its parts.
 */
function ConversationStoryView({ content }: ContentProps) {
  return (
    <>
      <h2 className={`${styles.headline} ${styles.storyTitle}`}>{content.headline}</h2>
      <Paragraphs text={joinStory(content)} />
    </>
  )
}
