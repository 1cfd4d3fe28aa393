/** The first line of an error, with the element that was waited for. */
export function explain(error: unknown): string {
  const [first = '', ...rest] = String(error).split('\n')
  return [first, ...rest.filter((line) => line.includes('waiting for')).slice(0, 1)].join(' ').replace(/\s+/g, ' ')
}
