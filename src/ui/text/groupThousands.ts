/** 1234567 reads 1,234,567; what is below 1000 stays as it is. */
export const groupThousands = (number: number): string =>
  number < 1000 ? String(number) : String(number).replace(/\B(?=(\d{3})+$)/g, ',')
