/** 1234567 reads 1,234,567; what is below 1000 stays as it is. */
export const groupThousands = (number: number): string =>
  number < 1000 ? String(number) : String(number).replace(/\B(?=(\d{3})+$)/g, ',')

/**
 * The font size for a sum, at most `largest`. Long numbers are smaller, to fit into `room` pixels on a narrow phone.
 */
export const figureSize = (sum: string, largest: number, room: number): number =>
  Math.min(largest, room / (sum.length * 0.65))
