/** With their signs. */
export const sentencesOf = (text: string): readonly string[] => text.match(/[^。！？!?\n]+[。！？!?]*/g) ?? []

/** As the other one of the two would say it. */
export const swapSides = (text: string): string => text.replace(/[我你]/g, (sign) => (sign === '我' ? '你' : '我'))
