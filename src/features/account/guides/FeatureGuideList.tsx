/*
 * Renders the feature guide: the numbered first steps, followed by one expandable tile for each
 * topic. All words come from `guideTopics`. Which tiles are expanded is recorded in a set that the
 * caller owns, so it outlives this component.
 */
import { type CSSProperties, Fragment } from 'react'
import { router } from '@/core/router'
import { Icon } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import styles from './FeatureGuideList.module.css'
import { FIRST_STEPS, GUIDE_TOPICS, type GuideTopic } from './guideTopics'

/**
 * The cast is needed because `CSSProperties` has no entry for custom properties such as `--tone`.
 */
const tone = (color: string) => ({ '--tone': color }) as CSSProperties

/** `open` contains the titles of the expanded topics. It is kept while another tab is shown. */
export const FeatureGuideList = ({ open }: { open: Set<string> }) => (
  <div className={styles.list} data-testid="feature-guide-list">
    <section className={styles.start}>
      <h2>第一次使用，建议这样开始</h2>
      <ol>
        {FIRST_STEPS.map(({ label, color }, index) => (
          <Fragment key={label}>
            {index > 0 && <Icon name="arrow_forward" size={15} color="var(--text-dim)" />}
            <li style={tone(color)}>
              <b>{index + 1}</b>
              {label}
            </li>
          </Fragment>
        ))}
      </ol>
    </section>
    <header className={styles.heading}>
      <h2>按功能查看</h2>
      <small>展开一项，跟着步骤操作</small>
    </header>
    {GUIDE_TOPICS.map((topic) => (
      <GuideTopicTile key={topic.title} topic={topic} open={open} />
    ))}
  </div>
)

/**
 * The title identifies a topic: it is the React key, the entry in `open` and part of the test id.
 * Two topics with the same title would expand together. Steps are keyed by their text, so a topic
 * can't contain the same step twice.
 */
function GuideTopicTile({ topic, open }: { topic: GuideTopic; open: Set<string> }) {
  const { icon, color, title, summary, steps, action } = topic
  return (
    <details
      className={styles.topic}
      data-testid={`guide-topic-${title}`}
      open={open.has(title)}
      onToggle={({ currentTarget }) => {
        // The browser has already expanded or collapsed the element, so the set is changed in
        // place and nothing is rendered again. It must still be kept up to date, because the next
        // render takes the `open` attribute from it and would otherwise undo the user's tap.
        if (currentTarget.open) open.add(title)
        else open.delete(title)
      }}
    >
      <summary>
        <IconTile icon={icon} color={color} />
        <span className={styles.words}>
          <strong>{title}</strong>
          <small>{summary}</small>
        </span>
        <Icon name="expand_more" size={22} className={styles.arrow} />
      </summary>
      <ol className={styles.steps}>
        {steps.map((step, index) => (
          <li key={step}>
            <b>{index + 1}</b>
            {step}
          </li>
        ))}
      </ol>
      {action && (
        <button type="button" className={styles.action} onClick={() => void router.push(action.location)}>
          <Icon name={action.icon} size={17} />
          {action.label}
        </button>
      )}
    </details>
  )
}
