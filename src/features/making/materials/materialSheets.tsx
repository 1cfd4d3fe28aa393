/*
 * Shows one material in a bottom sheet and carries out what the user picks there. The sheet's
 * buttons close it with a choice, and `openMaterialSheet` acts on that choice afterwards, asking
 * once more before a deletion. Renaming takes another path: its dialog opens while the sheet is
 * still there, and the new name comes back through the library's `materials` holder, which the
 * sheet watches.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { IconButton, PrimaryButton, SecondaryButton, TextButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormTextField } from '@/ui/form/FormTextField'
import { MaterialVideoPreview } from '@/ui/media/MaterialVideoPreview'
import { AppBottomSheet, AppDialog, confirmInDialog, showAppDialog, showAppSheet } from '@/ui/sheets'
import styles from './MaterialLibraryPage.module.css'
import { MaterialThumbnail } from './MaterialTile'
import { describeMaterial, type Material, materialErrorText } from './material'
import type { MaterialLibrary } from './materialLibrary'

const confirmDeletion = ({ name }: Material) =>
  confirmInDialog({
    title: '删除素材',
    message: `确定删除「${name}」吗？已经用它做形象的智能体不受影响。`,
    yes: '删除',
    destructive: true,
    yesTestId: 'confirm-delete-material',
  })

/** Shows a material with its actions. Returns whether the user has chosen it. */
export async function openMaterialSheet(
  library: MaterialLibrary,
  material: Material,
  isPicking: boolean,
): Promise<boolean> {
  // The buttons shown depend on `isPicking`: only 'pick' while picking, otherwise 'delete', and
  // 'animate' for images. If the sheet ends without one of these values, nothing is started and
  // the result is false.
  const choice = await showAppSheet<'pick' | 'animate' | 'delete'>(
    ({ close }) => (
      <AppBottomSheet testId="material-sheet">
        <MaterialDetail library={library} material={material} mayRename={!isPicking} />
        <div className={styles.actions}>
          {isPicking ? (
            <PrimaryButton label="使用这个素材" onTap={() => close('pick')} />
          ) : (
            <>
              {material.kind === 'image' && (
                <PrimaryButton icon="animation" label="做成动态图" onTap={() => close('animate')} />
              )}
              <SecondaryButton
                icon="delete_outline"
                label="删除"
                color="var(--error)"
                testId="material-delete"
                onTap={() => close('delete')}
              />
            </>
          )}
        </div>
      </AppBottomSheet>
    ),
    { barrier: 0.72 },
  )
  // Not awaited, so the caller gets its answer while the animation request is still running.
  if (choice === 'animate') void library.animate(material.imageUrl.trim())
  // The question is awaited but the deletion isn't: this function stays pending until the user has
  // answered. Any result other than true counts as a no.
  if (choice === 'delete' && (await confirmDeletion(material)) === true) void library.remove(material)
  return choice === 'pick'
}

interface MaterialDetailProps {
  library: MaterialLibrary
  material: Material
  mayRename: boolean
}

/**
 * Only the name is live. The preview and the description keep showing the material that the sheet
 * was opened with.
 */
function MaterialDetail({ library, material, mayRename }: MaterialDetailProps) {
  const { id, kind, videoUrl, imageUrl } = material
  // the material may be renamed while the sheet is open
  const name = useHolder(library.materials.state, ({ value }) => value?.find((one) => one.id === id)?.name)
  // The watched name is undefined while the list has no value or no longer contains this id. The
  // name from the opening then stays on show.
  const shownName = name ?? material.name
  return (
    <>
      <div className={styles.preview}>
        {kind === 'video' && videoUrl.trim() ? (
          <MaterialVideoPreview videoUrl={videoUrl} coverUrl={imageUrl} />
        ) : (
          <MaterialThumbnail imageUrl={imageUrl} />
        )}
      </div>
      <h2 className={styles.detailName}>
        <span>{shownName}</span>
        {mayRename && (
          <IconButton
            icon="edit"
            size={18}
            label="改名"
            onTap={() => void openRenaming(library, { ...material, name: shownName })}
          />
        )}
      </h2>
      <p className={styles.detail}>{describeMaterial(material)}</p>
    </>
  )
}

/**
 * The caller passes the shown name, not the one from the opening, because the dialog compares with
 * it. After 猫 was renamed to 狗, going back to 猫 must count as a change.
 */
const openRenaming = (library: MaterialLibrary, material: Material) =>
  showAppDialog(({ close }) => <RenameDialog library={library} material={material} onClose={() => close()} />)

interface RenameDialogProps {
  library: MaterialLibrary
  material: Material
  onClose: () => void
}

/** Stays open until the service has saved the name, so that the user doesn't have to type it again. */
function RenameDialog({ library, material, onClose }: RenameDialogProps) {
  const [name, setName] = useState(material.name)
  const [errorText, setErrorText] = useState('')
  const [isSending, setSending] = useState(false)
  // Ties going back to the running request: the guard's answer is worked out from `isSending`.
  useBackGuard(() => !mustWaitForSending(isSending))
  const save = async () => {
    const wanted = name.trim()
    // The text field can still submit during a request, so the busy button alone wouldn't prevent
    // a second one.
    if (isSending) return
    // An empty or unchanged name closes the dialog without a request. "猫 " is trimmed to 猫 and so
    // counts as unchanged.
    if (!wanted || wanted === material.name) return onClose()
    setSending(true)
    try {
      await library.rename(material, wanted)
      onClose()
    } catch (error) {
      setErrorText(materialErrorText(error))
      // Reset only after a failure, to allow another try with the typed text. After a success the
      // dialog closes instead.
      setSending(false)
    }
  }
  return (
    <AppDialog
      title="改名"
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={isSending ? undefined : onClose} />
          <TextButton label="保存" busy={isSending} onTap={() => void save()} />
        </>
      }
    >
      <FormTextField
        value={name}
        onChange={setName}
        hint="给素材起个名字"
        maxLength={30}
        autoFocus
        enterKeyHint="done"
        onSubmit={() => void save()}
      />
      {errorText && <p className={styles.error}>{errorText}</p>}
    </AppDialog>
  )
}
