import { asyncHolder, useLoaded } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { Icon } from '@/ui/Icon'
import type { StorySuggestion } from '../../records/storyState'
import styles from './game.module.css'

const FOLDED = 'card_game_options_collapsed'

/** Whether the options are folded away: one choice for all games, kept on the device. */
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

/** What a player can do next. */
export function GameOptionsPanel({ options, enabled, onSelect }: GameOptionsPanelProps) {
  const isFolded = useLoaded(folded).value ?? false
  if (isFolded)
    return (
      <button
        type="button"
        className={styles.folded}
        onClick={() => setFolded(false)}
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
        <button type="button" onClick={() => setFolded(true)} data-testid="card-game-options-collapse">
          收起
          <Icon name="expand_less" size={18} />
        </button>
      </header>
      <div className={styles.list}>
        {options.map(({ label, text }, place) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: an option is its letter, which comes from its place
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
