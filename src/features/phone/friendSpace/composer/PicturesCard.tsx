/*
 * Shows the draft's pictures in a row with a counter, or one large add button while there are
 * none. The card keeps no list of its own: it reads the composer's state, and adding, removing and
 * dragging go through the composer's methods, whose new state renders the card again. The number
 * on a picture, the place where the viewer opens and the order in the published post all follow
 * from that one list.
 */
import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { askPictureSource } from '@/shared/pictureField'
import { Tappable } from '@/ui/buttons'
import { followReorder } from '@/ui/followReorder'
import { Icon } from '@/ui/Icon'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { Spinner } from '@/ui/Spinner'
import { type Composer, MOST_PICTURES } from './composer'
import styles from './PicturesCard.module.css'

/**
 * Used twice, as the attribute on the handle and in the selector for `followReorder`. Both must
 * agree, or dragging finds no handle.
 */
const HANDLE = 'data-picture-handle'
const ZOOM = { min: 0.8, max: 4 }

/** The pictures of the new post. The user can drag them into another order. */
export function PicturesCard({ composer }: { composer: Composer }) {
  const { pictures, picking, publishing } = useHolder(composer.state)
  const list = useRef<HTMLUListElement>(null)
  const hasPictures = pictures.length > 0
  // The `ul` exists only while there are pictures, so `hasPictures` is a dependency: the first
  // picture attaches the dragging, and the returned function detaches it when the last one is gone
  // or publishing starts.
  useEffect(() => {
    if (hasPictures && !publishing && list.current)
      return followReorder(list.current, { axis: 'x', handle: `[${HANDLE}]`, onMove: composer.movePicture })
  }, [composer, hasPictures, publishing])

  const add = async () => {
    const source = await askPictureSource({ gallery: '可一次选择多张图片' })
    if (source) await composer.addPictures(source)
  }
  // Without a handler the add buttons do nothing. `addPictures` itself refuses only a second
  // picking, so the block during publishing is made here.
  const onAdd = picking || publishing ? undefined : () => void add()
  const urls = pictures.map(({ url }) => url)
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h2>图片</h2>
        <em>
          {pictures.length}/{MOST_PICTURES}
        </em>
        <span>拖动手柄排序</span>
      </header>
      {hasPictures ? (
        <div className={styles.row}>
          <ul ref={list} className={styles.list}>
            {pictures.map((picture, place) => (
              <li key={picture.url} className={styles.picture}>
                <Tappable
                  label={`查看第 ${place + 1} 张图片`}
                  className={styles.view}
                  onTap={() => void openImageViewer(urls, place, { zoom: ZOOM, closesOnTap: true })}
                >
                  <img src={picture.url} alt="" draggable={false} />
                </Tappable>
                <b className={styles.place}>{place + 1}</b>
                <i className={styles.handle} {...{ [HANDLE]: '' }}>
                  <Icon name="drag_indicator" size={18} />
                </i>
                <button
                  type="button"
                  className={styles.remove}
                  aria-label={`删除第 ${place + 1} 张图片`}
                  disabled={publishing}
                  onClick={() => composer.removePicture(picture)}
                >
                  <Icon name="close" size={14} />
                </button>
              </li>
            ))}
          </ul>
          {pictures.length < MOST_PICTURES && (
            <Tappable className={styles.add} label="添加图片" onTap={onAdd}>
              {picking ? <Spinner size={22} /> : <Icon name="add" size={26} />}
            </Tappable>
          )}
        </div>
      ) : (
        <Tappable className={styles.empty} onTap={onAdd} testId="space-composer-add">
          {picking ? <Spinner /> : <Icon name="add_photo_alternate" size={30} color="var(--accent)" />}
          <b>上传图片</b>
          最多 3 张，可拖拽调整顺序
        </Tappable>
      )}
    </section>
  )
}
