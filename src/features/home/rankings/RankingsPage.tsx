/*
 * Lays out both boards in a horizontal scroller, with tabs above it. The scroll position leads: a
 * tap on a tab merely scrolls, and `follow` derives the pill, the selected tab and the mounting of
 * the second board from the scroll events. All lists belong to one family that lives with the
 * page.
 */
import { useRef, useState } from 'react'
import { holderFamily } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { router, usePageHolder } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { fetchRankingPage } from './api'
import { RankingBoardView } from './RankingBoardView'
import styles from './RankingsPage.module.css'
import { type RankingBoard, type RankingListKey, rankingKeyText } from './ranking'

/**
 * The index in this array is the tab's place, the scroll position in page widths and the value of
 * `current`, so the order matters in all three.
 */
const boards: readonly { board: RankingBoard; label: string; icon: IconName }[] = [
  { board: 'chatAgent', label: '智能体', icon: 'forum' },
  { board: 'recharge', label: '充值', icon: 'workspace_premium' },
]

const createRankingList = (key: RankingListKey) =>
  pagedHolder({ load: (page) => fetchRankingPage(key, page), keyOf: ({ id }) => id })

/** Two rankings side by side. The user changes between them with the tabs or by swiping. */
export default function RankingsPage() {
  // Two boards with two periods make up to four lists. `lists.of` gets a fresh key object in every
  // render, and `rankingKeyText` is what makes equal keys match.
  const lists = usePageHolder(() => holderFamily(createRankingList, rankingKeyText))
  const [current, setCurrent] = useState(0)
  // Set once and never reset, so the second board stays mounted after the first move towards it.
  const [isSecondNear, setSecondNear] = useState(false)
  const pager = useRef<HTMLDivElement>(null)
  const pill = useRef<HTMLSpanElement>(null)

  const follow = () => {
    const row = pager.current
    // Without a width, the division below would give NaN or Infinity instead of a place.
    if (!row?.clientWidth) return
    const position = row.scrollLeft / row.clientWidth
    // sets the style without rendering, because the pill follows the finger in every frame
    pill.current?.style.setProperty('--place', String(position))
    if (position > 0) setSecondNear(true)
    // The tab changes half way: 0.4 rounds to 0, 0.5 to 1. The board that isn't current is inert.
    setCurrent(Math.round(position))
  }
  const select = (place: number) => {
    const row = pager.current
    // If `row` is null, the optional call also skips its arguments, so `row.clientWidth` isn't
    // read.
    row?.scrollTo({ left: place * row.clientWidth, behavior: 'smooth' })
  }

  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <h1 className={styles.title}>排行榜</h1>
      </header>
      <div className={styles.tabs} role="tablist" aria-label="榜单">
        <span ref={pill} className={styles.pill} />
        {boards.map(({ board, label, icon }, place) => (
          <button
            key={board}
            type="button"
            role="tab"
            className={styles.tab}
            aria-selected={place === current}
            onClick={() => select(place)}
          >
            <Icon name={icon} size={18} />
            {label}
          </button>
        ))}
      </div>
      <main ref={pager} className={styles.boards} onScroll={follow}>
        {boards.map(({ board }, place) => (
          <section key={board} className={styles.board} inert={place !== current}>
            {(place === 0 || isSecondNear) && <RankingBoardView board={board} lists={lists} />}
          </section>
        ))}
      </main>
    </div>
  )
}
