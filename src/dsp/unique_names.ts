/** The first of "Studio", "Studio 2", "Studio 3" … that comes after all of that kind among the names. */
export function nextUniqueName(names: readonly string[], base: string): string {
  const numbers = names
    .filter(name => name.startsWith(base))
    .map(name => name.slice(base.length).trim())
    .filter(rest => /^\d*$/.test(rest))
    .map(rest => Number(rest || 1))
    .filter(Number.isSafeInteger)
  return numbers.length === 0 ? base : `${base} ${Math.max(...numbers) + 1}`
}
