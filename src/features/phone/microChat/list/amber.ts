/** For what only takes a conversation from the list, and deletes nothing. */
export const AMBER = '#f59e0b'
