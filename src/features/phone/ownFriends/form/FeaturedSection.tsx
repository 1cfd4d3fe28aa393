import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { askPictureSource } from '@/shared/pictureField'
import { Tappable } from '@/ui/buttons'
import { followReorder } from '@/ui/followReorder'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './FeaturedSection.module.css'
import { LIMITS } from './friendAgentDraft'
import type { FeaturedPicture, FriendAgentForm } from './friendAgentForm'
import { previewPicture } from './previewPicture'
import { SectionCard } from './SectionCard'

const HANDLE = 'data-picture-handle'

/** The pictures for the agent's profile. The user can drag them into another order. */
export function FeaturedSection({ form }: { form: FriendAgentForm }) {
  const pictures = useHolder(form.featured)
  const isPicking = useHolder(form.picking)
  const list = useRef<HTMLUListElement>(null)
  const hasPictures = pictures.length > 0
  useEffect(() => {
    if (hasPictures && list.current)
      return followReorder(list.current, { axis: 'x', handle: `[${HANDLE}]`, onMove: form.moveFeatured })
  }, [form, hasPictures])

  const add = async () => {
    const source = await askPictureSource({ title: '添加精选图片' })
    if (source) await form.addFeatured(source)
  }
  const onAdd = isPicking ? undefined : () => void add()
  const preview = (place: number) =>
    previewPicture(
      pictures.map(({ field }) => field.state.get().shown),
      place,
    )
  return (
    <SectionCard
      icon="photo_library"
      color="#10b981"
      title="精选图片"
      subtitle={`${pictures.length}/${LIMITS.pictures}`}
    >
      {hasPictures ? (
        <div className={styles.row}>
          <ul ref={list} className={styles.list}>
            {pictures.map((picture, place) => (
              <FeaturedTile
                key={picture.key}
                picture={picture}
                place={place + 1}
                onTap={() => preview(place)}
                onRemove={() => form.removeFeatured(picture.key)}
              />
            ))}
          </ul>
          {pictures.length < LIMITS.pictures && (
            <Tappable className={styles.add} label="添加精选图片" onTap={onAdd}>
              {isPicking ? <Spinner size={20} /> : <Icon name="add" size={26} />}
            </Tappable>
          )}
        </div>
      ) : (
        <Tappable className={styles.empty} onTap={onAdd} testId="friend-form-featured">
          {isPicking ? (
            <Spinner />
          ) : (
            <>
              <Icon name="add_photo_alternate" size={30} color="#10b981" />
              <b>上传精选图片</b>
              最多 4 张，用于主页展示
            </>
          )}
        </Tappable>
      )}
      <p className={styles.tip}>精选图片最多 4 张，可长按右上角拖拽手柄调整顺序。</p>
    </SectionCard>
  )
}

interface FeaturedTileProps {
  picture: FeaturedPicture
  place: number
  onTap: () => void
  onRemove: () => void
}

const FeaturedTile = ({ picture, place, onTap, onRemove }: FeaturedTileProps) => (
  <li className={styles.picture}>
    <Tappable label={`查看第 ${place} 张图片`} className={styles.view} onTap={onTap}>
      <CachedImageView src={useHolder(picture.field.state, ({ shown }) => shown)} />
    </Tappable>
    <b className={styles.place}>{place}</b>
    <i className={styles.handle} {...{ [HANDLE]: '' }}>
      <Icon name="drag_indicator" size={18} />
    </i>
    <button type="button" className={styles.remove} aria-label={`删除第 ${place} 张图片`} onClick={() => onRemove()}>
      <Icon name="close" size={14} />
    </button>
  </li>
)
