import styles from './CodeBackdrop.module.css'

const SPECKS = Array.from({ length: 22 }, (_, speck) => ({ x: (83 * speck) % 390, y: (137 * speck) % 844 }))

/** Behind the lobby: slanted lines that drift, a band of light and specks of gold. */
export const CodeLobbyBackdropPainter = () => (
  <div className={`${styles.backdrop} ${styles.lobby}`} aria-hidden="true">
    <i className={styles.lines} />
    <i className={styles.band} />
    <svg className={styles.specks} aria-hidden="true" viewBox="0 0 390 844" preserveAspectRatio="xMidYMid slice">
      {SPECKS.map(({ x, y }) => (
        <circle key={`${x} ${y}`} cx={x} cy={y} r={1.2} />
      ))}
    </svg>
  </div>
)

/** Behind a match: level lines that go down slowly, and the band of light. */
export const CodeMatchBackdropPainter = () => (
  <div className={`${styles.backdrop} ${styles.match}`} aria-hidden="true">
    <i className={styles.lines} />
    <i className={styles.band} />
  </div>
)
