/** Signs that the browser takes from different fonts. */
const SIGNS = '字“字”（1）…·'

/**
 * Has the browser look up the fonts of a talk while it has nothing else to do: on a slow phone the first one would wait
 * for them. They are forgotten when no text needs them any more, so the words stay, unseen. A face is the weight, size
 * and slant of some words, such as "600 14px"; one that is missing is looked up when the talk opens.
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
    // one in a frame: together they would hold one up
    setTimeout(next, 50, index + 1)
  }
  next(0)
}
