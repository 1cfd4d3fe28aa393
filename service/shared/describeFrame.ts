import type { Person } from '../world/records'

/**
 * The fields for a person's avatar frame in all records. Only "stardust_halo" has URLs, because the app contains the
 * pictures of all other frames.
 */
export function describeFrame(person: Person | undefined) {
  const file = (form: string) => (person?.frame === 'stardust_halo' ? `/media/avatar-frames/stardust_halo_${form}` : '')
  return {
    avatar_frame_key: person?.frame ?? '',
    avatar_frame_url: file('static_300.png'),
    avatar_frame_animated_url: file('animated_300.webp'),
  }
}
