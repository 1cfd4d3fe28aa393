/** The name of the cache for pictures of agents' pages. */
export const PAGE_PICTURES = 'chat_html_snapshots'

/** The pictures show parts of chats, so they are deleted when the user changes. */
export const forgetPagePictures = () => void globalThis.caches?.delete(PAGE_PICTURES)
