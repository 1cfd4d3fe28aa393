import type { ReactNode } from 'react'
import { useHolder } from '@/core/holders'
import { endingKindFor } from '@/shared/stories'
import { TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import type { StorySaveEntry } from '../records/storySave'
import { StoryActionButton } from '../StoryActionButton'
import { formatSaveTime, saveSubtitle } from '../saves/saveTexts'
import styles from './EntryPanels.module.css'
import { currentSaveOf, LONGEST_PLAYER_NAME, type StoryEntry } from './storyEntry'

interface EntryPanelCardProps {
  eyebrow: string
  title: string
  children: ReactNode
  testId: string
}

const EntryPanelCard = ({ eyebrow, title, children, testId }: EntryPanelCardProps) => (
  <section className={styles.panel} data-testid={testId}>
    <small className={styles.eyebrow}>{eyebrow}</small>
    <h2>{title}</h2>
    {children}
  </section>
)

function PlayerIdentityFields({ entry, note }: { entry: StoryEntry; note: string }) {
  const name = useHolder(entry.playerName)
  const role = useHolder(entry.playerRole)
  return (
    <>
      <FormTextField
        label="你的名字"
        hint="默认用你的昵称"
        maxLength={LONGEST_PLAYER_NAME}
        value={name}
        onChange={entry.changeName}
        testId="story-player-name"
      />
      <FormTextField
        label="你的身份"
        hint="比如：刚转学来的新生，和他们素不相识"
        maxLength={800}
        minLines={2}
        maxLines={4}
        value={role}
        onChange={entry.describeRole}
        testId="story-player-role"
      />
      <p className={styles.note}>{note}</p>
    </>
  )
}

interface CurrentSaveCardProps {
  save: StorySaveEntry
  count: number
  onOpenSaves: () => void
}

function CurrentSaveCard({ save, count, onOpenSaves }: CurrentSaveCardProps) {
  const ending = save.endingKind ? endingKindFor(save.endingKind) : undefined
  const time = formatSaveTime(save.updatedAt ?? save.createdAt)
  return (
    <div className={styles.save}>
      <div>
        <p className={styles.name}>
          <strong>{save.saveName}</strong>
          {ending && (
            <span style={{ color: ending.color }}>
              {ending.label} · {ending.mark}
            </span>
          )}
        </p>
        {saveSubtitle(save) && <p>{saveSubtitle(save)}</p>}
        {save.lastMessage.trim() && <p className={styles.last}>{save.lastMessage.trim()}</p>}
        <small>
          已进行 {save.turnNo} 轮{time && ` · ${time}`}
        </small>
      </div>
      <TextButton label={count < 2 ? '存档' : `${count} 个存档`} onTap={onOpenSaves} testId="story-manage-saves" />
    </div>
  )
}

/** Asks for the user's name and role, or shows the save that they can continue. */
export function EntryPanels({ entry, hasActive }: { entry: StoryEntry; hasActive: boolean }) {
  const { value: saves = [], loaded, loading } = useHolder(entry.saves)
  const startsAnew = useHolder(entry.startsAnew)
  const entering = useHolder(entry.entering)
  const current = currentSaveOf(saves)
  if (!current && !hasActive) {
    // A save has its own name and role, so wait until it is clear that there is none.
    if (!loaded && loading) return null
    return (
      <EntryPanelCard eyebrow="YOUR PART" title="以你的身份入场" testId="story-entry-panel">
        <PlayerIdentityFields entry={entry} note="开局后会自动存档，之后可以随时另开分支。" />
      </EntryPanelCard>
    )
  }
  return (
    <EntryPanelCard eyebrow="YOUR SAVE" title="接着上次的故事" testId="story-resume-panel">
      {current && <CurrentSaveCard save={current} count={saves.length} onOpenSaves={() => void entry.chooseSave()} />}
      <button
        type="button"
        className={styles.toggle}
        aria-expanded={startsAnew}
        onClick={entry.toggleStartsAnew}
        data-testid="story-new-save-toggle"
      >
        <Icon name={startsAnew ? 'check_circle' : 'radio_button_unchecked'} size={20} />
        从头开始一个新存档
      </button>
      {startsAnew && (
        <div className={styles.anew}>
          <PlayerIdentityFields entry={entry} note="旧存档会保留，可以在存档列表里切回来。" />
          <StoryActionButton
            label="用这个身份开新存档"
            busy={entering}
            onTap={() => void entry.enter(true)}
            testId="story-start-new-save"
          />
        </div>
      )}
    </EntryPanelCard>
  )
}
