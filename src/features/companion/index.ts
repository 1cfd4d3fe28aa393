export { ChatHtmlView, type ChatHtmlViewProps } from './html/ChatHtmlView'
export { CARD_TAP } from './html/htmlCard'
