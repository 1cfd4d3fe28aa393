export { type HomeBanner, homeBannersProvider } from './homeBanners'
export { isJumpUsable, type NoticeJump, openJumpLink, parseNoticeJump } from './jump'
export { type NoticeCategory, type NoticeCounts, noticeCounts } from './noticeCounts'
