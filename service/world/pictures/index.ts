/*
 * Turns a picture name into SVG text by splitting it into kind, id and suffix and passing these to
 * the matching drawing function. Stored data about people, agents and stories comes from the
 * world, and chance based on the name or id fills in what is missing. Names that fit no kind still
 * get a scene.
 */
import { chanceOf } from '../chance'
import type { World } from '../makeWorld'
import { drawFrame } from './avatarFrame'
import { readDescription } from './description'
import { drawAvatar, drawBanner, drawFace, drawPortrait, drawScene, pickLook } from './draw'
import { drawGoods } from './goods'
import { type SceneName, sceneNames } from './scenes'

const isScene = (name: string): name is SceneName => sceneNames.includes(name as SceneName)

/**
 * Draws the picture with this name. Every name gives one: "agents/10001", "agents/10001-face", "people/20001",
 * "scenes/sea-1", "covers/50001-sea", "goods/cake1", "drawings/900123-银发少女，樱花".
 */
export function drawPicture(name: string, world: World): string {
  // This has to come before the pattern below, whose kind can't contain a hyphen: "avatar-frames/"
  // would give no kind and the id "avatar".
  if (name.startsWith('avatar-frames/')) return drawFrame(name.includes('animated'))
  // "agents/10001-face" gives "agents", "10001" and "-face". The suffix keeps its hyphen, and a
  // dot ends the match, so a file extension is ignored.
  const [, kind = '', id = '', suffix] = /^(?:(\w+)\/)?([^-.]*)(-[^.]*)?/.exec(name) ?? []
  if (kind === 'people') return drawAvatar(id, world.people.get(id)?.gender)
  // An unknown place fails isScene and reaches the general drawScene below, which picks a place by
  // chance.
  if (kind === 'scenes' && isScene(id)) return drawScene(name, id)
  if (kind === 'goods') return drawGoods(id)
  if (kind === 'banners') return drawBanner(`${id}${suffix}`)
  if (kind === 'drawings') return drawPortrait(id, readDescription(suffix ?? '', chanceOf(name)))
  if (kind === 'covers') return drawCover(id, suffix?.slice(1) ?? '', world)
  if (kind !== 'agents') return drawScene(name)
  // Uses the id and not the whole name, so that an agent without a portrait gets the same person
  // in the tall picture and in the close-up.
  const chance = chanceOf(id)
  const portrait = world.agents.get(id)?.portrait ?? { scene: chance.pick(sceneNames), looks: [pickLook(chance)] }
  return suffix === '-face' ? drawFace(id, portrait) : drawPortrait(id, portrait)
}

/** The cover of a story: its place with its characters. */
function drawCover(id: string, scene: string, world: World): string {
  const roles = world.stories.get(id)?.agentIds.slice(0, 3) ?? []
  // Agents without a portrait add nothing, so a cover may show just the place. One agent can also
  // bring several looks.
  const looks = roles.flatMap((role) => world.agents.get(role)?.portrait?.looks ?? [])
  return drawPortrait(id, { scene: isScene(scene) ? scene : chanceOf(id).pick(sceneNames), looks })
}
