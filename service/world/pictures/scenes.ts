/*
 * Builds pictures as strings of SVG markup, on a canvas of 720 by 1280 whose y grows downwards.
 * Small helpers return shapes such as a gradient, a ridge or a row of buildings, and the scenes
 * join these with fixed paths. SVG paints in the order of the markup, so a scene begins with its
 * opaque sky, and what should lie in front comes later. Random places and sizes come from the
 * Chance that the caller passes in. The strings have no svg element around them, so the caller has
 * to supply it.
 */
import { type Chance, repeat } from '../chance'

/**
 * Many coordinates below are plain numbers for this canvas, such as the water line at 760, so a
 * change here would not scale the scenes.
 */
export const WIDTH = 720
export const HEIGHT = 1280

/** Places behind a figure or for a post: gradients and a few flat shapes, so that they draw fast at any size. */
type Draw = (chance: Chance) => string

/**
 * Spreads the colours evenly from top to bottom: four of them get the offsets 0, 1/3, 2/3 and 1.
 * At least two are needed, since a single one would divide 0 by 0. The rectangle would hide
 * whatever was drawn before it.
 */
const sky = (...colors: string[]) =>
  `<linearGradient id="sky" x2="0" y2="1">${colors
    .map((color, index) => `<stop offset="${index / (colors.length - 1)}" stop-color="${color}"/>`)
    .join('')}</linearGradient><rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>`

const glow = (x: number, y: number, radius: number, color: string, strength = 0.6) => {
  // Place and size make the id, so 560, 420 and 460 give "g560-420-460". Colour and strength
  // aren't part of it: glows that differ in these also need another place or size.
  const id = `g${Math.round(x)}-${Math.round(y)}-${Math.round(radius)}`
  return `<radialGradient id="${id}"><stop stop-color="${color}" stop-opacity="${strength}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient><circle cx="${x}" cy="${y}" r="${radius}" fill="url(#${id})"/>`
}

/**
 * `low` is the largest y of a star. Scenes lower it to keep stars above the horizon: the sea
 * begins at 760 and its stars end at 500.
 */
const stars = (chance: Chance, count: number, low = 700) =>
  repeat(
    count,
    () =>
      `<circle cx="${chance.between(0, WIDTH)}" cy="${chance.between(0, low)}" r="${chance.between(0.6, 2.4)}" fill="#fff" opacity="${chance.between(0.25, 0.9)}"/>`,
  )

const moon = (x: number, y: number, radius: number, color = '#fdf3d8') =>
  `${glow(x, y, radius * 4, color, 0.45)}<circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`

/**
 * Closes a wavy outline down to the bottom edge. Control points rise up to `rise` above `base`,
 * while the ends of the curves stay within a third of it: 640 and 150 give a y of 490 to 690 for
 * the former and 590 to 690 for the latter.
 */
const ridge = (chance: Chance, base: number, rise: number, color: string) => {
  let path = `M0 ${HEIGHT}V${base}`
  // The last curve starts at 720 and ends at 840, so the right side of the shape is out of view.
  for (let x = 0; x <= WIDTH; x += 120)
    path += `Q${x + 60} ${chance.between(base - rise, base + rise / 3)} ${x + 120} ${chance.between(base - rise / 3, base + rise / 3)}`
  return `<path d="${path}V${HEIGHT}Z" fill="${color}"/>`
}

/**
 * Tops lie 40 to 100 percent of `height` above `base`: 820 and 420 give a y from 400 to 652. A
 * higher `lit` draws more windows.
 */
const towers = (chance: Chance, base: number, height: number, color: string, light: string, lit: number) => {
  let drawn = ''
  for (let x = -20; x < WIDTH; ) {
    const width = chance.between(70, 130)
    const top = base - chance.between(height * 0.4, height)
    drawn += `<path d="M${x} ${HEIGHT}V${top}h${width}V${HEIGHT}Z" fill="${color}"/>`
    // Columns stop 16 before the right wall, so that a window, 10 wide, doesn't touch it. A
    // building 70 wide has columns at 14 and 38.
    for (let row = top + 24; row < base + 160; row += 30)
      for (let column = x + 14; column < x + width - 16; column += 24)
        if (chance.between(0, 1) < lit)
          drawn += `<path d="M${column} ${row}h10v14h-10z" fill="${light}" opacity="${chance.between(0.35, 0.95)}"/>`
    // Neighbours overlap by up to 6 or leave a gap of up to 16. The step is at least 64, so the
    // loop ends.
    x += width + chance.between(-6, 16)
  }
  return drawn
}

