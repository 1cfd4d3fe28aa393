/*
 * Draws what the pet wears as an SVG layer. Each slot's equipped id is looked up in the catalog,
 * the item gives the color, and the slot alone gives the shape, so two items of one slot differ
 * only in color.
 */
import type { ReactNode } from 'react'
import { itemColor } from './itemColor'
import { type Pet, SLOTS, type Slot } from './petState'

/**
 * Centered on the origin, so `translate` sets the middle of a sparkle and `scale` grows it evenly
 * around that point: 26 units high at scale 1, 39 at 1.5.
 */
const SPARKLE = 'M0-13C2-4 4-2 13 0 4 2 2 4 0 13-2 4-4 2-13 0-4-2-2-4 0-13Z'

/** Drawn over the kitten's picture, in the color of the item. */
const WORN: Readonly<Record<Slot, ReactNode>> = {
  HEAD: (
    <g transform="translate(262 62) rotate(16)" stroke="#fff" strokeWidth="4" strokeLinejoin="round">
      <path d="M0 0C-12-20-42-26-46-10-50 6-46 26-34 24-20 22-8 10 0 0Z" />
      <path d="M0 0C12-20 42-26 46-10 50 6 46 26 34 24 20 22 8 10 0 0Z" />
      <circle r="10" />
    </g>
  ),
  NECK: (
    <g>
      <path
        d="M138 250C164 274 236 274 262 250"
        fill="none"
        stroke="currentColor"
        strokeWidth="13"
        strokeLinecap="round"
      />
      <circle cx="200" cy="280" r="14" fill="var(--coin)" stroke="#e0a92f" strokeWidth="3" />
      <path d="M192 282h16M200 284v8" stroke="#a8741a" strokeWidth="3" strokeLinecap="round" />
    </g>
  ),
  HAND: (
    <g>
      <path d="M138 352 96 274" stroke="#b98a5a" strokeWidth="6" strokeLinecap="round" />
      <path
        d="M92 236 101 256 123 259 107 274 111 296 92 285 73 296 77 274 61 259 83 256Z"
        stroke="#fff"
        strokeWidth="4"
        strokeLinejoin="round"
      />
    </g>
  ),
  EFFECT: (
    <g opacity="0.9">
      {[
        [48, 92, 1.3],
        [352, 66, 1.5],
        [366, 200, 1],
        [34, 214, 0.9],
        [318, 24, 0.8],
      ].map(([x, y, scale]) => (
        <path key={`${x}`} d={SPARKLE} transform={`translate(${x} ${y}) scale(${scale})`} />
      ))}
    </g>
  ),
}

export function PetOutfit({ pet: { equipped, catalog } }: { pet: Pet }) {
  // The order of SLOTS is the paint order, so EFFECT lies on top. A slot whose id is not in the
  // catalog is left out.
  const worn = SLOTS.flatMap((slot) => {
    const item = catalog.find(({ id }) => id === equipped[slot])
    return item ? { slot, color: itemColor(item) } : []
  })
  // Both attributes are needed: `fill` is inherited by the shapes, and `color` feeds the
  // `currentColor` stroke of the NECK band.
  return (
    <svg viewBox="0 0 400 400" aria-hidden="true">
      {worn.map(({ slot, color }) => (
        <g key={slot} fill={color} color={color} data-testid={`pet-wears-${slot}`}>
          {WORN[slot]}
        </g>
      ))}
    </svg>
  )
}
