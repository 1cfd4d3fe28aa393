import styles from './CodeBackdrop.module.css'

/** Each speck is one radian ahead of the one before. */
const SPECKS = Array.from({ length: 22 }, (_, speck) => ({
  left: `${((83 * speck) % 390) / 3.9}%`,
  top: `${((137 * speck) % 844) / 8.44}%`,
  animationDelay: `calc(var(--round) * ${-speck / (2 * Math.PI)})`,
}))

/** The background of the lobby: slanted lines that drift, a band of light, and golden specks. */
export const CodeLobbyBackdropPainter = () => (
  <div className={`${styles.backdrop} ${styles.lobby}`} aria-hidden="true">
    <i className={styles.lines} />
    <i className={styles.band} />
    <i className={styles.specks}>
      {SPECKS.map((speck) => (
        <b key={speck.top} style={speck} />
      ))}
    </i>
  </div>
)

/** The background of a match: horizontal lines that move down slowly, and a band of light. */
export const CodeMatchBackdropPainter = () => (
  <div className={`${styles.backdrop} ${styles.match}`} aria-hidden="true">
    <i className={styles.lines} />
    <i className={styles.band} />
  </div>
)
