import type { Service } from '../../server'
import { ROADS } from '../../shared/phone/checkupApps'

const HOUSES = [
  [14, 14, 76, 34],
  [14, 60, 34, 52],
  [60, 60, 30, 52],
  [142, 14, 100, 44],
  [142, 72, 48, 40],
  [14, 142, 90, 30],
  [14, 186, 42, 56],
  [142, 142, 44, 100],
  [200, 142, 42, 46],
]

/** Map tiles of an endless city. "vec" is the ground, "cva" the layer with the names. */
export default function addCheckupMap({ get }: Service) {
  get('/deziv/check-in/map/:layer/:z/:x/:y', ({ params }) => {
    const [x, y] = [Number(params.x), Number(params.y)]
    const name = ROADS[(x + 3 * y) % ROADS.length]
    const ground = [
      `<path fill="${(x * 7 + y * 3) % 5 === 0 ? '#cfe3c4' : '#f2f1ec'}" d="M0 0h256v256H0z"/>`,
      ...HOUSES.slice((x * 5 + y) % 3).map(
        ([left, top, width, height]) =>
          `<rect x="${left}" y="${top}" width="${width}" height="${height}" rx="3" fill="#e4e2da"/>`,
      ),
      '<path stroke="#fff" stroke-width="9" d="M122 0v256M0 126h256"/>',
      '<path stroke="#ffe9b0" stroke-width="14" d="M0 0v256M0 0h256M256 0v256M0 256h256"/>',
    ]
    const names = [`<text x="128" y="130" text-anchor="middle" font-size="11" fill="#8a8578">${name}</text>`]
    const drawing = (params.layer === 'cva' ? names : ground).join('')
    return new Response(`<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">${drawing}</svg>`, {
      headers: { 'content-type': 'image/svg+xml', 'cache-control': 'public, max-age=86400' },
    })
  })
}
