/** The color of actions that remove a conversation from the list without deleting its messages. */
export const AMBER = '#f59e0b'
