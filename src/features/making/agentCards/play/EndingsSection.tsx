import { useHolder } from '@/core/holders'
import { accentStyle } from '@/ui/accent'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormBox } from '@/ui/form/FormNotice'
import { FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import type { CardEditor } from '../editor/cardEditor'
import { MOST_ENDINGS } from './GameSections'
import { changeAt, removeAt } from './lists'
import styles from './play.module.css'
import { type CardEnding, type EndingKind, NEW_ENDING, type PlayCard } from './playCard'

/** None of these is the editor's accent color, which is gold for games. */
const KINDS: Record<EndingKind, { label: string; color: string }> = {
  GOOD: { label: '好结局', color: 'var(--mint)' },
  NORMAL: { label: '普通结局', color: '#8fa3bf' },
  BAD: { label: '坏结局', color: 'var(--error)' },
  HIDDEN: { label: '隐藏结局', color: '#a98bff' },
}
const kindNames = Object.keys(KINDS) as EndingKind[]

export function EndingsSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const endings = useHolder(editor.card, (card) => card.endings)
  const edit = (change: (endings: readonly CardEnding[]) => readonly CardEnding[]) =>
    editor.change((card) => ({ ...card, endings: change(card.endings) }))
  return (
    <>
      {endings.map(({ title, condition, kind }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an ending has no id
        <FormBox key={index} accent={KINDS[kind].color} testId={`card-ending-editor-${index}`}>
          <div className={styles.itemHead}>
            <div className={styles.speakers}>
              {kindNames.map((name) => (
                <button
                  key={name}
                  type="button"
                  aria-pressed={name === kind}
                  style={accentStyle(KINDS[name].color)}
                  onClick={() => edit(changeAt(index, { kind: name }))}
                >
                  {KINDS[name].label}
                </button>
              ))}
            </div>
            <RemoveEntryButton
              label="删除这个结局"
              texts={[title, condition]}
              onRemove={endings.length > 1 ? () => edit(removeAt(index)) : undefined}
            />
          </div>
          <div className={styles.fields}>
            <FormTextField
              value={title}
              onChange={(text) => edit(changeAt(index, { title: text }))}
              hint="结局名，比如 顺利转正"
              maxLength={12}
              compact
            />
            <FormTextField
              value={condition}
              onChange={(text) => edit(changeAt(index, { condition: text }))}
              hint="触发条件（只给 AI 看）：比如 绩效达到 80 以上"
              maxLength={200}
              minLines={2}
            />
          </div>
        </FormBox>
      ))}
      <AddItemButton
        icon="add"
        title="添加结局"
        onTap={endings.length < MOST_ENDINGS ? () => edit((all) => [...all, NEW_ENDING]) : undefined}
        testId="card-add-ending"
      />
    </>
  )
}
