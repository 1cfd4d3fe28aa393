import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { newStoryCharacter, openStoryCharacterSheet, type StoryCustomCharacter } from '@/features/story/stories'
import { showSnack } from '@/ui/feedback'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormTag } from '@/ui/form/FormTag'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import type { CardEditor } from '../editor/cardEditor'
import styles from './play.module.css'
import { type PlayCard, removeCharacter } from './playCard'
import { playCardTexts } from './playCardTexts'

export const MOST_CHARACTERS = 5

/** Replaces the character with the same id. If there is none, adds the character at the end. */
export const putCharacter = (card: PlayCard, character: StoryCustomCharacter): PlayCard => ({
  ...card,
  cast: card.cast.some(({ id }) => id === character.id)
    ? card.cast.map((other) => (other.id === character.id ? character : other))
    : [...card.cast, character],
})

export function CharactersSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const page = usePage()
  const cast = useHolder(editor.card, (card) => card.cast)
  const texts = playCardTexts[editor.card.get().kind]
  const edit = async (known?: StoryCustomCharacter) => {
    if (!known && editor.card.get().cast.length >= MOST_CHARACTERS) return showSnack('最多 5 位角色')
    const character = await openStoryCharacterSheet({
      character: known ?? newStoryCharacter(),
      isNew: !known,
      texts: texts.sheet,
    })
    if (character && page.alive) editor.change((card) => putCharacter(card, character))
  }
  return (
    <>
      {cast.map((character, index) => (
        <CharacterTile
          key={character.id}
          character={character}
          testId={`card-character-${index}`}
          onTap={() => void edit(character)}
          onRemove={() => editor.change((card) => removeCharacter(card, character.id))}
        />
      ))}
      <AddItemButton
        icon="person_add"
        title="添加角色"
        subtitle={cast.length === 0 ? texts.addCharacter : undefined}
        large={cast.length === 0}
        onTap={cast.length < MOST_CHARACTERS ? () => void edit() : undefined}
        testId="card-add-character"
      />
    </>
  )
}

interface CharacterTileProps {
  character: StoryCustomCharacter
  onTap: () => void
  onRemove: () => void
  testId: string
}

function CharacterTile({ character, onTap, onRemove, testId }: CharacterTileProps) {
  const { name, avatarUrl, sex, introduction, persona } = character
  return (
    <article className={styles.character} data-testid={testId}>
      <button type="button" className={styles.openCharacter} aria-label={`编辑 ${name}`} onClick={onTap} />
      <span className={styles.face}>
        {avatarUrl ? <CachedImageView src={avatarUrl} variant="thumb" /> : (graphemes(name)[0] ?? '?')}
      </span>
      <div className={styles.words}>
        <b>
          {name}
          {sex && <FormTag text={sex} />}
          {!avatarUrl && <FormTag text="缺头像" color="var(--warning)" />}
        </b>
        <p>{introduction.trim() || persona.trim() || '还没写人物设定，点这里补上'}</p>
      </div>
      <RemoveEntryButton icon="close" label="移除角色" texts={[introduction, persona]} onRemove={onRemove} />
    </article>
  )
}
