import type { DateFriend } from '../records/home'

export interface InvitationChoice {
  readonly friend: DateFriend
  readonly note: string
  /** What was booked, or would have been. */
  readonly booking: Booking
  /** Local time without a zone; nothing for "now". */
  readonly scheduledFor: string | undefined
}

export const LONGEST_NOTE = 120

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

/** A day counted from today, and a place among the slots. */
export interface Booking {
  readonly day: number
  readonly slot: number
}

const MINUTE = 60_000

export function momentOf({ day, slot }: Booking, now = new Date()): Date {
  const { hour = 0, minute = 0 } = SLOTS[slot] ?? {}
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + day, hour, minute)
}

/** Too soon, or over already. */
export const isSlotGone = (booking: Booking, now = new Date()): boolean =>
  momentOf(booking, now).getTime() <= now.getTime() + 5 * MINUTE

/** The first slot that is still more than a few minutes away; tomorrow's first one in the evening. */
export function firstBooking(now = new Date()): Booking {
  const soon = now.getTime() + 6 * MINUTE
  const slot = SLOTS.findIndex((_, place) => momentOf({ day: 0, slot: place }, now).getTime() > soon)
  return slot < 0 ? { day: 1, slot: 0 } : { day: 0, slot }
}
