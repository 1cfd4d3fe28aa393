/**
 * Synthesises a mono 16-bit WAV chord in memory: decaying sine tones are summed into samples, and
 * a 44-byte header written by hand goes in front of them.
 */
const RATE = 8000
const SECONDS = 3
/** A soft chord. Each tone starts a little later than the previous one. */
const TONES = [262, 330, 392, 523]

/** Three quiet seconds of sound, which replace all voices. */
export function makeChime(): Blob {
  const samples = new Int16Array(RATE * SECONDS)
  for (let index = 0; index < samples.length; index++) {
    let value = 0
    for (const [order, tone] of TONES.entries()) {
      const time = index / RATE - order * 0.35
      // Rises over the first 1/60 s, because a tone that starts at full strength would click.
      if (time > 0) value += Math.sin(2 * Math.PI * tone * time) * Math.exp(-2.4 * time) * Math.min(1, time * 60)
    }
    // Four tones add up to less than 4, so 4 * 3200 = 12800 stays within 16 bits; an `Int16Array`
    // would wrap round beyond 32767.
    samples[index] = value * 3200
  }
  const header = new DataView(new ArrayBuffer(44))
  const write = (at: number, text: string) => {
    for (const [offset, letter] of [...text].entries()) header.setUint8(at + offset, letter.charCodeAt(0))
  }
  write(0, 'RIFF')
  header.setUint32(4, 36 + samples.byteLength, true)
  write(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, RATE, true)
  header.setUint32(28, RATE * 2, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  write(36, 'data')
  header.setUint32(40, samples.byteLength, true)
  return new Blob([header, samples], { type: 'audio/wav' })
}
