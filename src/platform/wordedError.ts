/** An error whose message can be shown to users. For any other error, screens use their own words. */
export class WordedError extends Error {
  override name = 'WordedError'
}
