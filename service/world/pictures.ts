/** A drawing that always looks the same for the same name. */
export function drawPicture(name: string): string {
  const seed = [...name].reduce((sum, letter) => (sum * 31 + (letter.codePointAt(0) ?? 0)) % 360, 7)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400"><defs><linearGradient id="sky" x2="0" y2="1">
<stop stop-color="hsl(${seed} 45% 22%)"/><stop offset="1" stop-color="hsl(${(seed + 40) % 360} 55% 58%)"/>
</linearGradient></defs><rect width="300" height="400" fill="url(#sky)"/></svg>`
}
