/** One sign of several, which then needn't stand in one long line. */
export const any = (...signs: readonly RegExp[]) => new RegExp(signs.map(({ source }) => source).join('|'))
