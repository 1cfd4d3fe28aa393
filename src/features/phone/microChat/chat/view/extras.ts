/** Code that is only needed after a tap. It is loaded after the messages are visible, so that these appear sooner. */
export { StickerPanel } from '../../stickers/StickerPanel'
export { poke } from '../deeds'
export { sendSharedPicture } from '../pictures'
export { shareChosen } from '../sharing'
export { MorePanel } from './MorePanel'
export { openMessage, openMessageMenu } from './messageTouches'
