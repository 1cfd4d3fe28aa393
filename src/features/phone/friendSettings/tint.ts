/** The picture of a row, and the touch of its color behind it. */
export const tint = (color: string) => ({ color, fill: `color-mix(in srgb, ${color} 13%, transparent)` })
