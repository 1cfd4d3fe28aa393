import type { Person } from '../world/records'

/** The keys by which every record names the frame of a person. The app ships the pictures of all frames but one. */
export function describeFrame(person: Person | undefined) {
  const file = (form: string) => (person?.frame === 'stardust_halo' ? `/media/avatar-frames/stardust_halo_${form}` : '')
  return {
    avatar_frame_key: person?.frame ?? '',
    avatar_frame_url: file('static_300.png'),
    avatar_frame_animated_url: file('animated_300.webp'),
  }
}
