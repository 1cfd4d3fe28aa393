/*
 * Lists, saves, renames and deletes a user's pictures and videos. All users share one array, and
 * reads go through materialsOf, which first adds the starting set for a user it hasn't met and
 * then picks out that user's entries.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { materialsIn, shelveMaterial } from '../../shared/making/materials'
import type { Person } from '../../world/records'

/** The user's own pictures and videos. New users begin with a few. */
export default function addMaterials(service: Service) {
  const { post, state } = service
  const materials = materialsIn(state)
  // Remembers who got the starting set, so a user who deletes everything doesn't receive it again.
  const known = new Set<string>()
  const GIVEN = [
    ['深夜的书店', 'study', 0],
    ['灯塔', 'sea', 0],
    ['花树下', 'blossom', 0],
    ['漂浮的光', 'lights', 1],
    ['雪山小屋', 'snow', 0],
  ] as const

  function materialsOf(user: Person) {
    if (!known.has(user.id)) {
      known.add(user.id)
      for (const [name, scene, type] of GIVEN) {
        // Each user gets separate entries with new ids, so renaming or deleting one doesn't touch
        // another user's.
        const id = state.nextId()
        materials.push({
          id,
          userId: user.id,
          name,
          type,
          avatar_url: `/media/covers/${id}-${scene}.jpg`,
          video_url: type === 1 ? '/media/videos/lights.mp4' : '',
          time: writeChinaTime(user.createdAt),
        })
      }
    }
    return materials.filter(({ userId }) => userId === user.id)
  }
  // Looks only among the user's own entries, so another user's id is answered with 404.
  const find = (user: Person, id: string) => {
    const material = materialsOf(user).find((one) => one.id === id)
    if (!material) throw refuse(404, '素材不存在')
    return material
  }

  post('/model/getAllSu', ({ user }) => materialsOf(user).map(({ userId, ...material }) => material))
  // saves a picture that was generated in the app
  post('/model/saveSu', { body: { avatar_url: 'text', type: 'number' } }, ({ user, body }) => {
    const type = body.type === 1 ? 1 : 0
    const name = type === 1 ? '我的动态图' : '我的形象'
    shelveMaterial(service, user, { name, type, avatar_url: body.avatar_url, video_url: '' })
  })
  post('/model/deleteSu', { body: { id: 'id' } }, ({ user, body }) => {
    // find returns the very object in the array or throws, so indexOf can't give -1 here, which
    // would make splice remove the last entry.
    materials.splice(materials.indexOf(find(user, body.id)), 1)
  })
  post('/model/renameSu', { body: { id: 'id', name: 'text' } }, ({ user, body }) => {
    find(user, body.id).name = body.name
  })
}
