const EIGHT_HOURS = 28_800_000

/** The phone's service writes China's time and names no zone. */
export const writePhoneTime = (time: number) => new Date(time + EIGHT_HOURS).toISOString().slice(0, 19)
