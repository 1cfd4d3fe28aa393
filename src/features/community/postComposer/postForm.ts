/*
 * Describes the contents of the post form and the rules that decide whether it can be published.
 * These are pure functions over the form's values. A poll is judged by its cleaned options, so
 * repeated or blank ones don't count towards the minimum.
 */
import type { PostAgentRef } from '@/shared/records/references'

export interface PollDraft {
  readonly question: string
  readonly options: readonly string[]
}

export interface PostForm {
  readonly text: string
  readonly publishing: boolean
  readonly errorText: string
  readonly poll: PollDraft | undefined
  readonly agent: PostAgentRef | undefined
}

export const MOST_CHARACTERS = 500
export const MOST_OPTIONS = 8
export const FEWEST_OPTIONS = 2

/** Only the first of equal options is published. */
export const isRepeatedOption = ({ options }: PollDraft, place: number): boolean => {
  // An index outside the list gives undefined here, and like a blank option it is never reported
  // as repeated.
  const text = options[place]?.trim()
  return Boolean(text) && options.slice(0, place).some((option) => option.trim() === text)
}

/**
 * The first of equal options keeps its place: `[' A', 'A ', '', 'B']` becomes `['A', 'B']`, just
 * enough for a valid poll.
 */
export const cleanPollOptions = ({ options }: PollDraft): string[] => [
  ...new Set(options.map((option) => option.trim()).filter(Boolean)),
]

export const isPollValid = (poll: PollDraft): boolean =>
  poll.question.trim() !== '' && cleanPollOptions(poll).length >= FEWEST_OPTIONS

export function canPublish({ publishing, poll, text }: PostForm, hasPicture: boolean): boolean {
  if (publishing) return false
  // A poll decides alone: it needs no text or picture, but an invalid one also blocks a form that
  // has text.
  return poll ? isPollValid(poll) : text.trim() !== '' || hasPicture
}
