/*
 * Draws a single item on a table as a complete SVG, chosen by name. The name without its final
 * digits selects a drawing from GOODS, and the full name selects one of the palettes in COLORS.
 * The drawings return only their shapes, and drawGoods puts the room behind them. They share a 400
 * by 400 space and mostly rest near y 300, where the shadow lies, so a new drawing has to stand
 * there too.
 */
import { chanceOf } from '../chance'

/** One thing on a table, 400 by 400; `main`, `deep` and `light` are its colors. */
type Draw = (colors: { main: string; deep: string; light: string }) => string

/**
 * A highlight along an open path. The fill is switched off, since SVG would otherwise fill the
 * area between the ends of the curve.
 */
const shine = (path: string, width = 8) =>
  `<path d="${path}" fill="none" stroke="#fff" stroke-opacity=".55" stroke-width="${width}" stroke-linecap="round"/>`

/**
 * In each drawing, later shapes cover earlier ones. The satisfies at the end checks every entry as
 * a Draw but keeps the exact keys, which GoodsKind is made from.
 */
const GOODS = {
  // The top has a radius of 96, half of the body's 192, so the icing ends exactly at the sides, x
  // 104 and 296.
  cake: ({ main, deep, light }) =>
    `<ellipse cx="200" cy="302" rx="118" ry="20" fill="#fff"/><path d="M104 204h192v78c0 16-192 16-192 0z" fill="${main}"/><path d="M104 238h192v18H104z" fill="${light}"/><ellipse cx="200" cy="204" rx="96" ry="26" fill="${light}"/><path d="M104 204c0 44 22 44 26 14 6 34 30 34 34 4 8 40 38 40 42 0 6 34 30 30 34 0 6 30 30 30 34-2 6 16 22 10 22-16z" fill="${light}"/><g fill="${deep}"><circle cx="166" cy="188" r="15"/><circle cx="204" cy="180" r="17"/><circle cx="240" cy="192" r="14"/></g>`,
  // The filling is 16 narrower than the rim on each side, which leaves the edge of the bowl
  // visible. Noodles, egg and chopsticks keep fixed colors in every palette.
  bowl: ({ main, deep, light }) =>
    `<path d="M92 204h216c0 62-44 100-72 104h-72c-28-4-72-42-72-104z" fill="${main}"/><ellipse cx="200" cy="204" rx="108" ry="30" fill="${light}"/><ellipse cx="200" cy="206" rx="92" ry="22" fill="${deep}"/><path d="M126 204c20-16 40 14 60-2s40 14 60-2 24 4 30 4" fill="none" stroke="#ffe9b8" stroke-width="9" stroke-linecap="round"/><circle cx="236" cy="200" r="17" fill="#fff"/><circle cx="236" cy="200" r="8" fill="#ffb84d"/><path d="m262 96-50 104M286 104l-58 100" stroke="#8a5a3c" stroke-width="7" stroke-linecap="round"/>${shine('M116 232c6 26 20 42 30 50')}`,
  // The handle comes first so that the body hides both of its ends.
  cup: ({ main, deep, light }) =>
    `<path d="M268 188c62-10 62 70-6 66" fill="none" stroke="${deep}" stroke-width="16"/><path d="M118 164h156l-14 120c-2 20-126 20-128 0z" fill="${main}"/><ellipse cx="196" cy="164" rx="78" ry="20" fill="${light}"/><ellipse cx="196" cy="166" rx="64" ry="13" fill="${deep}"/><path d="M172 130c-16-20 14-28 0-50M214 130c-16-20 14-28 0-50" fill="none" stroke="#fff" stroke-opacity=".7" stroke-width="8" stroke-linecap="round"/>${shine('M140 196l8 74')}`,
  // The upper and lower edges of the label bend by the same curve, which makes it look wrapped
  // around the can. The metal of the lid stays gray in every palette.
  can: ({ main, deep, light }) =>
    `<path d="M116 150h168v128c0 30-168 30-168 0z" fill="${main}"/><ellipse cx="200" cy="150" rx="84" ry="24" fill="#dfe5ee"/><ellipse cx="200" cy="150" rx="68" ry="17" fill="#c3ccd9"/><path d="M116 186c40 24 128 24 168 0v66c-40 24-128 24-168 0z" fill="${light}"/><path d="M152 232c24-26 60-26 84-2l22-16v34l-22-14c-24 24-60 22-84-2z" fill="${deep}"/><circle cx="174" cy="228" r="5" fill="#fff"/>`,
  // The steps of the zigzag (17, 17, four times 18, 17, 17) add up to 140, the width of the body
  // from x 130 to 270. Changing that width means changing the band, the zigzag and the hem as
  // well.
  sweater: ({ main, deep, light }) =>
    `<path d="m152 112-56 36-26 118 38 10 22-68v98h140v-98l22 68 38-10-26-118-56-36c-22 24-74 24-96 0z" fill="${main}"/><path d="M152 112c22 24 74 24 96 0l10 10c-24 32-92 32-116 0z" fill="${deep}"/><path d="M130 210h140v34H130z" fill="${light}"/><path d="m130 240 17-26 17 26 18-26 18 26 18-26 18 26 17-26 17 26" fill="none" stroke="${deep}" stroke-width="5"/><path d="M130 292h140v14H130z" fill="${deep}"/>`,
  // The hanging end leans to the right, so the second stripe starts 4 further right than the
  // first. The four threads of the fringe are 14 apart.
  scarf: ({ main, deep, light }) =>
    `<path d="M112 150c0-56 176-56 176 0s-46 58-88 58-88-2-88-58z" fill="${deep}"/><path d="M136 144c10-24 118-24 128 0-12 26-116 26-128 0z" fill="${light}" opacity=".5"/><path d="M206 186h56l16 116h-60z" fill="${main}"/><path d="M212 220h56M216 250h56" stroke="${light}" stroke-width="12"/><path d="M222 304v18m14-18v18m14-18v18m14-18v18" stroke="${main}" stroke-width="6"/>`,
  // The glow is the first shape, behind the lamp. The bright ellipse is 184 wide, the same as the
  // lower edge of the shade.
  lamp: ({ main, deep, light }) =>
    `<circle cx="200" cy="170" r="132" fill="#fff3c4" opacity=".35"/><path d="M192 190h16v104h-16z" fill="${deep}"/><ellipse cx="200" cy="298" rx="58" ry="13" fill="${deep}"/><path d="M150 96h100l42 104H108z" fill="${main}"/><path d="M150 96h100l6 16H144z" fill="${light}"/><ellipse cx="200" cy="200" rx="92" ry="13" fill="#fff6d8"/>${shine('m160 124-24 58')}`,
  // The moon is the area between two arcs that share their end points: an outer one with radius 54
  // and an inner one with radius 48.
  cushion: ({ main, deep, light }) =>
    `<path d="M102 122c60 14 136 14 196 0 20 0 20 20 12 34-12 44-12 78 0 116 6 16-2 32-20 28-56-12-124-12-180 0-18 4-26-12-20-28 12-38 12-72 0-116-8-14-8-34 12-34z" fill="${main}"/><path d="M200 158a54 54 0 1 0 40 90 48 48 0 0 1-40-90z" fill="${light}"/><path d="m250 170 5 13 14 1-11 9 4 14-12-8-12 8 4-14-11-9 14-1z" fill="${deep}"/>`,
  // The left and right parts mirror each other around x 200, so both sides have to change
  // together. The cups come after the wide band and cover its ends.
  headphones: ({ main, deep, light }) =>
    `<path d="M106 232c-4-164 192-164 188 0" fill="none" stroke="${main}" stroke-width="22" stroke-linecap="round"/><path d="M114 200c10-112 162-112 172 0" fill="none" stroke="${light}" stroke-width="6" stroke-linecap="round"/><rect x="82" y="206" width="52" height="92" rx="24" fill="${deep}"/><rect x="266" y="206" width="52" height="92" rx="24" fill="${deep}"/><rect x="122" y="214" width="22" height="76" rx="11" fill="${light}"/><rect x="256" y="214" width="22" height="76" rx="11" fill="${light}"/>`,
  // The circles of the lens share the center 200 220 and go from large to small, since each one
  // covers the middle of the one before.
  camera: ({ main, deep, light }) =>
    `<path d="m150 138 14-26h72l14 26z" fill="${deep}"/><rect x="84" y="136" width="232" height="160" rx="26" fill="${main}"/><path d="M84 174h232v24H84z" fill="${light}"/><circle cx="200" cy="220" r="62" fill="#fff"/><circle cx="200" cy="220" r="50" fill="#2c2a3a"/><circle cx="200" cy="220" r="28" fill="${deep}"/><circle cx="186" cy="206" r="9" fill="#fff" opacity=".8"/><circle cx="286" cy="158" r="8" fill="#fff"/>`,
  // The bottle and the liquid are partly transparent, so the room shows through. The label is
  // almost solid and comes after them to stay readable.
  perfume: ({ main, deep, light }) =>
    `<rect x="174" y="92" width="52" height="40" rx="8" fill="${deep}"/><rect x="184" y="130" width="32" height="22" fill="#e8d9a8"/><rect x="120" y="150" width="160" height="152" rx="28" fill="${main}" opacity=".8"/><path d="M130 218c46 14 92-14 140 0v56c0 10-8 18-18 18H148c-10 0-18-8-18-18z" fill="${deep}" opacity=".55"/><rect x="158" y="196" width="84" height="56" rx="6" fill="#fff" opacity=".9"/><path d="M176 216h48m-38 16h28" stroke="${deep}" stroke-width="5" stroke-linecap="round"/>${shine('M138 178v70')}<circle cx="200" cy="112" r="7" fill="${light}"/>`,
  // Each lower part overlaps the one above, by 2 and then by 4, so no gap shows between them. The
  // highlights are thinner than usual because the shapes are narrow.
  lipstick: ({ main, deep, light }) =>
    `<path d="M172 176v-52c0-16 44-44 56-36v88z" fill="${main}"/><rect x="166" y="174" width="68" height="44" rx="4" fill="#eed9a2"/><rect x="156" y="214" width="88" height="90" rx="8" fill="${deep}"/><path d="M156 232h88" stroke="${light}" stroke-width="6"/>${shine('M184 134v34', 6)}${shine('M172 250v36', 6)}`,
  // This entry is also the fallback in drawGoods, so it can't be removed or renamed on its own.
  gift: ({ main, deep, light }) =>
    `<rect x="104" y="190" width="192" height="114" rx="10" fill="${main}"/><rect x="92" y="160" width="216" height="44" rx="10" fill="${light}"/><path d="M182 160h36v144h-36z" fill="${deep}"/><path d="M200 160c-60-8-70-66-32-64 22 2 32 40 32 64zm0 0c60-8 70-66 32-64-22 2-32 40-32 64z" fill="${deep}"/><circle cx="200" cy="156" r="13" fill="${deep}"/>`,
  // The coordinates describe an upright envelope; the group then tilts all of it by 6 degrees
  // around its middle.
  letter: ({ main, deep, light }) =>
    `<g transform="rotate(-6 200 210)"><rect x="92" y="138" width="216" height="146" rx="12" fill="${light}"/><path d="m92 284 84-74h48l84 74" fill="${main}" opacity=".5"/><path d="M92 146 200 232l108-86c0-4-4-8-10-8H102c-6 0-10 4-10 8z" fill="${main}"/><circle cx="200" cy="226" r="23" fill="${deep}"/><path d="M200 238c-16-10-13-21-6-21 3 0 5 2 6 4 1-2 3-4 6-4 7 0 10 11-6 21z" fill="#fff"/></g>`,
  // The four curves along the lower edge (62, 60, 60, 62) add up to 244, the width of the canopy,
  // so the outline closes where it began. The stick is drawn first and disappears behind it.
  umbrella: ({ main, deep, light }) =>
    `<path d="M200 100v178c0 34-46 34-46 4" fill="none" stroke="#6d5a4c" stroke-width="10" stroke-linecap="round"/><path d="M78 220C78 62 322 62 322 220c-20-22-50-22-62 0-18-24-42-24-60 0-18-24-42-24-60 0-12-22-42-22-62 0z" fill="${main}"/><path d="M200 104c-38 22-58 64-60 116 18-24 42-24 60 0 18-24 42-24 60 0-2-52-22-94-60-116z" fill="${deep}" opacity=".55"/><path d="M200 86v18" stroke="${light}" stroke-width="8" stroke-linecap="round"/>`,
  // The leaves are green in every palette; only the pot changes color. Its rim is drawn later and
  // hides the point where the leaves meet.
  plant: ({ main, deep, light }) =>
    `<g fill="#5fae7b"><path d="M200 226c-70-6-92-60-84-92 44 2 84 36 84 92z"/><path d="M200 226c70-6 92-60 84-92-44 2-84 36-84 92z" fill="#79c48f"/><path d="M200 222c-30-40-30-104 0-132 30 28 30 92 0 132z" fill="#4b9468"/></g><path d="M136 222h128l-14 72c-2 14-98 14-100 0z" fill="${main}"/><rect x="126" y="212" width="148" height="26" rx="8" fill="${deep}"/>${shine('m158 252 6 36')}<circle cx="232" cy="266" r="6" fill="${light}"/>`,
  // Drawn upright and tilted by 8 degrees as a whole. The moon on the cover is made like the one
  // on the cushion, with radii 24 and 22.
  book: ({ main, deep, light }) =>
    `<g transform="rotate(-8 200 200)"><path d="M128 104h136c10 0 18 8 18 18v176H138c-12 0-20-8-20-18V114c0-6 4-10 10-10z" fill="${main}"/><path d="M118 280c0-12 8-18 20-18h144v36H138c-12 0-20-8-20-18z" fill="#fffaf0"/><path d="M118 122h18v140c-10 0-18 6-18 18z" fill="${deep}"/><circle cx="210" cy="176" r="30" fill="${light}"/><path d="M210 152a24 24 0 1 0 18 40 22 22 0 0 1-18-40z" fill="${deep}"/><path d="M174 232h72" stroke="${light}" stroke-width="7" stroke-linecap="round"/></g>`,
} satisfies Record<string, Draw>

