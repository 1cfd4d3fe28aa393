/*
 * Shows the photos of a report as a grid of tiles. The rows are read once into photos, and a tap
 * hands the whole list and the index of the tile to openPhotos, so the index has to refer to that
 * same unfiltered list.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './Album.module.css'
import { openPhotos, type Photo } from './openPhotos'
import { ReportEmpty, ReportSection, tintOf } from './pieces'

/**
 * Photos come in the general row format, where the tone "warn" marks a starred one. The subtitle
 * and the note aren't shown on the tile, but they go along to openPhotos.
 */
const readPhoto = (fields: JsonObject): Photo => ({
  imageUrl: readText(fields.imageUrl),
  title: readText(fields.title),
  subtitle: readText(fields.subtitle),
  trailing: readText(fields.trailing),
  time: readText(fields.time),
  note: readText(fields.note),
  isStarred: readText(fields.tone) === 'warn',
})

export function Album({ payload }: { payload: JsonObject }) {
  const photos = readMapList(payload.rows).map(readPhoto)
  return (
    <ReportSection>
      {photos.length === 0 ? (
        <ReportEmpty text="相册是空的" />
      ) : (
        <ul className={styles.grid}>
          {photos.map((photo, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
            <li key={index}>
              <PhotoTile photo={photo} onTap={() => void openPhotos(photos, index)} />
            </li>
          ))}
        </ul>
      )}
    </ReportSection>
  )
}

const PhotoTile = ({ photo, onTap }: { photo: Photo; onTap: () => void }) => {
  const { imageUrl, title, trailing, time, isStarred } = photo
  // The gradient lies behind the picture and is all that fills the tile if there is no image URL.
  // The caption is then marked as long. Its small line prefers the trailing text and falls back to
  // the time.
  const tint = tintOf(title)
  return (
    <Tappable
      className={styles.photo}
      style={{ background: `linear-gradient(135deg, ${tint}, color-mix(in srgb, ${tint} 45%, #fff))` }}
      onTap={onTap}
    >
      {imageUrl && <CachedImageView className={styles.picture} src={imageUrl} variant="thumb" />}
      <span className={styles.caption} data-long={imageUrl ? undefined : ''}>
        <strong>{title}</strong>
        {(trailing || time) && <small>{trailing || time}</small>}
      </span>
      {isStarred && <Icon name="star" size={15} className={styles.star} />}
    </Tappable>
  )
}
