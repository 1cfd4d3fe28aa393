/*
 * Draws one slide of the banner carousel and opens the banner's jump link when it is tapped. A
 * banner is either one of two cards built into the app, with fixed text and a bundled picture, or
 * an image from its URL. The tap is handled in one place for all of them, so the cards themselves
 * contain no action.
 */
import { type HomeBanner, nameOfJump, openJumpLink } from '@/features/notices/systemNotices'
import { assetUrl } from '@/ui/assetUrl'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './BannerSlide.module.css'

/**
 * A banner with an image URL is named after its jump, since a picture has no text to read out.
 * Without a URL the label stays undefined, and the text of a built-in card can serve as the name.
 */
export const BannerSlide = ({ banner }: { banner: HomeBanner }) => (
  <Tappable
    className={styles.slide}
    label={banner.imageUrl ? nameOfJump(banner.jump) : undefined}
    onTap={() => void openJumpLink(banner.jump)}
  >
    <BannerContent banner={banner} />
  </Tappable>
)

/**
 * The flags are checked before the image, so a flagged banner shows its card even if it also has
 * an image URL. If both flags are set, the guide card wins. The same blank area stands in while an
 * image loads and, with an icon, after it failed.
 */
function BannerContent({ banner }: { banner: HomeBanner }) {
  if (banner.isUserGuideCard) return <GuideBannerCard />
  if (banner.isFeatureWishesCard) return <WishBannerCard />
  return (
    <CachedImageView
      src={banner.imageUrl}
      placeholder={<span className={styles.blank} />}
      errorView={
        <span className={styles.blank}>
          <Icon name="broken_image" size={32} />
        </span>
      }
    />
  )
}

interface BuiltInCardProps {
  /**
   * Written to data-card, where the style sheet can tell the cards apart.
   */
  kind: 'wishes' | 'guide'
  picture: string
  icon: IconName
  iconColor: string
  label: string
  title: string
  note: string
}

/** A banner that is part of the app, with its text in front of the picture. */
const BuiltInCard = ({ kind, picture, icon, iconColor, label, title, note }: BuiltInCardProps) => (
  <span className={styles.card} data-card={kind}>
    <img className={styles.picture} src={assetUrl(picture)} alt="" draggable={false} />
    <span className={styles.words}>
      <span className={styles.label}>
        <Icon name={icon} size={16} color={iconColor} />
        {label}
        <Icon name="arrow_forward" size={14} />
      </span>
      <span className={styles.title}>{title}</span>
      <span className={styles.note}>{note}</span>
    </span>
  </span>
)

const WishBannerCard = () => (
  <BuiltInCard
    kind="wishes"
    picture="assets/images/features/feature-wish-board-gpt-image-2.webp"
    icon="auto_awesome"
    iconColor="var(--rose)"
    label="功能许愿"
    title="下一项期待，由你写下"
    note="去展板看看大家的愿望"
  />
)

const GuideBannerCard = () => (
  <BuiltInCard
    kind="guide"
    picture="assets/images/guide/new-user-guide-gpt-image-2.webp"
    icon="menu_book_outlined"
    iconColor="var(--mint)"
    label="新手指南"
    title="从这里认识澜汀"
    note="聊天 · 创作 · vu · 收费"
  />
)