/**
 * `size` is half the height of the body. With y 300 and size 40, the cord runs from the top edge
 * to 260, the body ends at 340 and the tassel at 380.
 */
const lantern = (x: number, y: number, size: number) =>
  `${glow(x, y, size * 3.4, '#ff9d4d', 0.55)}<path d="M${x} 0V${y - size}" stroke="#1c0f14" stroke-width="2"/><ellipse cx="${x}" cy="${y}" rx="${size * 0.86}" ry="${size}" fill="#e9562f"/><ellipse cx="${x}" cy="${y}" rx="${size * 0.4}" ry="${size}" fill="#ffb35c" opacity=".75"/><path d="M${x - size * 0.4} ${y - size}h${size * 0.8}M${x - size * 0.4} ${y + size}h${size * 0.8}M${x} ${y + size}v${size}" stroke="#f5cf7a" stroke-width="5"/>`

const petals = (chance: Chance, count: number, color: string) =>
  repeat(count, () => {
    const [x, y] = [chance.between(0, WIDTH), chance.between(0, HEIGHT)]
    const size = chance.between(5, 13)
    // Without its own centre in `rotate`, a petal would turn around the corner of the canvas and
    // land elsewhere.
    return `<ellipse cx="${x}" cy="${y}" rx="${size}" ry="${size * 0.5}" transform="rotate(${chance.between(0, 180)} ${x} ${y})" fill="${color}" opacity="${chance.between(0.4, 0.95)}"/>`
  })

const sea: Draw = (chance) => {
  // Shared by the moon and its reflection, which keeps the strips of light below it.
  const x = chance.between(420, 580)
  return (
    sky('#0b1533', '#27406f', '#7f7fa8', '#16233f') +
    stars(chance, 60, 500) +
    moon(x, 300, 58) +
    `<path d="M0 760H${WIDTH}V${HEIGHT}H0Z" fill="#0f2140"/>` +
    repeat(44, (index) => {
      // Strips get shorter towards the viewer: at index 35 the factor is 0.5, which leaves 10 to
      // 75. The index has to stay below 70, where the width would be 0.
      const width = chance.between(20, 150) * (1 - index / 70)
      return `<path d="M${x - width / 2 + chance.between(-40, 40)} ${768 + index * 11}h${width}" stroke="#fbe6bd" stroke-width="3" stroke-linecap="round" opacity="${chance.between(0.15, 0.6)}"/>`
    }) +
    `<path d="M60 760l26-96h18l26 96z" fill="#d8dce8"/><path d="M84 664h22v-22h-22z" fill="#ffd98a"/>${glow(95, 652, 120, '#ffd98a', 0.7)}`
  )
}

/**
 * Each ridge has a greater base than the one before and covers its foot, so they must stay in this
 * order.
 */
const hills: Draw = (chance) =>
  sky('#26305a', '#8b7fa6', '#f0b79a', '#f5d6b8') +
  moon(200, 360, 70, '#fff0dc') +
  ridge(chance, 640, 150, '#a68fab') +
  ridge(chance, 760, 130, '#76709a') +
  ridge(chance, 880, 110, '#4c5280') +
  ridge(chance, 1030, 90, '#2a3358') +
  `<path d="M470 250q14-12 26 0q12-12 26 0M560 300q10-9 18 0q9-9 18 0" fill="none" stroke="#33355a" stroke-width="4"/>`

const city: Draw = (chance) =>
  sky('#0d1030', '#2c2258', '#7c3f78', '#e0785f') +
  stars(chance, 40, 360) +
  towers(chance, 820, 420, '#2b2357', '#ffd28a', 0.3) +
  towers(chance, 960, 380, '#17163a', '#ffdf9e', 0.4) +
  glow(360, 1260, 420, '#ff8a5c', 0.45)

const rain: Draw = (chance) =>
  sky('#101c2b', '#22384c', '#3d5563', '#1a2733') +
  repeat(26, () =>
    glow(
      chance.between(0, WIDTH),
      chance.between(420, 1100),
      chance.between(24, 76),
      chance.pick(['#ffb66b', '#ff7f6e', '#7fd0e0', '#ffe2a6']),
      chance.between(0.35, 0.8),
    ),
  ) +
  repeat(70, () => {
    const [x, y, length] = [chance.between(0, WIDTH), chance.between(-40, HEIGHT), chance.between(24, 90)]
    // The streak leans to the left by 18 percent of its height: one of 50 ends 9 further left.
    return `<path d="M${x} ${y}l${-length * 0.18} ${length}" stroke="#cfe6f2" stroke-width="2" opacity="${chance.between(0.12, 0.5)}"/>`
  })

