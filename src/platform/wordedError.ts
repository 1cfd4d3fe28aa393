/** A failure whose message is meant for the user. Of any other only a screen's own words are shown. */
export class WordedError extends Error {
  override name = 'WordedError'
}
