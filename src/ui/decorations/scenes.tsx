import styles from './drawings.module.css'

const DAY = { wall: '#F2F8F7', floor: '#F8F1EB', line: '#DDEBE7', window: '#DCEFF1' }
const NIGHT = { wall: '#182029', floor: '#12181F', line: '#29323D', window: '#243845' }

/** The room of the pet: a wall with a window, and floor boards that run towards the viewer. */
export function PetRoomPainter({ isDark }: { isDark: boolean }) {
  const { wall, floor, line, window } = isDark ? NIGHT : DAY
  return (
    <svg className={styles.fill} aria-hidden="true">
      <rect width="100%" height="100%" fill={wall} />
      <rect y="68%" width="100%" height="32%" fill={floor} />
      <rect x="68%" y="10%" width="24%" height="20%" rx={8} fill={window} />
      <g stroke={line}>
        <line x1="0" y1="68%" x2="100%" y2="68%" />
        <line x1="68%" y1="20%" x2="92%" y2="20%" />
        <line x1="80%" y1="10%" x2="80%" y2="30%" />
        {[-1, 0, 1, 2, 3, 4, 5].map((board) => (
          <line key={board} x1="50%" y1="68%" x2={`${25 * board}%`} y2="100%" />
        ))}
        {[1, 2, 3].map((row) => (
          <line key={row} x1="0" y1={`${68 + (32 * row) / 3}%`} x2="100%" y2={`${68 + (32 * row) / 3}%`} />
        ))}
      </g>
    </svg>
  )
}

const crossing = (line: number) => `${(100 * line) / 6}%`
const BLACK = '#17191A'
const WHITE = '#F5EFE4'
const STONES = [
  { column: 2, row: 2, color: BLACK },
  { column: 3, row: 2, color: WHITE },
  { column: 2, row: 3, color: BLACK },
  { column: 3, row: 3, color: WHITE },
  { column: 4, row: 3, color: BLACK },
  { column: 3, row: 4, color: WHITE },
]

const FAN = [
  { rank: '10', suit: '\u2660\uFE0E', color: BLACK, angle: -17 },
  { rank: 'J', suit: '\u2665\uFE0E', color: '#C8323F', angle: 0 },
  { rank: 'Q', suit: '\u2663\uFE0E', color: BLACK, angle: 17 },
]

/** Three cards in a hand for the green tile in the game lobby. */
export const CardsThumbnailPainter = () => (
  <svg viewBox="0 0 102 102" className={styles.fill} aria-hidden="true">
    {FAN.map(({ rank, suit, color, angle }) => (
      <g key={rank} transform={`rotate(${angle} 51 120)`} fill={color} fontWeight="700">
        <rect x="34" y="25" width="34" height="48" rx="4" fill={WHITE} stroke="#0A1912" strokeOpacity="0.35" />
        <text x="38" y="39" fontSize="13">
          {rank}
        </text>
        <text x="38" y="51" fontSize="11">
          {suit}
        </text>
      </g>
    ))}
  </svg>
)

/** A small game of five in a row for the wooden tile in the game lobby. */
export const BoardThumbnailPainter = () => (
  <svg className={styles.fill} aria-hidden="true">
    <g stroke="#3D2C1C" strokeOpacity={135 / 255}>
      {[1, 2, 3, 4, 5].map((line) => (
        <g key={line}>
          <line x1={crossing(line)} y1={crossing(1)} x2={crossing(line)} y2={crossing(5)} />
          <line x1={crossing(1)} y1={crossing(line)} x2={crossing(5)} y2={crossing(line)} />
        </g>
      ))}
    </g>
    {STONES.map(({ column, row, color }) => (
      <circle key={`${column}:${row}`} cx={crossing(column)} cy={crossing(row)} r={6.5} fill={color} />
    ))}
  </svg>
)