/**
 * Lanterns are 120 apart and move by at most 20, so centres keep a distance of 80. The widest body
 * measures about 79, so bodies don't overlap.
 */
const lanterns: Draw = (chance) =>
  sky('#160d22', '#3a1a35', '#7a2d35', '#2a1220') +
  stars(chance, 50, 420) +
  `<path d="M0 700q120 26 250-40l-20 60v560H0zM${WIDTH} 640q-130 40-270-30l24 66v604h246z" fill="#140b18"/>` +
  repeat(6, (index) =>
    lantern(60 + index * 120 + chance.between(-20, 20), chance.between(150, 430), chance.between(30, 46)),
  ) +
  glow(360, 1240, 380, '#ff8844', 0.35)

const forest: Draw = (chance) =>
  sky('#08201f', '#15403a', '#3f7a5c', '#0c2421') +
  glow(380, 420, 420, '#c9f2a8', 0.4) +
  repeat(9, (index) => {
    const [x, width] = [index * 90 + chance.between(-30, 30), chance.between(18, 46)]
    // The trunk widens towards the ground: a width of 40 spans x + 8 to x + 48 at the top and x to
    // x + 76 at the bottom.
    return `<path d="M${x} ${HEIGHT}q${width * 0.4} -700 ${width * 0.2} -${HEIGHT}h${width}q-${width * 0.2} 640 ${width * 0.7} ${HEIGHT}z" fill="#071a19" opacity="${chance.between(0.45, 0.95)}"/>`
  }) +
  repeat(34, () => glow(chance.between(0, WIDTH), chance.between(300, 1200), chance.between(6, 22), '#eaff9a', 0.95))

const space: Draw = (chance) =>
  sky('#05060f', '#111536', '#2b1d52', '#0a0c20') +
  glow(560, 380, 420, '#5d6cff', 0.35) +
  glow(140, 760, 380, '#d45fb8', 0.3) +
  stars(chance, 150, HEIGHT) +
  `<circle cx="520" cy="330" r="120" fill="#e7a977"/><path d="M408 290q110 44 226 8M402 350q120 44 236 0" stroke="#c97f5d" stroke-width="20" fill="none" opacity=".7"/><path d="M640 330a120 120 0 0 1-170 109a150 150 0 0 0 70-228a120 120 0 0 1 100 119z" fill="#3a2150" opacity=".55"/><ellipse cx="520" cy="330" rx="210" ry="36" transform="rotate(-18 520 330)" fill="none" stroke="#f3d9b4" stroke-width="7" opacity=".7"/>`

const study: Draw = (chance) =>
  sky('#20140f', '#4a2c1c', '#7c4a2a', '#1d120d') +
  repeat(6, (row) => {
    let x = 14
    let books = ''
    while (x < WIDTH - 20) {
      const [width, height] = [chance.between(14, 38), chance.between(96, 142)]
      // Books stand on the board of their row. Rows are 178 apart and a board is 14 thick, so even
      // a book of 142 leaves 22 free above it.
      books += `<path d="M${x} ${190 + row * 178 - height}h${width}v${height}h-${width}z" fill="${chance.pick(['#6d3b2a', '#2f4a4a', '#8b6a3c', '#40304e', '#7a2f35', '#a98a5c', '#34523a'])}" opacity=".82"/>`
      x += width + (chance.between(0, 1) < 0.12 ? 40 : 3)
    }
    return `${books}<path d="M0 ${190 + row * 178}h${WIDTH}v14H0z" fill="#2a190f"/>`
  }) +
  `<rect width="${WIDTH}" height="${HEIGHT}" fill="#1a0f0a" opacity=".35"/>${glow(560, 420, 460, '#ffcf82', 0.75)}<path d="M500 420l36-70h50l36 70z" fill="#ffe0a0"/><path d="M561 0v350" stroke="#1a0f0a" stroke-width="5"/>`

