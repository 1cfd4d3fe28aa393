/** Characters that come from different fonts. */
const SIGNS = '字“字”（1）…·'

/**
 * Makes the browser load the fonts of a conversation in advance, because on a slow phone the first one would wait for
 * them. It drops fonts that no text uses, so the invisible texts stay on the page. A face is a weight, size and slant,
 * such as "600 14px". Faces that aren't listed are loaded when the conversation opens.
 */
export function lookUpFaces(faces: readonly string[]) {
  const next = (index: number) => {
    const face = faces[index]
    if (!face) return
    const words = document.createElement('span')
    words.ariaHidden = 'true'
    words.style.cssText = 'position:fixed;top:0;left:0;contain:strict;width:200px;height:20px;visibility:hidden'
    words.style.font = `${face} ${getComputedStyle(document.body).fontFamily}`
    words.textContent = SIGNS
    document.body.append(words)
    // one per frame, because all of them together would delay a frame
    setTimeout(next, 50, index + 1)
  }
  next(0)
}
