/*
 * Shows the grid of shortcuts to the user's own content. A fixed list describes the tiles, and the
 * component turns each entry into a button that pushes the entry's location.
 */
import { type AppLocation, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './MeMenuGrid.module.css'

interface MenuEntry {
  icon: IconName
  title: string
  /**
   * Not drawn on the tile. It is only read out, after the title, as part of the `aria-label`.
   */
  subtitle: string
  /**
   * Also the React key of the tile, so two entries must not share a location.
   */
  location: AppLocation
}

/**
 * The order here is the order on the screen and staggers the animation: the first tile starts
 * after 100 ms, the eighth after 7 * 60 + 100 = 520 ms.
 */
const ENTRIES: readonly MenuEntry[] = [
  { icon: 'favorite', title: '我的喜欢', subtitle: '喜欢智能体列表', location: '/myLike' },
  { icon: 'history', title: '历史记录', subtitle: '历史智能体', location: '/history' },
  { icon: 'forum', title: '我的帖子', subtitle: '发过的帖子 · 可隐藏', location: '/userPosts' },
  { icon: 'auto_stories', title: '生成档案', subtitle: '查手机与角色档案', location: '/generationArchive' },
  { icon: 'military_tech', title: '称号管理', subtitle: '荣誉与佩戴', location: '/titleCenter' },
  {
    icon: 'palette',
    title: '装扮中心',
    subtitle: '头像框、气泡与我的衣橱',
    location: '/equipmentCenter',
  },
  { icon: 'face', title: '全局人设', subtitle: '全局默认设定', location: '/globalSetting' },
  { icon: 'storefront', title: '充值与商店', subtitle: '充值、畅聊卡与语音卡', location: '/store' },
]

/**
 * The haptic tick comes with the pointer going down, so it is felt before the click opens the
 * page.
 */
export function MeMenuGrid() {
  return (
    <nav className={styles.grid}>
      {ENTRIES.map(({ icon, title, subtitle, location }, index) => (
        <button
          key={location}
          type="button"
          className={styles.tile}
          style={{ animationDelay: `${index * 60 + 100}ms` }}
          aria-label={`${title}，${subtitle}`}
          onPointerDown={() => haptic('selection')}
          onClick={() => void router.push(location)}
        >
          <span className={styles.circle}>
            <Icon name={icon} size={21} />
          </span>
          <span className={styles.title}>{title}</span>
        </button>
      ))}
    </nav>
  )
}
