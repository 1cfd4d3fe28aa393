import type { CSSProperties } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './MarketCommandCard.module.css'
import type { MarketCommand } from './marketCommand'

interface MarketCommandCardProps {
  command: MarketCommand
  /** Whether the card is in the list of the user's own publications. */
  isPublication: boolean
  isOwn: boolean
  busy: boolean
  onImport: () => void
  onEdit: () => void
  onToggleListing: () => void
}

const GREEN = '#5fd39a'
const AMBER = '#f2b84b'
const RED = 'var(--error)'
const GREY = 'var(--text-secondary)'

const colored = (color: string) => ({ '--color': color }) as CSSProperties

/** A command of the market. A tap anywhere imports it. */
export function MarketCommandCard(props: MarketCommandCardProps) {
  const { command, isPublication, isOwn, busy, onImport, onEdit, onToggleListing } = props
  const { id, title, description, authorName, authorAvatar, salesCount, listed, owned, price } = command
  const isTheirs = isOwn || isPublication
  const action = isTheirs ? '导入到智能体' : owned ? '已获取 · 导入' : price > 0 ? '获取并导入' : '免费导入'
  return (
    <article className={styles.card} aria-busy={busy}>
      <button
        type="button"
        className={styles.main}
        disabled={busy}
        aria-label={`${title}：${action}`}
        onClick={onImport}
      />
      <header className={styles.head}>
        <span className={styles.avatar}>
          {authorAvatar ? <CachedImageView src={authorAvatar} variant="thumb" /> : <Icon name="person" size={20} />}
        </span>
        <span className={styles.words}>
          <strong>{title}</strong>
          <span>
            {authorName || '匿名作者'}
            {salesCount > 0 && ` · ${salesCount} 人在用`}
          </span>
        </span>
        <PriceTag command={command} isPublication={isPublication} />
      </header>
      {description && <p className={styles.description}>{description}</p>}
      {isPublication && <PublicationNotices command={command} />}
      <footer className={styles.foot}>
        <span className={styles.name}>
          <Icon name="bolt" size={14} />
          {command.commandName}
        </span>
        {busy ? (
          <Spinner size={16} label="正在处理" />
        ) : (
          <span style={{ color: isTheirs || owned ? GREEN : 'var(--accent-light)' }}>{action}</span>
        )}
      </footer>
      {isPublication && (
        <div className={styles.chips}>
          <Chip
            icon="edit_outlined"
            label="编辑"
            color={GREY}
            busy={busy}
            onTap={onEdit}
            testId={`command-market-edit-${id}`}
          />
          <Chip
            icon={listed ? 'remove_shopping_cart_outlined' : 'storefront_outlined'}
            label={listed ? '下架' : '重新上架'}
            color={listed ? RED : GREEN}
            busy={busy}
            onTap={onToggleListing}
            testId={`command-market-sale-${id}`}
          />
        </div>
      )}
    </article>
  )
}

function PriceTag({ command: { owned, price }, isPublication }: { command: MarketCommand; isPublication: boolean }) {
  const [text, color, icon]: [string, string, IconName?] =
    owned && !isPublication ? ['已拥有', GREEN] : price < 1 ? ['免费', GREEN] : [`${price}`, AMBER, 'flash_on']
  return (
    <span className={styles.tag} style={colored(color)}>
      {icon && <Icon name={icon} size={13} label="能量" />}
      {text}
    </span>
  )
}

function PublicationNotices({ command: { review, reviewNote, listed } }: { command: MarketCommand }) {
  const rejected = reviewNote ? `未通过：${reviewNote}` : '未通过审核'
  const notices: [IconName, string, string][] = []
  if (review === 'waiting') notices.push(['hourglass_top', '审核中，通过后才会出现在广场里', AMBER])
  if (review === 'rejected') notices.push(['block', rejected, RED])
  if (!listed) notices.push(['visibility_off_outlined', '已下架：广场里看不到，已获取的人不受影响', GREY])
  return notices.map(([icon, text, color]) => (
    <p key={icon} className={styles.notice} style={colored(color)}>
      <Icon name={icon} size={14} />
      {text}
    </p>
  ))
}

interface ChipProps {
  icon: IconName
  label: string
  color: string
  busy: boolean
  onTap: () => void
  testId: string
}

const Chip = ({ icon, label, color, busy, onTap, testId }: ChipProps) => (
  <button
    type="button"
    className={styles.chip}
    style={colored(color)}
    disabled={busy}
    data-testid={testId}
    onClick={onTap}
  >
    <Icon name={icon} size={14} />
    {label}
  </button>
)
