import { useHolder } from '@/core/holders'
import { NARRATOR_ID } from '@/shared/stories'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormBox, FormNotice } from '@/ui/form/FormNotice'
import { FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import type { CardEditor } from '../editor/cardEditor'
import { changeAt, removeAt } from './lists'
import styles from './play.module.css'
import { type CardOpening, NEW_OPENING, type PlayCard } from './playCard'

const MOST_OPENINGS = 10

/** The first lines that players see. Each is spoken by the narrator or by a character. */
export function OpeningsSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const openings = useHolder(editor.card, (card) => card.openings)
  const cast = useHolder(editor.card, (card) => card.cast)
  const speakers = [{ id: NARRATOR_ID, name: '旁白', avatarUrl: '' }, ...cast]
  const edit = (change: (openings: readonly CardOpening[]) => readonly CardOpening[]) =>
    editor.change((card) => ({ ...card, openings: change(card.openings) }))
  return (
    <>
      {openings.map(({ speakerId, text }, index) => {
        const chosen = speakers.some(({ id }) => id === speakerId) ? speakerId : NARRATOR_ID
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has no id
          <FormBox key={index} testId={`card-opening-${index}`}>
            <div className={styles.itemHead}>
              <span>第 {index + 1} 句</span>
              {openings.length > 1 && (
                <RemoveEntryButton label="删除这一句" texts={[text]} onRemove={() => edit(removeAt(index))} />
              )}
            </div>
            <div className={styles.speakers}>
              {speakers.map(({ id, name, avatarUrl }) => (
                <button
                  key={id}
                  type="button"
                  aria-pressed={id === chosen}
                  onClick={() => edit(changeAt(index, { speakerId: id }))}
                >
                  {avatarUrl ? (
                    <CachedImageView src={avatarUrl} variant="thumb" width={20} height={20} className={styles.round} />
                  ) : (
                    <Icon name={id === NARRATOR_ID ? 'menu_book' : 'person'} size={16} />
                  )}
                  {name}
                </button>
              ))}
            </div>
            <FormTextField
              value={text}
              onChange={(typed) => edit(changeAt(index, { text: typed }))}
              hint={
                speakerId === NARRATOR_ID
                  ? '旁白：描写环境和气氛，比如「周六早上，客厅里一片狼藉」'
                  : '这个角色开口说的话'
              }
              maxLength={1000}
              minLines={2}
            />
          </FormBox>
        )
      })}
      {openings.length < MOST_OPENINGS && (
        <AddItemButton icon="add" title="再加一句" onTap={() => edit((all) => [...all, NEW_OPENING])} />
      )}
      {cast.length === 0 && <FormNotice text="先添加角色，就能让角色开口说开场白" />}
    </>
  )
}
