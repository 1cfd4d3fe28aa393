import { findChanges } from '@/shared/formChanges'
import type { FriendAgentDraft, FriendAgentWork } from '../form/friendAgentDraft'

/** If both have changed a long text, adds what was written here at the end. */
function joinTexts(theirs: string, base: string, ours: string): string {
  if (theirs === base || ours.includes(theirs)) return ours
  const added = ours.startsWith(base) ? ours.slice(base.length) : ours
  return theirs.includes(added) ? theirs : `${theirs}\n${added}`
}

/** Returns the changes from `base` to `ours`, for `theirs`, which another page or device has saved meanwhile. */
export function addWritten(
  theirs: FriendAgentDraft,
  base: FriendAgentDraft,
  ours: FriendAgentWork,
): Partial<FriendAgentWork> {
  const written = findChanges<FriendAgentWork>(base, ours) ?? {}
  for (const key of ['setting', 'introduction'] as const)
    if (written[key] !== undefined) Object.assign(written, { [key]: joinTexts(theirs[key], base[key], ours[key]) })
  return written
}
