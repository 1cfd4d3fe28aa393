/*
 * Shows the favorite track above the list of recently played ones. Both are read by the same
 * function, but they are independent: either part can be missing, and the empty text appears only
 * if there is neither a favorite with a title nor any track.
 */
import { readMapList } from '@/core/fields'
import { asJsonObject, type JsonObject, readInt, readText } from '@/core/json'
import { Icon } from '@/ui/Icon'
import styles from './Music.module.css'
import { ReportEmpty, ReportSection, RowCard } from './pieces'

const readTrack = (fields: JsonObject) => ({
  title: readText(fields.title),
  artist: readText(fields.artist),
  playCount: readInt(fields.playCount),
  note: readText(fields.note),
  time: readText(fields.time),
})
type Track = ReturnType<typeof readTrack>

/**
 * Without a play count of at least 1, a sentence without a number takes its place.
 */
const FavoriteTrack = ({ track: { title, artist, playCount, note } }: { track: Track }) => (
  <section className={styles.favorite}>
    <span className={styles.record}>
      <Icon name="music_note" size={26} />
    </span>
    <div className={styles.words}>
      <h2>{title}</h2>
      <p>{artist}</p>
      <span className={styles.count}>{playCount >= 1 ? `单曲循环 ${playCount} 遍` : '一直在循环这一首'}</span>
      {note && <p className={styles.note}>{note}</p>}
    </div>
  </section>
)

/**
 * The count appears from 2 plays on, as a single play says nothing new about a track in this list.
 * The place is the position in the list from 1, not a rank by plays.
 */
const TrackRow = ({ track: { title, artist, playCount, time }, place }: { track: Track; place: number }) => (
  <div className={styles.track}>
    <span className={styles.place}>{place}</span>
    <div className={styles.words}>
      <strong>{title}</strong>
      <p>{artist}</p>
    </div>
    {playCount >= 2 && <span className={styles.times}>{playCount} 次</span>}
    <time>{time}</time>
  </div>
)

export function Music({ payload }: { payload: JsonObject }) {
  const tracks = readMapList(payload.tracks).map(readTrack)
  // A missing topTrack is read as an empty object. Its title is then empty, which hides the
  // favorite, so no separate check for null is needed.
  const favorite = readTrack(asJsonObject(payload.topTrack) ?? {})
  return (
    <ReportSection>
      {tracks.length === 0 && !favorite.title && <ReportEmpty text="最近没听歌" />}
      {favorite.title && <FavoriteTrack track={favorite} />}
      {tracks.length > 0 && (
        <section>
          <h2 className={styles.heading}>最近播放</h2>
          <RowCard rows={tracks}>{(track, index) => <TrackRow track={track} place={index + 1} />}</RowCard>
        </section>
      )}
    </ReportSection>
  )
}
