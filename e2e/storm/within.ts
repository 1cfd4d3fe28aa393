export class TooLate extends Error {}

/** Fails when something takes longer, so that the storm always ends. */
export async function within<T>(seconds: number, work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new TooLate(`no end after ${seconds} s`)), seconds * 1000)
  })
  return Promise.race([work, tooLate]).finally(() => clearTimeout(timer))
}
