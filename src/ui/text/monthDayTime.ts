const twoDigits = (number: number) => String(number).padStart(2, '0')

/** "08:30", by the user's own clock. */
export const formatClockTime = (time: Date): string => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`

/** "05-01 08:30"; nothing for no time. */
export const formatMonthDayTime = (time: Date | undefined): string =>
  time ? `${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())} ${formatClockTime(time)}` : ''
