const PALETTE = ['#7d63e8', '#18a66d', '#3d83d5', '#e86b62', '#d99b36'] as const

/** Neighboring contacts, songs and dates get different colors. */
export const paletteColor = (place: number): string => PALETTE[place % PALETTE.length] ?? PALETTE[0]
