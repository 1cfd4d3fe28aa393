import { userPrefs } from '@/core/userPrefs'

/** Whether the user is shown with name and picture, or is anonymous even to the room's author. */
export type LiveIdentity = 'public' | 'anonymous'

export interface IdentityChoice {
  readonly identity: LiveIdentity
  readonly isRemembered: boolean
}

const KEY = 'live_room_entry_identity'

/** The identity for all rooms, if the user has chosen one. */
export async function loadIdentity(): Promise<LiveIdentity | undefined> {
  const kept = await userPrefs().readText(KEY)
  return kept === 'public' || kept === 'anonymous' ? kept : undefined
}

export async function keepIdentity({ identity, isRemembered }: IdentityChoice) {
  const prefs = userPrefs()
  // if the device is full, the user is asked again next time
  await (isRemembered ? prefs.write(KEY, identity) : prefs.remove(KEY)).catch(console.debug)
}
