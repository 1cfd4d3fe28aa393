/** The colors of a row's icon and of its background. */
export const tint = (color: string) => ({ color, fill: `color-mix(in srgb, ${color} 13%, transparent)` })
