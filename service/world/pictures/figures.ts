/**
 * Draws a single figure as SVG shapes, without an svg element around them, so that draw.ts can
 * scale it and put it on a scene. A Look carries the choices, and drawFigure hands it to the
 * function for its kind. A person is put together from layers chosen by hair and face, while the
 * cat and the robot have fixed shapes that only change color. The shapes share one coordinate
 * system, with the middle at x 360 and the bodies ending at y 1280, so a path can't be moved on
 * its own without breaking the fit.
 */
export type Hair = 'short' | 'messy' | 'long' | 'bob' | 'bun' | 'tail' | 'hood'

export interface Look {
  /**
   * With "none" nothing is drawn, and the other fields have no effect on the figure itself.
   */
  figure: 'person' | 'cat' | 'robot' | 'none'
  /**
   * Only a person uses this. It is the key into both backs and fronts, so a new style needs a path
   * in each.
   */
  hair: Hair
  /**
   * Also the fur of a cat and the head and neck of a robot.
   */
  hairColor: string
  /**
   * A cat doesn't wear them, but group in draw.ts also fills the area below each of several
   * figures with this color.
   */
  clothes: string
  /** Collar, ribbon or light of the figure. */
  accent: string
  hasGlasses?: boolean
  /** By default this depends on the hair. */
  isMan?: boolean
}

const SKIN = '#f3d3bf'
const SHADE = '#dba993'

/**
 * Sits over the eyes of both faces: the lenses are at x 322 and 398, equally far from the middle
 * at 360, and the bridge runs from 351 to 369, where their edges are.
 */
const GLASSES =
  '<g fill="#fff" fill-opacity=".12" stroke="#b8893a" stroke-width="4"><circle cx="322" cy="606" r="29"/><circle cx="398" cy="606" r="29"/><path d="M351 602q9-7 18 0M293 600l-10-6M427 600l10-6" fill="none"/></g>'

/** Behind the head. */
const backs: Record<Hair, string> = {
  short: 'M262 590q-8-132 98-134q106 2 98 134q-6 60-30 76h-136q-24-16-30-76z',
  messy: 'M254 600q-30-66 14-104q22-52 92-50q70-2 92 50q44 38 14 104q-8 52-34 70h-144q-26-18-34-70z',
  long: 'M248 610q-10-160 112-160q122 0 112 160q-2 180 36 330q-60 40-148 40t-148-40q38-150 36-330z',
  bob: 'M246 600q-8-148 114-148t114 148q2 80-4 128q-50 18-110 18t-110-18q-6-48-4-128z',
  bun: 'M262 590q-8-132 98-134q106 2 98 134q-6 60-30 76h-136q-24-16-30-76zM310 420a50 46 0 1 1 100 0a50 46 0 1 1-100 0z',
  tail: 'M262 590q-8-132 98-134q106 2 98 134q-6 60-30 76h-136q-24-16-30-76zM420 470q110 20 92 190q-10 110-66 190q6-150-24-230q-20-70-30-130z',
  hood: 'M226 640q-20-214 134-216q154 2 134 216q-4 90 30 150h-328q34-60 30-150z',
}

/** Over the forehead. */
const fronts: Record<Hair, string> = {
  short: 'M276 588q-10-108 84-114q94 6 84 114q-14-50-36-64q-40 26-92 14q-30 14-40 50z',
  messy:
    'M270 600q-16-118 90-130q106 12 90 130q-10-28-22-44l-6 22l-24-40l-14 32l-28-42l-20 44l-22-38l-16 36l-10-22q-12 18-18 52z',
  long: 'M274 640q-22-160 86-168q108 8 86 168q-8-74-86-132q-66 40-86 132z',
  bob: 'M270 640q-18-160 90-166q108 6 90 166q-8-40-16-78q-74 20-148 0q-8 38-16 78z',
  bun: 'M274 600q-12-118 86-126q98 8 86 126q-12-56-86-94q-74 38-86 94z',
  tail: 'M274 606q-14-124 86-130q100 6 86 130q-10-40-30-66q-60 34-122 2q-14 26-20 64z',
  hood: 'M282 590q0-84 78-92q78 8 78 92q-20-34-78-40q-58 6-78 40z',
}

/** The face, its shade, and what is drawn on it. */
const WOMAN = [
  'M282 580q0-92 78-92t78 92q0 74-36 110q-22 22-42 22t-42-22q-36-36-36-110z',
  'M402 690q36-36 36-110q0-50-22-76q10 130-72 206q8 2 16 2q20 0 42-22z',
  '<path d="M304 606q18 13 36 0M380 606q18 13 36 0"/><path d="M346 668q14 9 28 0" stroke="#b5605c"/><path d="M302 578q18-10 36-3M382 575q18-7 36 3" stroke-width="4" opacity=".65"/>',
]
/**
 * The same three parts in the same order as WOMAN, because person takes them out by position: the
 * outline, the shade along the right side, and the lines of eyes, mouth and brows.
 */
const MAN = [
  'M280 580q0-92 80-92t80 92q0 62-16 92q-10 20-36 38q-14 10-28 10t-28-10q-26-18-36-38q-16-30-16-92z',
  'M424 672q16-30 16-92q0-50-22-76q10 130-70 214q6 2 12 2q14 0 28-10q26-18 36-38z',
  '<path d="M304 608q18 7 36 0M380 608q18 7 36 0"/><path d="M342 676q18 5 36 0" stroke="#9a6258"/><path d="M298 582q20-9 42 0M380 582q22-9 42 0" stroke-width="9" opacity=".8"/><path d="M356 640q5 5 11 1" stroke-width="4" opacity=".45"/>',
]

