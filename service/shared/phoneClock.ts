import { parseTime } from '@/core/json'

const EIGHT_HOURS = 28_800_000

/** The phone's service writes China's time and names no zone. */
export const writePhoneTime = (time: number) => new Date(time + EIGHT_HOURS).toISOString().slice(0, 19)

/** A time that the phone has sent: it names no zone either. */
export const readPhoneTime = (text: string): number | undefined => parseTime(`${text}+08:00`)?.getTime()
