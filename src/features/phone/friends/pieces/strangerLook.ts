/** How agents without an avatar look on pages where the user finds new friends. */
export const STRANGER_LOOK = { color: 'linear-gradient(135deg, #07c160, #8b5cf6)', nameless: 'AI' } as const
