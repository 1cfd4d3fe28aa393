/** Where pictures of agents' pages are kept between two starts of the app. */
export const PAGE_PICTURES = 'chat_html_snapshots'

/** They show what was said in chats: the next user of this phone finds nothing of it. */
export const forgetPagePictures = () => void globalThis.caches?.delete(PAGE_PICTURES)
