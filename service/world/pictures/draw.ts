import { type Chance, chanceOf, repeat } from '../chance'
import { FESTIVALS } from '../festivals'
import { drawFigure, type Hair, type Look } from './figures'
import { HEIGHT, type SceneName, sceneNames, scenes, WIDTH } from './scenes'

export interface Portrait {
  scene: SceneName
  /** One figure, or several side by side. */
  looks: Look[]
}

const HAIRS: Record<'男' | '女', Hair[]> = { 男: ['short', 'messy'], 女: ['long', 'bob', 'bun', 'tail'] }
const HAIR_COLORS = ['#2a2130', '#3d2a26', '#6b4630', '#1d2438', '#8a5a44', '#57454f']
const CLOTHES = ['#33415e', '#6b3b47', '#2f5650', '#7d6242', '#4a3d6b', '#394b3a', '#a3574b', '#50637d']
const ACCENTS = ['#e9d7b5', '#f0b9a4', '#b9d3d9', '#d8c2e6', '#f5e3c8']

export const pickLook = (chance: Chance, gender?: string): Look => ({
  figure: 'person',
  hair: chance.pick(gender === '男' || gender === '女' ? HAIRS[gender] : [...HAIRS.男, ...HAIRS.女]),
  hairColor: chance.pick(HAIR_COLORS),
  clothes: chance.pick(CLOTHES),
  accent: chance.pick(ACCENTS),
})

const picture = (width: number, height: number, box: string, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${box}" preserveAspectRatio="xMidYMid slice">${content}</svg>`

function group(looks: Look[]): string {
  if (looks.length <= 1) return looks.map(drawFigure).join('')
  const scale = looks.length === 2 ? 0.76 : 0.64
  const step = 470 / looks.length
  const place = (index: number) => {
    const x = WIDTH / 2 + (index - (looks.length - 1) / 2) * step
    const y = HEIGHT - scale * HEIGHT - (index % 2) * 60
    return `<g transform="translate(${x - scale * 360} ${y}) scale(${scale})">${drawFigure(looks[index] as Look)}<path d="M0 1270h720v300H0z" fill="${looks[index]?.clothes}"/></g>`
  }
  // the figures in the middle are drawn last
  return looks
    .map((_, index) => index)
    .sort((a, b) => (b % 2) - (a % 2))
    .map(place)
    .join('')
}

/** The tall picture of an agent: a place with one or more figures, darker at the bottom, where text will be. */
export function drawPortrait(name: string, { scene, looks }: Portrait): string {
  const shade = `<linearGradient id="shade" x2="0" y2="1"><stop offset=".55" stop-color="#0a0a14" stop-opacity="0"/><stop offset="1" stop-color="#0a0a14" stop-opacity=".72"/></linearGradient><rect width="${WIDTH}" height="${HEIGHT}" fill="url(#shade)"/>`
  return picture(WIDTH, HEIGHT, `0 0 ${WIDTH} ${HEIGHT}`, scenes[scene](chanceOf(name)) + group(looks) + shade)
}

/** The same as a close-up of the face. */
export function drawFace(name: string, { scene, looks }: Portrait): string {
  const box = looks.length === 1 ? '150 400 420 420' : looks.length === 0 ? '0 200 720 720' : '60 620 600 600'
  return picture(480, 480, box, scenes[scene](chanceOf(name)) + group(looks))
}

/** A wide picture of a place without people, for posts and other things. */
export function drawScene(name: string, scene?: SceneName): string {
  const chance = chanceOf(name)
  const place = scene ?? chance.pick(sceneNames)
  return picture(960, 720, '0 330 720 540', scenes[place](chance))
}

/** A wide picture of a place with a short text. Small phones cut off both sides. */
export function drawBanner(name: string): string {
  const { scene = 'city', title = '', note = '' } = FESTIVALS[name] ?? {}
  const shade =
    '<linearGradient id="shade"><stop stop-color="#0a0a14" stop-opacity=".7"/><stop offset=".75" stop-color="#0a0a14" stop-opacity="0"/></linearGradient><rect width="720" height="1280" fill="url(#shade)"/>'
  const words = `<g fill="#fff" font-family="sans-serif"><text x="92" y="430" font-size="50" font-weight="800">${title}</text><text x="94" y="472" font-size="23" opacity=".85">${note}</text></g>`
  return picture(1080, 492, '0 200 720 328', scenes[scene](chanceOf(name)) + shade + words)
}

/** A person's own picture: a face, or a small pattern for those who never chose one. */
export function drawAvatar(name: string, gender?: string): string {
  const chance = chanceOf(name)
  if (chance.between(0, 1) < 0.75)
    return drawFace(name, { scene: chance.pick(sceneNames), looks: [pickLook(chance, gender)] })
  const hue = chance.between(0, 360)
  const rings = repeat(
    5,
    (index) =>
      `<circle cx="${120 + chance.between(-20, 20)}" cy="${130 + index * 6}" r="${110 - index * 20}" fill="hsl(${hue + index * 16} 60% ${36 + index * 10}%)"/>`,
  )
  return picture(240, 240, '0 0 240 240', `<rect width="240" height="240" fill="hsl(${hue} 45% 24%)"/>${rings}`)
}
