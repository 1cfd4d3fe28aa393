/** Weight, size and slant of the words in a chat. One that is missing here is looked up when the first chat opens. */
const FACES = [
  '400 14px',
  '600 14px',
  '700 14px',
  'italic 400 13px',
  '700 12.5px',
  '600 12px',
  '600 15px',
  '600 11px',
  '600 10px',
  '400 10px',
]

/** Signs that the browser takes from different fonts. */
const SIGNS = '字“字”（1）…·'

/**
 * Has the browser look up the fonts of a chat while it has nothing else to do: on a slow phone the first chat would wait
 * for them. They are forgotten when no text needs them any more, so the words stay, unseen.
 */
export function lookUpFaces() {
  const next = (place: number) => {
    const face = FACES[place]
    if (!face) return
    const words = document.createElement('span')
    words.ariaHidden = 'true'
    words.style.cssText = 'position:fixed;top:0;left:0;contain:strict;width:200px;height:20px;visibility:hidden'
    words.style.font = `${face} ${getComputedStyle(document.body).fontFamily}`
    words.textContent = SIGNS
    document.body.append(words)
    // one in a frame: together they would hold one up
    setTimeout(next, 50, place + 1)
  }
  next(0)
}
