import { useHolder } from '@/core/holders'
import { router, usePageResult } from '@/core/router'
import { PictureBox, type PictureField } from '@/shared/pictureField'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import { Tappable } from '@/ui/buttons'
import { FormNotice } from '@/ui/form/FormNotice'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './editor.module.css'
import type { StoryEditor } from './storyEditor'

/** The story's pictures and music. */
export function LookSection({ editor }: { editor: StoryEditor }) {
  return (
    <>
      <div className={styles.pictures}>
        <ImagePickTile editor={editor} field={editor.background} label="故事背景" icon="wallpaper" />
        <ImagePickTile editor={editor} field={editor.cover} label="故事封面" icon="auto_stories" />
      </div>
      <MusicPickTile editor={editor} />
      <FormNotice text="封面和背景先存在本地，保存草稿或发布时才上传" />
    </>
  )
}

interface ImagePickTileProps {
  editor: StoryEditor
  field: PictureField
  label: string
  icon: IconName
}

function ImagePickTile({ editor, field, label, icon }: ImagePickTileProps) {
  const status = useHolder(field.state, ({ shown, url }) =>
    !shown ? '未选择' : shown === url ? '已保存' : '保存时上传',
  )
  return (
    <div className={styles.picture}>
      <PictureBox
        field={field}
        label={`选择${label}`}
        hint={`选择${label}`}
        ratio={9 / 16}
        onTap={() => void editor.choosePicture(field)}
      />
      <span className={styles.editMark}>
        <Icon name="edit" size={14} />
      </span>
      <span className={styles.caption}>
        <b>
          <Icon name={icon} size={14} />
          {label} · 9:16
        </b>
        <span>
          {status}
          <em> *</em>
        </span>
      </span>
    </div>
  )
}

function MusicPickTile({ editor }: { editor: StoryEditor }) {
  const music = useHolder(editor.draft, (draft) => draft.backgroundMusic)
  usePageResult<BackgroundMusic>('/backgroundMusicPage', ({ id, name, url }) =>
    editor.change((draft) => ({ ...draft, backgroundMusic: id ? { id, name, url } : undefined })),
  )
  const choose = () => void router.push('/backgroundMusicPage', music?.id ?? '')
  return (
    <Tappable className={styles.music} onTap={choose} testId="story-music">
      <span className={styles.musicIcon}>
        <Icon name="music_note" size={20} />
      </span>
      <span className={styles.words}>
        <b>背景音乐</b>
        <small>{music?.name.trim() || '未选择'}</small>
      </span>
      <Icon name="chevron_right" size={20} />
    </Tappable>
  )
}
