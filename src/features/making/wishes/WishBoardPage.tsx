/*
 * Shows the wish board: a header picture, sorting and category filters, the paged wishes and a
 * button for writing one. The board created for this page holds the query, the list and the ids of
 * wishes with a running request, and the components here only watch it and call its methods.
 * Publishing goes through the shared `wishComposer`, so the page refreshes the board when told
 * that a wish has arrived.
 */
import { type RefObject, useEffect, useRef, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { assetUrl } from '@/ui/assetUrl'
import { GradientActionButton, IconButton, TextButton } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PagedList } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { confirmRemoval } from './confirmRemoval'
import styles from './WishBoardPage.module.css'
import { WishCard } from './WishCard'
import { WishCategoryChips } from './WishCategoryChips'
import { openWishComposer } from './WishComposerSheet'
import { CATEGORIES, type FeatureWish } from './wish'
import { createWishBoard, type WishBoard } from './wishBoard'
import { wishComposer } from './wishComposer'

/**
 * The values go to the service as its `sort` parameter. `as const` keeps them literal, so that
 * they fit `chooseSort`.
 */
const SORTS = [
  { value: 'LATEST', label: '最新愿望', icon: 'schedule' },
  { value: 'POPULAR', label: '最受期待', icon: 'local_fire_department' },
] as const

/**
 * Exists only as a chip. The page translates it to an undefined category and back, so the service
 * never receives it.
 */
const ALL = '全部'

export default function WishBoardPage() {
  const board = usePageHolder(createWishBoard)
  const { sort, category } = useHolder(board.query)
  const header = useRef<HTMLElement>(null)
  const isHeaderGone = useIsGone(header)
  // Two events can refresh the board: the sheet publishes a wish, or an earlier wish with an
  // unknown outcome turns out to have arrived.
  const compose = async () => {
    haptic('light')
    // Not awaited, because the check below has to run while the sheet is open, not after it.
    void openWishComposer(() => void board.refresh())
    // During this check the composer counts as submitting, so its text fields are disabled until
    // the form has either been emptied or left as it was.
    if (await wishComposer.clearArrived()) void board.refresh()
  }
  return (
    <div className={styles.page}>
      <div className={styles.bar} data-solid={isHeaderGone ? '' : undefined}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <h1>许愿展板</h1>
      </div>
      <ScrollArea onRefresh={board.refresh} ringTop={64} className={styles.scroller}>
        <header ref={header} className={styles.header}>
          <CachedImageView src={assetUrl('assets/images/features/feature-wish-board-gpt-image-2.webp') ?? ''} eager />
          <div>
            <h2>下一项期待，由你写下</h2>
            <p>看看大家正在期待什么</p>
          </div>
        </header>
        <div className={styles.filters}>
          <TabStrip tabs={SORTS} value={sort} onChange={board.chooseSort} look="pill" label="排序" />
          <WishCategoryChips
            categories={[ALL, ...CATEGORIES]}
            value={category ?? ALL}
            onChange={(next) => board.chooseCategory(next === ALL ? undefined : next)}
          />
        </div>
        <Wishes board={board} onCompose={compose} />
      </ScrollArea>
      <div className={styles.write}>
        <GradientActionButton icon="edit" label="写下愿望" width={150} onTap={compose} testId="write-wish" />
      </div>
    </div>
  )
}

/** Whether the picture has been scrolled away. The bar then needs its own background. */
function useIsGone(element: RefObject<HTMLElement | null>): boolean {
  // The bar starts without its background. The observer also reports once right after `observe`,
  // which corrects this without any scrolling.
  const [isGone, setGone] = useState(false)
  useEffect(() => {
    if (!element.current) return
    // The margin cuts 72 pixels off the top of the observed area. A header whose lower edge is 60
    // pixels from the top therefore counts as gone, although a strip of it is still within the
    // window. A missing entry counts as visible.
    const observer = new IntersectionObserver(([entry]) => setGone(entry?.isIntersecting === false), {
      rootMargin: '-72px 0px 0px',
    })
    observer.observe(element.current)
    // Without this, the observer would go on reporting to a component that has been removed.
    return () => observer.disconnect()
  }, [element])
  return isGone
}

/**
 * Passes the list to `PagedList`, which chooses between the wishes, the empty view and the error
 * view. Only the user's own wishes get a removal handler.
 */
function Wishes({ board, onCompose }: { board: WishBoard; onCompose: () => void }) {
  // A set of ids, so that several wishes can be busy at once without blocking the others.
  const supporting = useHolder(board.supporting)
  // Nothing is sent unless the user confirms. `board.remove` reports its own failures in a toast,
  // so callers needn't catch anything.
  const remove = async (wish: FeatureWish) => {
    if (await confirmRemoval(wish)) await board.remove(wish)
  }
  return (
    <PagedList
      list={board}
      empty={
        <EmptyStateView compact icon="auto_awesome" title="这里还很安静">
          <TextButton label="写下第一条愿望" onTap={onCompose} />
        </EmptyStateView>
      }
      failed={(error, retry) => (
        <LoadErrorView compact message={apiErrorTextOr(error, '愿望展板暂时无法打开')} onRetry={retry} />
      )}
    >
      {(wishes) => (
        <ul className={styles.list}>
          {wishes.map((wish) => (
            <li key={wish.id}>
              <WishCard
                wish={wish}
                isBusy={supporting.has(wish.id)}
                onSupport={() => void board.support(wish)}
                onRemove={wish.isOwn ? () => void remove(wish) : undefined}
              />
            </li>
          ))}
        </ul>
      )}
    </PagedList>
  )
}
