/*
 * Shows the page where the user picks, saves or removes a chat background. The state lives in the
 * editor from `createBackgroundEditor`: the component reads the picked picture and the saving flag
 * from it and hands taps back to it. Picking only changes the preview, and nothing is sent until
 * the user saves or clears. The requests and the question before clearing come from the caller, so
 * one page serves agents and groups alike.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PageFrame } from '@/ui/PageFrame'
import type { BackgroundRequests } from './api'
import { createBackgroundEditor } from './backgroundEditor'
import styles from './ChatBackgroundEditor.module.css'

interface ChatBackgroundEditorProps {
  /** The name of the agent or group. */
  name: string
  /**
   * Without a URL the button that restores the default isn't shown, and the preview stays plain
   * until a picture is picked.
   */
  currentUrl: string | undefined
  clearQuestion: string
  requests: BackgroundRequests
}

/** Lets the user choose the background of a chat, with a preview. Closes with a `BackgroundChange`. */
export function ChatBackgroundEditor({ name, currentUrl, clearQuestion, requests }: ChatBackgroundEditorProps) {
  const editor = usePageHolder((page) => createBackgroundEditor(page, requests, clearQuestion))
  const picked = useHolder(editor.picked)
  const isSaving = useHolder(editor.saving)
  // Gives no handler while a change is being saved, so a tap can't start another one.
  const unlessSaving = (action: () => Promise<void>) => (isSaving ? undefined : () => void action())
  return (
    <PageFrame
      title="设置聊天背景"
      testId="chat-background"
      footer={
        <div className={styles.footer}>
          <PrimaryButton
            label="使用此背景"
            glow={false}
            busy={isSaving}
            busyLabel="正在保存"
            testId="background-save"
            onTap={picked && unlessSaving(editor.save)}
          />
        </div>
      }
    >
      <div className={styles.content}>
        <Preview name={name} address={picked?.address ?? currentUrl} />
        <div className={styles.buttons}>
          <SecondaryButton
            label={picked ? '重新选择' : '选择图片'}
            icon="photo_library"
            testId="background-choose"
            onTap={unlessSaving(editor.choose)}
          />
          {currentUrl && <SecondaryButton label="恢复默认背景" icon="restart_alt" onTap={unlessSaving(editor.clear)} />}
        </div>
      </div>
    </PageFrame>
  )
}

/**
 * The key on the image makes React mount a new view when the address changes, instead of reusing
 * the one of the previous picture.
 */
const Preview = ({ name, address }: { name: string; address: string | undefined }) => (
  <div className={styles.preview} role="img" aria-label={`${name}的聊天背景预览`}>
    {address && (
      <div className={styles.picture}>
        <CachedImageView key={address} src={address} eager />
      </div>
    )}
    <p className={styles.bar}>{name}</p>
    <p className={styles.bubble}>这里看起来很舒服。</p>
    <p className={styles.bubble} data-mine="">
      以后就在这个背景里聊天。
    </p>
    <span className={styles.input} />
  </div>
)
