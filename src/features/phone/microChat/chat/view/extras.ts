/** What only a tap asks for: it comes a moment after the messages, which are seen sooner without it. */
export { StickerPanel } from '../../stickers/StickerPanel'
export { poke } from '../deeds'
export { sendSharedPicture } from '../pictures'
export { shareChosen } from '../sharing'
export { MorePanel } from './MorePanel'
export { openMessage, openMessageMenu } from './messageTouches'
