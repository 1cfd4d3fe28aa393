export { fetchAuthorProfile } from './api'
export type { AuthorProfile } from './authorProfile'
