/**
 * Gives a function that does one piece of work after the other, in the order in which it was asked. A piece that fails,
 * fails for who asked for it; the next one runs all the same.
 */
export function oneByOne(): <T>(work: () => T | Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(work: () => T | Promise<T>) => {
    const result = last.then(work)
    last = result.catch(() => {})
    return result
  }
}
