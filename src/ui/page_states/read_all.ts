/** Reads the objects of a list side by side. Those that can't be read aren't there. */
export async function readAll<Entry, T>(
  entries: readonly Entry[],
  read: (entry: Entry) => T | Promise<T | undefined>,
): Promise<T[]> {
  const answers = await Promise.allSettled(entries.map(async entry => read(entry)))
  return answers.flatMap(answer =>
    answer.status === 'fulfilled' && answer.value !== undefined ? [answer.value] : [],
  )
}
