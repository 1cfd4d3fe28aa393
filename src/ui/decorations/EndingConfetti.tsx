import { ConfettiPainter } from '../painters/confetti'
import { Painting } from '../painters/Painting'

const RUN = 3200

/** One burst over the card of a story's ending, partly in the color of the ending's kind. */
export const EndingConfetti = ({ color }: { color: string }) => (
  <Painting
    paint={ConfettiPainter}
    inputs={(elapsed) => ({ progress: elapsed / RUN, accentColor: color })}
    runsFor={RUN}
  />
)
