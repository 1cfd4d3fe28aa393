/*
 * Explains in numbered steps how to earn the reward, in a card that the browser's own `details`
 * element folds and unfolds, so no state is needed.
 */
import { Icon } from '@/ui/Icon'
import styles from './PromotionGuideCard.module.css'

/**
 * The order sets the printed numbers, and the titles serve as keys, so they must differ. The
 * reward and the daily limit are plain text in this card and don't follow `DAILY_PROMO_LIMIT`.
 */
const STEPS = [
  ['录制推广视频', '按照要求录制一段推广视频并上传到社交平台（仅支持抖音）'],
  ['复制抖音链接', '将已发布的抖音视频链接或分享文案粘贴到下方输入框'],
  ['截取主页截图', '截取发布视频的个人主页截图，确保可以看到该视频'],
  ['提交审核', '提交后等待审核，审核通过默认发放 30 能量'],
] as const

export const PromotionGuideCard = () => (
  <details className={styles.card}>
    <summary>
      <span className={styles.emblem}>
        <Icon name="lightbulb" size={18} />
      </span>
      操作介绍
      <Icon name="expand_more" size={22} className={styles.arrow} />
    </summary>
    <ol>
      {STEPS.map(([title, text], index) => (
        <li key={title}>
          <b>{index + 1}</b>
          <span>
            <strong>{title}</strong>
            <small>{text}</small>
          </span>
        </li>
      ))}
    </ol>
    <p className={styles.note}>
      <Icon name="info_outlined" size={16} />
      每日最多可提交 2 次，请确保视频符合要求后再提交
    </p>
  </details>
)
