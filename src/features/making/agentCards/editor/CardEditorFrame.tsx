import type { ReactNode } from 'react'
import { useHolder, type Watchable } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { RestoredNotice, type RestoredWork } from '@/shared/restoredWork'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { LoadedForm } from '@/ui/form/LoadedForm'
import type { CardEditorState } from './cardEditor'
import type { CardFace } from './cardFace'

interface CardEditorFrameProps {
  title: string
  tag: string
  accent: string
  editor: {
    readonly state: Watchable<CardEditorState>
    readonly card: Watchable<CardFace>
    readonly restored: RestoredWork
    load(): Promise<void>
    mayLeave(): boolean
  }
  publicNotice: string
  /** Saving isn't possible, for example while the AI is writing. */
  disabled?: boolean
  onSave: () => void
  saveTestId: string
  /** the sections */
  children: ReactNode
}

/** The page around a card editor. The form and the save button only appear when the card has been loaded. */
export function CardEditorFrame(props: CardEditorFrameProps) {
  const { title, tag, accent, editor, publicNotice, disabled, onSave, saveTestId, children } = props
  const { phase, errorText, saving } = useHolder(editor.state)
  const isPublic = useHolder(editor.card, (card) => card.isPublic)
  useBackGuard(editor.mayLeave)
  const bottomBar = phase === 'ready' && (
    <FormBottomBar note={<FormNotice text={isPublic ? publicNotice : '仅自己可见，不送审，随时可以改成公开'} />}>
      <FormMainButton
        icon="check"
        label={isPublic ? '保存并提交审核' : '保存'}
        busy={saving}
        onTap={disabled ? undefined : onSave}
        testId={saveTestId}
      />
    </FormBottomBar>
  )
  return (
    <FormPage
      title={title}
      tag={tag}
      accent={accent}
      notice={phase === 'ready' && <RestoredNotice restored={editor.restored} />}
      bottomBar={bottomBar}
    >
      <LoadedForm phase={phase} errorText={errorText} saving={saving} onRetry={() => void editor.load()}>
        {children}
      </LoadedForm>
    </FormPage>
  )
}
