/*
 * Lets the user add or edit one relation in a sheet. The label is kept as unsaved text on the
 * device under a place derived from the subject, while the target, colour and direction live only
 * in the component. Saving goes through the shared editor; only after success is the unsaved text
 * dropped and the sheet closed. `openRelationSheet` is the way in, and it first clears text that
 * has already become a relation.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { RestoredNotice } from '@/shared/restoredWork'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { showAppSheet } from '@/ui/sheets'
import styles from './RelationEditorSheet.module.css'
import type { RelationEditor } from './relationEditor'
import { RELATION_COLORS, type RelationEdge } from './relationGraph'

/**
 * Suggestions for the label; `takeSuggestion` also gets the whole list, not just the tapped one.
 */
const PRESETS = ['朋友', '恋人', '师父', '徒弟', '宿敌', '兄妹', '同僚', '创造者']
const LONGEST = 20

/** The relation to edit, or the agent at which a new one starts. */
type Subject = RelationEdge | { readonly fromAgentId: string }

/** The name under which the unsaved text is stored on the device. */
const placeOf = (subject: Subject) => `relation ${'id' in subject ? subject.id : `of ${subject.fromAgentId}`}`

interface RelationEditorSheetProps {
  editor: RelationEditor
  subject: Subject
  onClose: () => void
}

/**
 * Both ends of a stored relation are fixed and shown as text. Only a new relation offers the list
 * of agents, in which the starting agent is disabled.
 */
function RelationEditorSheet({ editor, subject, onClose }: RelationEditorSheetProps) {
  // Only a stored relation has an id, so `stored` is undefined for a new one and decides titles,
  // initial values and the id that is sent.
  const stored = 'id' in subject ? subject : undefined
  const { fromAgentId } = subject
  const [toAgentId, setToAgentId] = useState(stored?.toAgentId ?? '')
  // The same place must be used for reading, writing and dropping. A relation with id 7 gives
  // "relation 7", a new one from agent a gives "relation of a", so their texts do not mix.
  const place = placeOf(subject)
  const [label, setLabel, restored] = useUnsavedText(place, stored?.label)
  const [colorIndex, setColorIndex] = useState(stored?.colorIndex ?? 0)
  const [directed, setDirected] = useState(stored?.directed ?? false)
  const { selectable, busy } = useHolder(editor.state)
  const page = usePage()
  // The current text is read from the store when it is needed, not from the `label` of this
  // render. Without unsaved text the stored label counts, and for a new relation the empty string.
  const take = (preset: string) =>
    takeSuggestion(page, { get: () => unsavedTexts.read(place) ?? stored?.label ?? '', set: setLabel }, PRESETS, preset)
  // Asks the editor for `busy` at the moment of going back, because the value from the last render
  // could be out of date.
  useBackGuard(() => !mustWaitForSending(editor.state.get().busy))

  // A relation needs two different agents and a label that is more than spaces. Until then the
  // main button has no `onTap`.
  const isComplete = fromAgentId !== '' && toAgentId !== '' && fromAgentId !== toAgentId && label.trim() !== ''
  // The sheet stays open until the relation is saved, so that no text gets lost.
  const save = async () => {
    // The id is undefined for a new relation. The label is trimmed here, so the text field may
    // keep its outer spaces while the user types.
    const draft = { id: stored?.id, fromAgentId, toAgentId, label: label.trim(), directed, colorIndex }
    // On a falsy result everything stays as it is, and the user can try again with the same input.
    if (!(await editor.save(draft))) return
    // Must come after the successful save, otherwise a failure could cost the user the text.
    unsavedTexts.drop(place)
    onClose()
  }
  return (
    <FormSheet
      title={stored ? '编辑关系' : '添加关系'}
      onClose={() => {
        // Closing is ignored while a save is running, so its result still finds the sheet open.
        if (!busy) onClose()
      }}
      footer={
        <FormMainButton
          icon="check"
          label={stored ? '保存' : '添加'}
          busy={busy}
          onTap={isComplete ? () => void save() : undefined}
        />
      }
    >
      <RestoredNotice restored={restored} />
      {stored ? (
        <p className={styles.pair}>
          {editor.nameOf(fromAgentId)}
          <Icon name={directed ? 'arrow_forward' : 'sync_alt'} size={16} />
          {editor.nameOf(toAgentId)}
        </p>
      ) : (
        <>
          <h3 className={styles.heading}>当前角色</h3>
          <p className={styles.pair}>{editor.nameOf(fromAgentId)}</p>
          <h3 className={styles.heading}>关系对象</h3>
          <ul className={styles.agents}>
            {selectable.map((agent) => (
              <li key={agent.agentId}>
                <button
                  type="button"
                  className={styles.agent}
                  aria-pressed={agent.agentId === toAgentId}
                  disabled={agent.agentId === fromAgentId}
                  onClick={() => setToAgentId(agent.agentId)}
                >
                  <CircularAvatar picture={agent.avatarUrl} radius={13} />
                  {agent.agentName}
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
      <FormTextField label="关系名称" value={label} onChange={setLabel} hint="如：师父、宿敌" maxLength={LONGEST} />
      <div className={styles.presets}>
        {PRESETS.map((preset) => (
          <button
            key={preset}
            type="button"
            onClick={() => {
              haptic('selection')
              take(preset)
            }}
          >
            {preset}
          </button>
        ))}
      </div>
      <h3 className={styles.heading}>连线颜色</h3>
      <div className={styles.colors}>
        {RELATION_COLORS.map((color, index) => (
          <button
            key={color}
            type="button"
            style={{ background: color }}
            aria-label={`颜色 ${index + 1}`}
            aria-pressed={index === colorIndex}
            onClick={() => {
              haptic('selection')
              setColorIndex(index)
            }}
          />
        ))}
      </div>
      <FormSwitchRow
        icon="trending_flat"
        title="单向关系"
        subtitle="画成带箭头的线，从起点指向终点"
        value={directed}
        onChange={setDirected}
      />
    </FormSheet>
  )
}

/**
 * Prepares the unsaved text before the sheet is mounted, because the sheet picks it up on its
 * first render.
 */
export function openRelationSheet(editor: RelationEditor, subject: Subject): Promise<unknown> {
  const place = placeOf(subject)
  // Trimmed in the same way as the label in `save`; otherwise " 朋友 " would not match the saved
  // "朋友". Without stored text this is undefined and matches no label.
  const text = unsavedTexts.read(place)?.trim()
  // The graph may not be loaded yet; then there are no edges and the unsaved text is kept.
  const { edges = [] } = editor.state.get().graph ?? {}
  const isThere = edges.some((edge) => edge.fromAgentId === subject.fromAgentId && edge.label === text)
  // a new relation was added after all, although the answer got lost
  if (isThere && !('id' in subject)) unsavedTexts.drop(place)
  return showAppSheet(({ close }) => <RelationEditorSheet editor={editor} subject={subject} onClose={() => close()} />)
}
