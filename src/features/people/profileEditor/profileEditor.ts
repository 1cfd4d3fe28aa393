import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { joinChanges } from '@/shared/formChanges'
import { type KeptForm, openKeptForm } from '@/shared/keptForm'
import { type UserProfile, userProfile } from '@/shared/people/userProfile'
import { createPictureField, joinPicture, type PictureFieldOptions } from '@/shared/pictureField'
import { type ProfileChange, saveProfile } from './api'

export const LONGEST_NAME = 20

/** The fields of the form. Unsaved changes are kept on the device until they are saved or discarded. */
export interface ProfileFields {
  readonly userName: string
  readonly introduction: string
  readonly avatar: string | File
  readonly background: string | File
}

interface EditorState {
  readonly saving: boolean
  /** Why saving the form or uploading a picture has failed. */
  readonly errorText: string | undefined
}

type Loaded = Pick<UserProfile, 'userName' | 'introduction' | 'avatarUrl' | 'backgroundUrl'>

export const openProfileFields = ({ userName, introduction, avatarUrl, backgroundUrl }: Loaded) =>
  openKeptForm<ProfileFields>('profile', { userName, introduction, avatar: avatarUrl, background: backgroundUrl })

const toSaved = ({ userName, introduction, avatarUrl, backgroundUrl }: Loaded): ProfileChange => ({
  userName,
  introduction,
  avatarUrl,
  backgroundUrl,
})

/**
 * The service saves all fields at once. So fields that weren't changed here are taken from the latest profile, which
 * another device may have changed.
 */
async function joinNews(loaded: Loaded, ours: ProfileChange, unheard?: ProfileChange): Promise<ProfileChange> {
  await userProfile.refresh()
  const { value: latest = loaded, error } = userProfile.state.get()
  if (error) throw error
  const theirs = toSaved(latest)
  return joinChanges(toSaved(loaded), ours, theirs, unheard)
}

/** The form for the user's profile. `loaded` is the profile when the form was opened. */
export function createProfileEditor(
  page: Pick<Page, 'alive' | 'onClose'>,
  loaded: Loaded,
  { state: fields, restored, forget }: KeptForm<ProfileFields>,
  tools?: PictureFieldOptions['tools'],
) {
  const state = stateHolder<EditorState>({ saving: false, errorText: undefined })
  const avatar = createPictureField(page, {
    url: loaded.avatarUrl,
    crop: { title: '裁剪头像', ratios: [1], round: true, maxWidth: 800, maxHeight: 800, quality: 85 },
    tools,
  })
  const background = createPictureField(page, {
    url: loaded.backgroundUrl,
    crop: { title: '裁剪背景图', ratios: [16 / 9], maxWidth: 1600, maxHeight: 900, quality: 85 },
    tools,
  })
  const pictures = [avatar, background]
  /** The last change that was sent. It may have been saved even if the request has failed. */
  let unheard: ProfileChange | undefined
  for (const field of pictures) page.onClose(field.state.watch(({ errorText }) => state.patch({ errorText })))
  joinPicture(avatar, fields, 'avatar')
  joinPicture(background, fields, 'background')
  const isUploading = () => pictures.some((field) => field.state.get().uploading)

  /** Returns why the form can't be saved, or undefined. */
  function findFault(name: string): string | undefined {
    if (isUploading()) return '图片还在上传中，请稍后再保存'
    if (!name) return '昵称不能为空'
    return name.length > LONGEST_NAME ? `昵称不能超过${LONGEST_NAME}个字符` : undefined
  }

  return {
    state: state as Watchable<EditorState>,
    fields: fields as Watchable<ProfileFields>,
    restored,
    /** Discards the changes. */
    forget,
    avatar,
    background,
    isUploading,

    /** Compares the pictures that are shown, because a new one only gets its URL after the upload. */
    isChanged(): boolean {
      const { userName, introduction } = fields.get()
      const isText = userName !== loaded.userName || introduction !== loaded.introduction
      return (
        isText || avatar.state.get().shown !== loaded.avatarUrl || background.state.get().shown !== loaded.backgroundUrl
      )
    },

    change(texts: Partial<Pick<ProfileFields, 'userName' | 'introduction'>>) {
      fields.patch(texts)
      state.patch({ errorText: undefined })
    },

    /** Returns whether the profile was saved. After a failure, the form keeps all changes and shows the reason. */
    async save(): Promise<boolean> {
      if (state.get().saving) return false
      haptic('medium')
      const name = fields.get().userName.trim()
      const errorText = findFault(name)
      state.patch({ errorText })
      if (errorText) return false
      state.patch({ saving: true })
      restored.close()
      try {
        const ours = {
          userName: name,
          introduction: fields.get().introduction,
          avatarUrl: avatar.state.get().url,
          backgroundUrl: background.state.get().url,
        }
        unheard = await joinNews(loaded, ours, unheard)
        await saveProfile(unheard)
        void forget()
        return true
      } catch (error) {
        const told = isFailureTold(error)
        state.patch({ errorText: told ? undefined : apiErrorTextOr(error, '保存失败，请重试') })
        return false
      } finally {
        state.patch({ saving: false })
      }
    },
  }
}

export type ProfileEditor = ReturnType<typeof createProfileEditor>
