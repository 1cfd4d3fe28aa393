/*
 * Turns the static guideSections data into a tutorial page. Each section becomes a card, and Block
 * picks the markup for each entry in it by its kind. Example entries get their own card, whose
 * rows can be copied as plain text with a long press that starts outside a value.
 */
import type { SyntheticEvent } from 'react'
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { useLongPress } from '@/ui/useLongPress'
import styles from './guide.module.css'
import { type GuideBlock, type GuideSection, guideSections } from './guideContent'

const ORDER = `顺序是：角色先按设定输出（可能带 HTML 面板）→ 正则改写显示内容 → 最后渲染成你看到的样子。

所以正则能删掉美化面板，反过来不行。如果一条美化面板没显示出来，先看看是不是被自己写的正则删掉了。`

/** Explains how to write commands, styled replies and display rules, with examples to copy. */
export default function AuthoringGuidePage() {
  return (
    <PageFrame title="进阶玩法教程" testId="authoring-guide-page">
      <div className={styles.page}>
        <section className={styles.intro}>
          <h2>这三样都是选填的</h2>
          <p>
            不填一样能创建、能聊天。先把角色设定写好再回来看这里，不用一次全学会。下面每个例子都能长按复制，直接改改就能用。
          </p>
        </section>
        {guideSections.map((section) => (
          <SectionCard key={section.title} section={section} />
        ))}
        <section className={styles.card}>
          <h2>三者一起用的时候</h2>
          <p>{ORDER}</p>
        </section>
      </div>
    </PageFrame>
  )
}

/**
 * An example block has no text field, so its joined pairs serve as the React key instead. Two
 * blocks with identical text in one section would share a key.
 */
const SectionCard = ({ section: { icon, title, subtitle, blocks } }: { section: GuideSection }) => (
  <section className={styles.card}>
    <h2>
      <Icon name={icon} size={20} color="var(--accent)" />
      {title}
    </h2>
    <p className={styles.subtitle}>{subtitle}</p>
    {blocks.map((block) => (
      <Block key={block.kind === 'example' ? block.pairs.join() : block.text} block={block} />
    ))}
  </section>
)

/**
 * The early returns narrow the union, so only tip and warning reach the callout at the end. A kind
 * added to GuideBlock needs its own branch before that point.
 */
function Block({ block }: { block: GuideBlock }) {
  if (block.kind === 'example') return <ExampleCard pairs={block.pairs} />
  if (block.kind === 'heading') return <h3>{block.text}</h3>
  // Splitting at double asterisks leaves the marked words at odd positions: plain, bold, plain
  // gives indexes 0, 1, 2. Text that opens with a marker yields an empty first piece, so the
  // parity still holds. Markers must come in pairs, and other kinds show them literally.
  if (block.kind === 'paragraph')
    return <p>{block.text.split('**').map((piece, index) => (index % 2 === 1 ? <b key={piece}>{piece}</b> : piece))}</p>
  return (
    <p className={styles.callout} data-kind={block.kind}>
      <Icon name={block.kind === 'tip' ? 'lightbulb' : 'warning_amber'} size={18} />
      <span>{block.text}</span>
    </p>
  )
}

function ExampleCard({ pairs }: { pairs: readonly (readonly [string, string])[] }) {
  const copy = async () => {
    // One line per pair, such as 名称：小结. The vibration and the message follow only when copyText
    // reports success.
    if (!(await copyText(pairs.map(([key, value]) => `${key}：${value}`).join('\n')))) return
    haptic('medium')
    showSnack('已复制', { seconds: 1 })
  }
  const press = useLongPress(() => void copy())
  // a long press on a value selects text, as everywhere
  const unlessValue =
    <E extends SyntheticEvent>(handle: (event: E) => void) =>
    (event: E) => {
      // closest also matches elements nested inside the dd, not just the dd itself.
      if (!(event.target instanceof Element && event.target.closest('dd'))) handle(event)
    }
  // The two wrapped handlers must come after the spread to replace the originals. The remaining
  // long-press handlers pass through unchanged.
  const handlers = {
    ...press,
    onPointerDown: unlessValue(press.onPointerDown),
    onContextMenu: unlessValue(press.onContextMenu),
  }
  return (
    <div className={styles.example} {...handlers}>
      <dl>
        {pairs.map(([key, value]) => (
          <div key={key}>
            <dt>{key}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <small>长按复制</small>
    </div>
  )
}
