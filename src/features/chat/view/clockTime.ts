const twoDigits = (part: number) => String(part).padStart(2, '0')

/** "09:05", in the phone's own time. */
export const formatClockTime = (time: Date): string => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
