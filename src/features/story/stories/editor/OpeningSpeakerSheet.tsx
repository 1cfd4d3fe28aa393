import { NARRATOR_ID } from '@/shared/stories'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { StoryAvatar } from '../play/view/StoryAvatar'
import styles from './editor.module.css'
import type { CastMember } from './storyDraft'

export const SpeakerFace = ({ speaker, isNarration }: { speaker?: CastMember; isNarration: boolean }) =>
  isNarration ? (
    <span className={styles.narrator}>
      <Icon name="menu_book" size={22} />
    </span>
  ) : (
    <StoryAvatar picture={speaker?.avatarUrl ?? ''} name={speaker?.name ?? ''} size={44} round />
  )

/** Returns the id of a character, or `NARRATOR_ID`. */
export const pickOpeningSpeaker = (cast: readonly CastMember[], current?: string) =>
  showAppSheet<string>(({ close }) => (
    <AppBottomSheet title="选择开场发言者" padding="0 14px 16px" testId="story-speakers">
      <SpeakerRow isCurrent={current === NARRATOR_ID} onTap={() => close(NARRATOR_ID)} />
      {cast.map((speaker) => (
        <SpeakerRow
          key={speaker.id}
          speaker={speaker}
          isCurrent={current === speaker.id}
          onTap={() => close(speaker.id)}
        />
      ))}
    </AppBottomSheet>
  ))

interface SpeakerRowProps {
  /** Undefined for the narrator. */
  speaker?: CastMember
  isCurrent: boolean
  onTap: () => void
}

function SpeakerRow({ speaker, isCurrent, onTap }: SpeakerRowProps) {
  const note = speaker ? speaker.introduction.trim() : '环境、动作、心理或场景转场'
  return (
    <Tappable className={styles.speakerRow} onTap={onTap}>
      <SpeakerFace speaker={speaker} isNarration={!speaker} />
      <span className={styles.words}>
        <b>
          <span>{speaker?.name ?? '旁白'}</span>
        </b>
        {note && <small data-single>{note}</small>}
      </span>
      {isCurrent && <Icon name="check" size={20} color="var(--accent)" />}
    </Tappable>
  )
}
