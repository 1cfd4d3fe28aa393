/** In place of the picture of an agent that the user is only getting to know. */
export const STRANGER_LOOK = { color: 'linear-gradient(135deg, #07c160, #8b5cf6)', nameless: 'AI' } as const
