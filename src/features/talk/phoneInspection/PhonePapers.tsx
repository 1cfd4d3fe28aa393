/*
 * Renders the contents of six apps of the phone: searches, notes, events, songs, diary and
 * favorites. Each component takes one list of the snapshot and turns its entries into rows or
 * cards, without state of its own. Except for the searches, which keep their heading, an empty
 * list renders nothing. Most texts were given a default when the snapshot was read, so only those
 * that may be empty are tested here.
 */
import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { paletteColor } from './palette'
import styles from './phoneLists.module.css'
import type { PhoneSnapshot } from './phoneSnapshot'

// entries are identified by their index, because a snapshot never changes

export const SearchList = ({ searches }: { searches: PhoneSnapshot['browser'] }) => (
  <>
    <header className={styles.searchHead}>
      <Icon name="search" size={18} color="#18a66d" />
      最近搜索
      <Icon name="history" size={18} />
    </header>
    {searches.map(({ query, time }, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      <div key={place} className={styles.row} data-wide>
        <Icon name="schedule" size={18} color="var(--text-dim)" />
        <span className={styles.words}>
          <span>{query}</span>
          <small>{time}</small>
        </span>
      </div>
    ))}
  </>
)

/**
 * Pinned notes come first. `toSorted` returns a copy, so the shared snapshot keeps its order, and
 * it is stable: if B and D of the notes A, B, C, D are pinned, the result is B, D, A, C. The keys
 * are positions after sorting.
 */
export const NoteList = ({ notes }: { notes: PhoneSnapshot['notes'] }) =>
  notes
    .toSorted((one, other) => Number(other.isPinned) - Number(one.isPinned))
    .map(({ title, body, updatedAt, isPinned }, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      <section key={place} className={styles.card}>
        <p className={styles.line}>
          {isPinned && <Icon name="push_pin" size={16} color="#d99b36" />}
          <b>{title}</b>
          <small>{updatedAt}</small>
        </p>
        <p className={styles.body}>{body}</p>
      </section>
    ))

/**
 * The colors start at the third of the palette's five: the first event gets index 2, and the
 * fourth gets (3 + 2) % 5 = 0. The cast is needed because `CSSProperties` doesn't know the custom
 * property `--bar`. An event without a note gets no empty paragraph.
 */
export const CalendarList = ({ events }: { events: PhoneSnapshot['calendar'] }) =>
  events.map(({ title, startAt, location, note }, place) => (
    <section
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      key={place}
      className={`${styles.card} ${styles.event}`}
      style={{ '--bar': paletteColor(place + 2) } as CSSProperties}
    >
      <b>{title}</b>
      <p className={styles.twoLines}>
        {startAt} · {location}
      </p>
      {note && <p className={styles.body}>{note}</p>}
    </section>
  ))

/**
 * The offset of 1 starts the covers at the second color of the palette; the fifth song wraps
 * around to the first, as (4 + 1) % 5 = 0.
 */
export const MusicList = ({ songs }: { songs: PhoneSnapshot['music'] }) =>
  songs.map(({ title, artist, listenedAt, reason }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: see above
    <div key={place} className={styles.row}>
      <span className={styles.cover} style={{ background: paletteColor(place + 1) }}>
        <Icon name="music_note" size={24} />
      </span>
      <span className={styles.words}>
        <b>{title}</b>
        <span className={styles.note}>
          {artist} · {listenedAt}
        </span>
        <span className={styles.twoLines}>{reason}</span>
      </span>
    </div>
  ))

/**
 * The entries stay in the order of the snapshot. Their dates are free text, such as the default
 * "最近", and so can't be relied on for sorting.
 */
export const DiaryList = ({ notes }: { notes: PhoneSnapshot['diary'] }) =>
  notes.map(({ date, title, body }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: see above
    <section key={place} className={styles.card}>
      <p className={styles.line}>
        <i className={styles.date}>{date}</i>
        <b>{title}</b>
      </p>
      <p className={styles.body}>{body}</p>
    </section>
  ))

/**
 * The excerpt has no default text, unlike the title and the source, so its lines are left out if
 * it is empty.
 */
export const FavoriteList = ({ favorites }: { favorites: PhoneSnapshot['favorites'] }) =>
  favorites.map(({ title, source, excerpt, savedAt }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: see above
    <div key={place} className={styles.row} data-wide>
      <span className={styles.saved}>
        <Icon name="bookmark" size={20} />
      </span>
      <span className={styles.words}>
        <span className={styles.line}>
          <b>{title}</b>
          <i className={styles.source}>{source}</i>
        </span>
        {excerpt && <span className={styles.threeLines}>{excerpt}</span>}
        <small>{savedAt}</small>
      </span>
    </div>
  ))
