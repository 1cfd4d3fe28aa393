/*
 * Shows the menu of games as a scrolling column of cards, one for each entry of a fixed list, and
 * opens a game's location through the router when its card is tapped. The prices are loaded
 * separately from the list, so the cards don't wait for them. The page looks up each price by the
 * entry's key and hands it to the card, which turns it into text. While a price is unknown, a card
 * with a cover says that the cost is confirmed before the game starts.
 */
import type { CSSProperties, ReactNode } from 'react'
import { asyncHolder, useLoaded } from '@/core/holders'
import { type AppLocation, router, usePageHolder } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { assetUrl } from '@/ui/assetUrl'
import { Tappable } from '@/ui/buttons'
import { BoardThumbnailPainter, CardsThumbnailPainter } from '@/ui/decorations/scenes'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { loadGamePrices } from './api'
import styles from './GameCentrePage.module.css'
import { GameHeaderButton } from './GameHeaderButton'

interface GameEntry {
  readonly title: string
  readonly subtitle: string
  /**
   * Also serves as the card's React key and, without its first character, as the end of its test
   * id, so it must be unique: '/simDavinci' gives 'game-simDavinci'.
   */
  readonly location: AppLocation
  readonly label: string
  readonly accent: string
  /**
   * Used as a minimum height, so longer texts can still stretch the card.
   */
  readonly height: number
  /** The duration of the card's animation in milliseconds. It differs, so that the cards arrive one after the other. */
  readonly entrance: number
  /**
   * Decides which picture the card gets. With a cover it shows the image and the price, and
   * ignores a thumbnail; without one it shows the thumbnail and no price.
   */
  readonly cover?: string
  /** a small tile instead of a cover */
  readonly thumbnail?: { readonly draw: () => ReactNode; readonly ground: string }
  /**
   * Must equal the game's key in the loaded prices, otherwise the card keeps the text for an
   * unknown price.
   */
  readonly priceKey?: string
}

/**
 * The cards appear in this order, and `entrance` rises with it from 620 to 980, so an entry that
 * is moved or inserted needs a duration that fits its neighbours. The count in the page's header
 * follows the length of this list.
 */
const GAMES: readonly GameEntry[] = [
  {
    title: '海龟汤',
    subtitle: '向他提问，拼出藏在汤面下的真相',
    location: '/simTurtleSoup',
    label: '进入海龟汤',
    accent: '#70e5d1',
    height: 352,
    entrance: 620,
    cover: 'assets/images/games/turtle_soup_cover.png',
    priceKey: 'turtleSoup',
  },
  {
    title: '谁是卧底 · zod',
    subtitle: '共享一段经历，找出错位的记忆',
    location: '/simUndercover',
    label: '进入谁是卧底zod',
    accent: '#ff7f9d',
    height: 244,
    entrance: 700,
    cover: 'assets/images/games/undercover_mind_case_v2.webp',
    priceKey: 'undercover',
  },
  {
    title: '达芬奇密码',
    subtitle: '观察牌序，拆穿他藏起的数字',
    location: '/simDavinci',
    label: '进入达芬奇密码',
    accent: '#57e7e1',
    height: 236,
    entrance: 820,
    cover: 'assets/images/games/davinci_code_cover.webp',
    priceKey: 'davinci',
  },
  {
    title: '五子棋',
    subtitle: '落子、交谈，再来一局',
    location: '/simGomokuLobby',
    label: '进入五子棋',
    accent: '#dd9eff',
    height: 154,
    entrance: 900,
    thumbnail: { draw: BoardThumbnailPainter, ground: 'linear-gradient(135deg, #e7c898, #c99d62)' },
  },
  {
    title: '斗地主',
    subtitle: '叫地主、出牌，凑齐一桌',
    location: '/simDoudizhuLobby',
    label: '进入斗地主',
    accent: '#ffc048',
    height: 154,
    entrance: 980,
    thumbnail: { draw: CardsThumbnailPainter, ground: 'radial-gradient(#2a6049, #12291f)' },
  },
]

/**
 * Undefined and 0 differ: undefined means that no price is known, while 0 is printed as a price,
 * "每局 0 能量".
 */
const priceLabel = (price: number | undefined): string =>
  price === undefined ? '开局前确认费用' : `每局 ${price} 能量`

function GameCard({ game, price }: { game: GameEntry; price: number | undefined }) {
  const { title, subtitle, location, label, accent, height, entrance, cover, thumbnail } = game
  const picture: ReactNode = cover ? (
    <>
      <CachedImageView src={assetUrl(cover) ?? ''} className={styles.cover} eager />
      <span className={styles.price}>
        <Icon name="bolt" size={14} />
        {priceLabel(price)}
      </span>
    </>
  ) : (
    <span className={styles.thumbnail} style={{ background: thumbnail?.ground }}>
      {thumbnail?.draw()}
    </span>
  )
  // The cast is needed because `CSSProperties` doesn't know the custom property `--entrance`. The
  // stylesheet receives it with its unit, for example "820ms".
  return (
    <Tappable
      label={label}
      className={`${styles.card} ${cover ? styles.covered : ''}`}
      style={{ ...accentStyle(accent), minHeight: height, '--entrance': `${entrance}ms` } as CSSProperties}
      testId={`game-${location.slice(1)}`}
      onTap={() => void router.push(location)}
    >
      {picture}
      <span className={styles.names}>
        <strong>{title}</strong>
        <span>{subtitle}</span>
      </span>
      <span className={styles.go}>
        <Icon name="arrow_forward" size={20} />
      </span>
    </Tappable>
  )
}

export default function GameCentrePage() {
  // The default covers the time before the first answer: each lookup in the empty object gives
  // undefined, which `priceLabel` accepts.
  const { value: prices = {} } = useLoaded(usePageHolder(() => asyncHolder(loadGamePrices)))
  return (
    <div className={styles.page} data-testid="game-centre">
      <ScrollArea className={styles.area}>
        <header className={styles.header}>
          <GameHeaderButton icon="arrow_back_ios_new" label="返回微聊" onTap={() => void router.back()} />
          <div>
            <h1>游戏中心</h1>
            <p>和熟悉的人，换一种方式相处</p>
          </div>
          <span className={styles.count}>{GAMES.length} 款</span>
        </header>
        {GAMES.map((game) => (
          <GameCard key={game.location} game={game} price={prices[game.priceKey ?? '']} />
        ))}
      </ScrollArea>
    </div>
  )
}
