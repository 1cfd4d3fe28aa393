/*
 * Lets the user edit their pictures, name, introduction and background video. `createOpening`
 * first refreshes the profile and opens the kept form; `Editor` is mounted only when both are
 * there. The editor object then holds the fields, uploads and saving state that the form, the save
 * button and the back guard share.
 */
import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { stateHolder, useHolder } from '@/core/holders'
import { type Page, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { BackgroundVideoSection, createBackgroundVideo } from '@/features/making/backgroundVideo'
import { haptic } from '@/platform/phone'
import type { KeptForm } from '@/shared/keptForm'
import { type UserProfile, userProfile } from '@/shared/people/userProfile'
import { RestoredNotice } from '@/shared/restoredWork'
import { ActionButton } from '@/ui/buttons'
import { mustWaitForSending, showSnack } from '@/ui/feedback'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { PageFrame } from '@/ui/PageFrame'
import { confirmInDialog } from '@/ui/sheets'
import { LoadErrorView, LoadingView } from '@/ui/states'
import styles from './ProfileEditorPage.module.css'
import { ProfileAvatar, ProfileBackground } from './ProfilePictures'
import { IntroductionField, NicknameField } from './ProfileTextFields'
import { createProfileEditor, openProfileFields, type ProfileEditor, type ProfileFields } from './profileEditor'

interface Opened {
  /** Loaded when the page opens, so that the form doesn't begin with outdated values. */
  readonly profile: UserProfile
  /**
   * The form's unsaved content, which can outlast the page. `createOpening` closes it together
   * with the page.
   */
  readonly kept: KeptForm<ProfileFields>
}

interface Opening {
  readonly opened?: Opened
  readonly error?: unknown
}

/**
 * `load` runs at once and again for each retry. Setting the empty state first removes an old
 * error, so the page shows the loading view again.
 */
function createOpening(page: Page) {
  const state = stateHolder<Opening>({})
  const load = async () => {
    state.set({})
    await userProfile.refresh()
    const { value: profile, error } = userProfile.state.get()
    // The outcome is read from the holder's state. An error counts even if there is a value, which
    // may then be from an earlier load.
    if (error || !profile) return state.set({ error: error ?? new Error('no profile') })
    const kept = await openProfileFields(profile)
    page.onClose(kept.close)
    state.set({ opened: { profile, kept } })
  }
  void load()
  return { state, load }
}

export default function ProfileEditorPage() {
  const { state, load } = usePageHolder(createOpening)
  const { opened, error } = useHolder(state)
  if (opened) return <Editor {...opened} />
  return (
    <PageFrame title="编辑资料">
      {error ? (
        <LoadErrorView message={apiErrorTextOr(error, '请稍后重试')} retryLabel="重试" onRetry={() => void load()} />
      ) : (
        <LoadingView label="加载中..." />
      )}
    </PageFrame>
  )
}

const confirmLeaving = () =>
  confirmInDialog({
    title: '放弃修改？',
    message: '你有未保存的更改，\n确定要放弃吗？',
    icon: 'edit_note',
    yes: '放弃',
    destructive: true,
  })

function Editor({ profile, kept }: Opened) {
  const page = usePage()
  // The function form of `useState` creates the editor only for the first render. A new one on
  // each render would drop the connection to running uploads.
  const [editor] = useState(() => createProfileEditor(page, profile, kept))
  const { errorText, saving } = useHolder(editor.state)
  // The video is separate from the editor, so leaving and saving have to ask its `mayLeave` too.
  const video = usePageHolder((own) => createBackgroundVideo(own))
  // the form's background picture is the video's cover, once it has been uploaded
  const coverUrl = useHolder(editor.background.state, ({ url }) => url)

  // The order matters. A running save or upload refuses first, without a question. An unchanged
  // form leaves the decision to the video. A changed form needs a clear yes, and only then does
  // `forget` drop the kept content; after any other answer the page and its content stay.
  useBackGuard(async () => {
    if (mustWaitForSending(editor.state.get().saving)) return false
    if (editor.isUploading()) {
      showSnack('图片还在上传中，请稍后')
      return false
    }
    if (!editor.isChanged()) return video.mayLeave()
    haptic('medium')
    const isSure = (await confirmLeaving()) === true
    if (isSure) await editor.forget()
    return isSure
  })

  const save = async () => {
    // If the video holds the user back, nothing is sent. If `save` gives false, the page stays
    // open, and the banner can show the reason.
    if (!(await video.mayLeave()) || !(await editor.save())) return
    void userProfile.refresh()
    haptic('heavy')
    page.close(true)
  }
  return (
    <PageFrame title="编辑资料" actions={<SaveButton editor={editor} onTap={() => void save()} />}>
      <RestoredNotice restored={editor.restored} />
      <div className={styles.form} inert={saving}>
        <FormErrorBanner message={errorText} />
        <h2>主页背景</h2>
        <ProfileBackground field={editor.background} loadedUrl={profile.backgroundUrl} />
        <BackgroundVideoSection video={video} backgroundPictureUrl={coverUrl} />
        <h2>头像</h2>
        <ProfileAvatar field={editor.avatar} />
        <h2>昵称</h2>
        <NicknameField editor={editor} />
        <h2>个人介绍</h2>
        <IntroductionField editor={editor} />
      </div>
    </PageFrame>
  )
}

function SaveButton({ editor, onTap }: { editor: ProfileEditor; onTap: () => void }) {
  const { saving } = useHolder(editor.state)
  const isAvatarUploading = useHolder(editor.avatar.state, (state) => state.uploading)
  const isBackgroundUploading = useHolder(editor.background.state, (state) => state.uploading)
  // The result isn't used, but the subscription is needed: `isChanged` reads the editor directly,
  // and without a render after each edit the button would keep its old state.
  useHolder(editor.fields)
  const isChanged = editor.isChanged()
  return (
    <ActionButton
      label="保存"
      className={styles.save}
      spinnerSize={16}
      busy={saving || isAvatarUploading || isBackgroundUploading}
      onTap={isChanged ? onTap : undefined}
    >
      <span>保存</span>
    </ActionButton>
  )
}
