/**
 * Builds a 300 by 300 halo with stars around it as one SVG string. The moving and the still
 * version share the same shapes; the moving one just has animation elements added inside its
 * groups, so a change to a shape shows in both.
 */
const star = (x: number, y: number, size: number, color: string) =>
  `<path transform="translate(${x} ${y}) scale(${size})" fill="${color}" d="M0-10 3-3 10 0 3 3 0 10-3 3-10 0-3-3z"/>`

/** The sample avatar frame: a halo with stars moving around it. The still version is its first moment. */
export function drawFrame(isMoving: boolean): string {
  // The turn is centered on 150 150, the middle of the viewBox; without that point the group would
  // swing around the top left corner. Going from 360 to 0 turns it the other way.
  const around = (seconds: number, from: number, to: number) =>
    isMoving
      ? `<animateTransform attributeName="transform" type="rotate" from="${from} 150 150" to="${to} 150 150" dur="${seconds}s" repeatCount="indefinite"/>`
      : ''
  const twinkle = isMoving
    ? '<animate attributeName="opacity" values="1;.35;1" dur="1.8s" repeatCount="indefinite"/>'
    : ''
  // The dashed ring is about 754 long (radius 120), and a dash with its gap is 188, so four dashes
  // fit almost exactly.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300" viewBox="0 0 300 300"><linearGradient id="halo" x2="1" y2="1"><stop stop-color="#ffe9a8"/><stop offset=".5" stop-color="#9d8cff"/><stop offset="1" stop-color="#7be8ff"/></linearGradient><g fill="none" stroke="url(#halo)"><circle cx="150" cy="150" r="106" stroke-width="8"/><g><circle cx="150" cy="150" r="120" stroke-width="3" stroke-dasharray="120 68"/>${around(9, 0, 360)}</g></g><g>${star(150, 30, 1.5, '#fff4cf')}${star(270, 150, 0.9, '#cfc6ff')}${star(65, 235, 1.1, '#ffe08a')}${around(6, 360, 0)}</g><g>${star(236, 66, 1.2, '#fff')}${star(58, 80, 0.8, '#bff4ff')}${twinkle}</g></svg>`
}