/**
 * SVG paints later shapes over earlier ones, so the order of the layers is what makes the picture
 * work: hair behind the head, body, collar, neck, face, glasses, and then the hair over the
 * forehead.
 */
function person(look: Look): string {
  const { hair, hairColor, clothes, accent, hasGlasses } = look
  // A hood is made of cloth, so the back shape takes the color of the clothes. Its rim is added at
  // the very end to frame the hair and the face.
  const hood = hair === 'hood'
  // Because of ??, an explicit false is kept: short hair with isMan false still gets the other
  // face. Without a value, "hood" counts as not a man, like the long styles.
  const isMan = look.isMan ?? (hair === 'short' || hair === 'messy')
  const [face, shade, features] = isMan ? MAN : WOMAN
  return `<path d="${backs[hair]}" fill="${hood ? clothes : hairColor}"/>
<path d="M96 1280q0-420 196-500l34-20h68l34 20q196 80 196 500z" fill="${clothes}"/>
<path d="M318 744q42 60 84 0l36 34q-18 96-78 154q-60-58-78-154z" fill="${accent}" opacity=".9"/><path d="M326 680h68v70l8 14q-10 60-42 98q-32-38-42-98l8-14z" fill="${SKIN}"/><path d="M326 680h68v40q-34 40-68 0z" fill="${SHADE}"/>
<path d="${face}" fill="${SKIN}"/>
<path d="${shade}" fill="${SHADE}" opacity=".35"/>
<g fill="none" stroke="#4a2f33" stroke-width="5" stroke-linecap="round">${features}</g>
${isMan ? '' : '<g fill="#ee9a90" opacity=".45"><ellipse cx="312" cy="636" rx="15" ry="8"/><ellipse cx="408" cy="636" rx="15" ry="8"/></g>'}
${hasGlasses ? GLASSES : ''}<path d="${fronts[hair]}" fill="${hairColor}"/><path d="M300 520q26-32 62-34" stroke="#fff" stroke-width="7" stroke-linecap="round" fill="none" opacity=".22"/>
${hood ? `<path d="M226 640q-20-214 134-216q154 2 134 216q-10-130-134-140q-124 10-134 140z" fill="${clothes}"/>` : ''}`
}

/**
 * hairColor colors the body and the head, accent the collar. The ears, muzzle, face lines and bell
 * have fixed colors, so they stay the same for every fur.
 */
const cat = ({ hairColor, accent }: Look) =>
  `<path d="M200 1280q-20-360 160-420q180 60 160 420z" fill="${hairColor}"/><path d="M262 640l-22-150l92 66q28-6 56 0l92-66l-22 150q26 50 0 104q-40 66-98 66t-98-66q-26-54 0-104z" fill="${hairColor}"/>
<path d="M258 522l8 70l36-36zM462 522l-8 70l-36-36z" fill="#f4b6a6"/><ellipse cx="336" cy="742" rx="34" ry="26" fill="#fff4e4"/><ellipse cx="384" cy="742" rx="34" ry="26" fill="#fff4e4"/>
<g stroke="#4b2d20" stroke-width="6" stroke-linecap="round" fill="none"><path d="M292 674q20 16 40 0M388 674q20 16 40 0M342 738q18 12 18-10q0 22 18 10"/><path d="M270 716l-60-12M270 734l-58 8M450 716l60-12M450 734l58 8" stroke-width="3" opacity=".6"/><path d="M338 584v-26M360 586v-34M382 584v-26" opacity=".5"/></g>
<path d="M348 712h24l-12 14z" fill="#e07f74"/><path d="M272 806q88 50 176 0l6 22q-94 52-188 0z" fill="${accent}"/><circle cx="360" cy="852" r="17" fill="#ffd36b"/>`

/**
 * accent is used for all that glows: eyes, mouth, the tip of the antenna and the light on the
 * chest. The dark visor has to come before the eyes and the mouth, or it would cover them.
 */
const robot = ({ hairColor, clothes, accent }: Look) =>
  `<path d="M150 1280q0-330 130-410h160q130 80 130 410z" fill="${clothes}"/><path d="M330 780h60v100h-60z" fill="${hairColor}"/>
<rect x="232" y="480" width="256" height="310" rx="112" fill="${hairColor}"/><rect x="264" y="556" width="192" height="124" rx="60" fill="#0b1224"/>
<path d="M304 616q16-20 32 0M384 616q16-20 32 0" stroke="${accent}" stroke-width="10" stroke-linecap="round" fill="none"/><path d="M344 648q16 10 32 0" stroke="${accent}" stroke-width="6" stroke-linecap="round" fill="none"/>
<path d="M360 480v-54" stroke="${hairColor}" stroke-width="9"/><circle cx="360" cy="418" r="15" fill="${accent}"/><circle cx="360" cy="990" r="40" fill="${accent}" opacity=".85"/><circle cx="360" cy="990" r="64" fill="none" stroke="${accent}" stroke-width="5" opacity=".5"/>`

export function drawFigure(look: Look): string {
  if (look.figure === 'cat') return cat(look)
  if (look.figure === 'robot') return robot(look)
  // The empty string for "none" can be joined with the scene like any other figure, which leaves
  // just the place.
  return look.figure === 'person' ? person(look) : ''
}
