import { serviceTime } from '@/core/signing'
import type { DateFriend, DateLocation } from '../records/home'

export interface InvitationChoice {
  readonly friend: DateFriend
  readonly note: string
  /** China time without a time zone, or undefined for "now". */
  readonly scheduledFor: string | undefined
}

/** What the user has chosen in the sheet so far. The note is stored separately. */
export interface InvitationPlan {
  readonly friend?: DateFriend
  /** True for the selected time, false for "now". */
  readonly isBooked?: boolean
  readonly booking?: Booking
}

export const LONGEST_NOTE = 120

/** The key for storing a note until it is sent. */
export const notePlace = ({ code }: DateLocation) => `date note ${code}`

interface Slot {
  readonly hour: number
  readonly minute: number
  readonly label: string
}

export const SLOTS: readonly Slot[] = [
  { hour: 14, minute: 0, label: '14:00' },
  { hour: 16, minute: 0, label: '16:00' },
  { hour: 18, minute: 0, label: '18:00' },
  { hour: 19, minute: 30, label: '19:30' },
  { hour: 21, minute: 0, label: '21:00' },
]

/** A slot on a certain day. */
export interface Booking {
  /** The midnight at which the day begins. A number of days from today would mean another day after midnight. */
  readonly day: number
  readonly slot: number
}

const MINUTE = 60_000

/** The midnight at which the day in `days` days begins. */
export const dayAhead = (days: number, now = new Date(serviceTime())): number =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + days).getTime()

export function momentOf({ day, slot }: Booking): Date {
  const { hour = 0, minute = 0 } = SLOTS[slot] ?? {}
  const moment = new Date(day)
  moment.setHours(hour, minute)
  return moment
}

/** True if the time has passed or is only a few minutes away. */
export const isSlotGone = (booking: Booking, now = new Date(serviceTime())): boolean =>
  momentOf(booking).getTime() <= now.getTime() + 5 * MINUTE

/** The first slot that is more than a few minutes away, today or tomorrow. */
export function firstBooking(now = new Date(serviceTime())): Booking {
  const soon = now.getTime() + 6 * MINUTE
  const today = dayAhead(0, now)
  const slot = SLOTS.findIndex((_, place) => momentOf({ day: today, slot: place }).getTime() > soon)
  return slot < 0 ? { day: dayAhead(1, now), slot: 0 } : { day: today, slot }
}
