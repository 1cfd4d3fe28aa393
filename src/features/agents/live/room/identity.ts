import { userPrefs } from '@/core/userPrefs'

/** How somebody watches: with their name and picture, or as somebody whom nobody knows, not even the room's author. */
export type LiveIdentity = 'public' | 'anonymous'

export interface IdentityChoice {
  readonly identity: LiveIdentity
  readonly isRemembered: boolean
}

const KEY = 'live_room_entry_identity'

/** What the user wants to be in every room, if they said so. */
export async function loadIdentity(): Promise<LiveIdentity | undefined> {
  const kept = await userPrefs().readText(KEY)
  return kept === 'public' || kept === 'anonymous' ? kept : undefined
}

export async function keepIdentity({ identity, isRemembered }: IdentityChoice) {
  const prefs = userPrefs()
  // a phone that is full asks again the next time
  await (isRemembered ? prefs.write(KEY, identity) : prefs.remove(KEY)).catch(console.debug)
}
