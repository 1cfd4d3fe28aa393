/*
 * Shows one banner of the discover page as a tappable slide. BannerSlide owns the tap and opens
 * the banner's jump link, while BannerContent chooses what is drawn: one of two built-in cards or
 * the banner's own picture. The built-in cards share Backdrop and the same arrangement of label,
 * title and note.
 */
import { type HomeBanner, openJumpLink } from '@/features/notices'
import { assetUrl } from '@/ui/assetUrl'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './BannerSlide.module.css'

/** One of the banners; a tap follows its link. */
export const BannerSlide = ({ banner }: { banner: HomeBanner }) => (
  <Tappable className={styles.slide} onTap={() => void openJumpLink(banner.jump)}>
    <BannerContent banner={banner} />
  </Tappable>
)

/**
 * The guide flag is tested first, so a banner with both flags shows the guide card. For either
 * card the banner's imageUrl is not used. The picture has a blank area as its placeholder and the
 * same area with a broken-image icon as its error view.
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

/**
 * The empty alt makes screen readers skip the picture, since the words on the card carry the
 * meaning. Without draggable={false} a swipe with the mouse could start the browser's own image
 * drag.
 */
const Backdrop = ({ name }: { name: string }) => (
  <img className={styles.picture} src={assetUrl(name)} alt="" draggable={false} />
)

const WishBannerCard = () => (
  <span className={styles.card} data-card="wishes">
    <Backdrop name="assets/images/features/feature-wish-board-gpt-image-2.webp" />
    <span className={styles.words}>
      <span className={styles.label}>
        <Icon name="auto_awesome" size={16} color="var(--rose)" />
        功能许愿
        <Icon name="arrow_forward" size={14} />
      </span>
      <span className={styles.title}>下一项期待，由你写下</span>
      <span className={styles.note}>去展板看看大家的愿望</span>
    </span>
  </span>
)

const GuideBannerCard = () => (
  <span className={styles.card} data-card="guide">
    <Backdrop name="assets/images/guide/new-user-guide-gpt-image-2.webp" />
    <span className={styles.words}>
      <span className={styles.label}>
        <Icon name="menu_book_outlined" size={16} color="#5ed3ae" />
        新手指南
        <Icon name="arrow_forward" size={14} />
      </span>
      <span className={styles.title}>从这里认识澜汀</span>
      <span className={styles.note}>聊天 · 创作 · vu · 收费</span>
    </span>
  </span>
)