export type GoodsKind = keyof typeof GOODS

/**
 * The drawings use main, deep and light; wall and table are for the room behind them.
 */
const COLORS = [
  { main: '#ff9fb2', deep: '#d9587a', light: '#ffe3e8', wall: '#ffeef1', table: '#f9d3da' },
  { main: '#a99bff', deep: '#6553c9', light: '#e7e2ff', wall: '#f1eeff', table: '#dcd5fb' },
  { main: '#7fd0c0', deep: '#2f8f82', light: '#dff6f0', wall: '#eaf8f5', table: '#c8e9e1' },
  { main: '#ffc46b', deep: '#cf7e1e', light: '#fff0cf', wall: '#fff6e5', table: '#f7dfb5' },
  { main: '#8dbcf7', deep: '#3c72bd', light: '#e2efff', wall: '#edf5ff', table: '#cfe1f8' },
  { main: '#f0a383', deep: '#b0573a', light: '#fde6da', wall: '#fdf0ea', table: '#f2d2c2' },
]

/** "cake", "cake1": the same thing in other colors. */
export function drawGoods(name: string): string {
  // Only digits at the end are dropped: "cake12" becomes "cake", but "cake1b" stays as it is and
  // ends up as the gift. The cast checks nothing, which is why the next line needs its fallback.
  const kind = name.replace(/\d+$/, '') as GoodsKind
  const draw = GOODS[kind] ?? GOODS.gift
  // The digits still count here, so "cake1" and "cake2" can differ in color. A value of 4.7 gives
  // index 4, the fifth palette; the fallback covers a value equal to the length.
  const colors = COLORS[Math.floor(chanceOf(name).between(0, COLORS.length))] ?? COLORS[0]
  if (!colors) return ''
  // The table starts at y 292 and the shadow spans 296 to 328, so the shadow lies wholly on the
  // table.
  const room = `<radialGradient id="w" cx=".5" cy=".35" r=".8"><stop stop-color="#fff"/><stop offset="1" stop-color="${colors.wall}"/></radialGradient><rect width="400" height="400" fill="url(#w)"/><path d="M0 292h400v108H0z" fill="${colors.table}"/><ellipse cx="200" cy="312" rx="124" ry="16" fill="#3a2a4a" opacity=".16"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="640" viewBox="0 0 400 400" preserveAspectRatio="xMidYMid slice">${room}${draw(colors)}</svg>`
}
