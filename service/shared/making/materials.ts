/*
 * Keeps one list of generated pictures and films for each world, shared by all its users, so
 * readers must select by `userId`.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import type { World } from '../../world/makeWorld'
import type { Person } from '../../world/records'
import { oneFor } from '../oneFor'

export interface Material {
  id: string
  userId: string
  name: string
  type: 0 | 1
  avatar_url: string
  video_url: string
  time: string
}

/** Pictures and films that users have generated, newest first. */
export const materialsIn = oneFor<World, Material[]>(() => [])

export function shelveMaterial(
  { state, now }: Pick<Service, 'state' | 'now'>,
  user: Person,
  made: Pick<Material, 'name' | 'type' | 'avatar_url' | 'video_url'>,
) {
  const time = writeChinaTime(now())
  // Adding at the front keeps the newest first. The id, owner and time come after the spread, so
  // `made` can't override them.
  materialsIn(state).unshift({ ...made, id: state.nextId(), userId: user.id, time })
}