const blossom: Draw = (chance) =>
  sky('#5b6f9e', '#b9a3c4', '#f3c6c6', '#fbe7dc') +
  glow(200, 300, 320, '#fff6e6', 0.7) +
  ridge(chance, 1000, 80, '#a98fb4') +
  `<path d="M${WIDTH} 90q-190 30-300 150q-60 60-170 70M560 128q-40 90-130 130M640 110q-10 130-90 210" fill="none" stroke="#4e3344" stroke-width="13" stroke-linecap="round"/>` +
  repeat(80, () => {
    const along = chance.between(0, 1)
    // Follows the drooping branch before scattering: 0.5 gives x 490 and y 160, and 1 gives 260
    // and 340.
    const [x, y] = [WIDTH - along * 460 + chance.between(-70, 70), 100 + along * along * 240 + chance.between(-60, 90)]
    return `<circle cx="${x}" cy="${y}" r="${chance.between(9, 22)}" fill="${chance.pick(['#ffd9e2', '#f9b8c9', '#fff0f2'])}" opacity=".92"/>`
  }) +
  petals(chance, 40, '#f7b3c6')

const snow: Draw = (chance) =>
  sky('#1c2a4a', '#4d658c', '#a9b9cf', '#dfe7ef') +
  moon(180, 260, 46, '#f7fbff') +
  ridge(chance, 760, 120, '#8698b5') +
  ridge(chance, 900, 70, '#c3d0df') +
  `<path d="M430 900l110-96l110 96v110H430z" fill="#43455f"/><path d="M414 908l126-112l126 112l-16 16l-110-96l-110 96z" fill="#f4f8fc"/><path d="M516 930h48v80h-48z" fill="#ffd07a"/>${glow(540, 960, 130, '#ffc869', 0.7)}` +
  repeat(
    90,
    () =>
      `<circle cx="${chance.between(0, WIDTH)}" cy="${chance.between(0, HEIGHT)}" r="${chance.between(2, 7)}" fill="#fff" opacity="${chance.between(0.4, 0.95)}"/>`,
  )

const dunes: Draw = (chance) =>
  sky('#1d1b44', '#643c6e', '#d97b5b', '#f6c27a') +
  stars(chance, 50, 420) +
  moon(500, 520, 84, '#ffe3ad') +
  ridge(chance, 820, 90, '#c5714f') +
  ridge(chance, 950, 80, '#94493f') +
  ridge(chance, 1100, 60, '#57293a')

const deep: Draw = (chance) =>
  sky('#2f9db5', '#12607f', '#0a2f52', '#050f24') +
  repeat(6, (index) => {
    const x = 60 + index * 120 + chance.between(-30, 30)
    // A shaft of light that is 190 wide at its lower end, whatever its width at the surface.
    return `<path d="M${x} 0h${chance.between(30, 80)}l${chance.between(60, 180)} 1000h-190z" fill="#c9fff4" opacity=".08"/>`
  }) +
  repeat(30, () => {
    const [x, y] = [chance.between(0, WIDTH), chance.between(100, 1200)]
    return `<circle cx="${x}" cy="${y}" r="${chance.between(3, 16)}" fill="none" stroke="#d9fffb" stroke-width="2" opacity="${chance.between(0.3, 0.8)}"/>`
  }) +
  repeat(5, () => {
    const [x, y, size] = [chance.between(60, 640), chance.between(240, 1000), chance.between(26, 60)]
    // y is the flat lower edge of the half circle, from which the three arms hang.
    return `<path d="M${x - size} ${y}a${size} ${size} 0 0 1 ${size * 2} 0z" fill="#ffd5ec" opacity=".55"/><path d="M${x - size * 0.6} ${y}q-14 40 0 ${size * 2}M${x} ${y}q14 50 0 ${size * 2.4}M${x + size * 0.6} ${y}q-12 40 4 ${size * 2}" stroke="#ffd5ec" stroke-width="4" fill="none" opacity=".45"/>`
  })

/** The first picture of the sample film. */
const lights: Draw = (chance) =>
  sky('#1c1f4a', '#33286a', '#4a2878', '#33174e') +
  repeat(
    9,
    (index) =>
      `<circle cx="${chance.between(30, WIDTH - 30)}" cy="${60 + index * 140}" r="${28 + index * 6}" fill="#c3a1f0" opacity=".5"/>`,
  )

/**
 * A scene added here also joins `SceneName` and `sceneNames`, which keeps this order.
 */
export const scenes = { sea, hills, city, rain, lanterns, forest, space, study, blossom, snow, dunes, deep, lights }
export type SceneName = keyof typeof scenes
export const sceneNames = Object.keys(scenes) as SceneName[]
