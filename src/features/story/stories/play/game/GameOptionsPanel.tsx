import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { asyncHolder, useLoaded } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { Icon } from '@/ui/Icon'
import { prefersReducedMotion } from '@/ui/motion'
import type { StorySuggestion } from '../../records/storyState'
import styles from './game.module.css'

const FOLDED = 'card_game_options_collapsed'

/** Whether the options are folded. This applies to all games and is kept on the device. */
const folded = perUser(() => asyncHolder(async () => (await userPrefs().readBool(FOLDED)) === true))

function setFolded(isFolded: boolean) {
  folded.set(isFolded)
  userPrefs().write(FOLDED, isFolded).catch(console.debug)
}

interface GameOptionsPanelProps {
  options: readonly StorySuggestion[]
  enabled: boolean
  onSelect: (text: string) => void
}

const FOLDING = { duration: 200, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' }

/** Lets the player choose what to do next. */
export function GameOptionsPanel(props: GameOptionsPanelProps) {
  const isFolded = useLoaded(folded).value ?? false
  const frame = useRef<HTMLDivElement>(null)
  const fold = (next: boolean) => {
    const before = frame.current?.offsetHeight
    flushSync(() => setFolded(next))
    const height = `${frame.current?.offsetHeight}px`
    if (!prefersReducedMotion()) frame.current?.animate([{ height: `${before}px` }, { height }], FOLDING)
  }
  return (
    <div ref={frame} className={styles.folding}>
      <OptionList {...props} isFolded={isFolded} onFold={fold} />
    </div>
  )
}

interface OptionListProps extends GameOptionsPanelProps {
  isFolded: boolean
  onFold: (isFolded: boolean) => void
}

function OptionList({ options, enabled, onSelect, isFolded, onFold }: OptionListProps) {
  if (isFolded)
    return (
      <button
        type="button"
        className={styles.folded}
        onClick={() => onFold(false)}
        data-testid="card-game-options-expand"
      >
        <Icon name="list" size={17} />
        <p>
          <b>{options.length} 个选项</b>：{options.map(({ label }) => label).join(' / ')}
        </p>
        展开
        <Icon name="expand_more" size={18} />
      </button>
    )
  return (
    <section className={styles.options} data-testid="card-game-options">
      <header className={styles.count}>
        {options.length} 个选项
        <button type="button" onClick={() => onFold(true)} data-testid="card-game-options-collapse">
          收起
          <Icon name="expand_less" size={18} />
        </button>
      </header>
      <div className={styles.list}>
        {options.map(({ label, text }, place) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: options are named by their position (A, B, C)
            key={place}
            type="button"
            className={styles.option}
            disabled={!enabled}
            data-testid={`card-game-option-${place}`}
            onClick={() => onSelect(text)}
          >
            <i>{String.fromCharCode(65 + place)}</i>
            <span>
              {label}
              {text !== label && <small>{text}</small>}
            </span>
          </button>
        ))}
      </div>
    </section>
  )
}
