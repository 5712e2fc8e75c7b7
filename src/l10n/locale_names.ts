/** The place of the mark that ends the language in a locale's name, or -1. */
function separatorIn(name: string): number {
  return [2, 3].find(index => name[index] === '-' || name[index] === '_') ?? -1
}

/** "pt-br" as "pt_BR"; "zh_Hans" stays as it is. */
export function canonicalizedLocale(name: string): string {
  const separator = separatorIn(name)
  if (name.length <= 4 || separator < 0) return name
  const rest = name.slice(separator + 1)
  return `${name.slice(0, separator)}_${rest.length < 4 ? rest.toUpperCase() : rest}`
}

/** The language alone. */
function shortLocale(name: string): string {
  if (name === 'invalid') return 'in'
  const separator = separatorIn(name)
  if (separator >= 0) return name.slice(0, separator).toLowerCase()
  return name.length >= 2 && name.length < 4 ? name.toLowerCase() : name
}

const twins: Readonly<Record<string, string>> = {
  iw: 'he',
  he: 'iw',
  fil: 'tl',
  tl: 'fil',
  id: 'in',
  in: 'id',
  no: 'nb',
  nb: 'no',
}
const twinOf = (name: string) => twins[name] ?? name

/** The first of the names under which a locale may be known that passes the test. */
export function verifiedLocale(name: string, isKnown: (name: string) => boolean): string | undefined {
  const canonical = canonicalizedLocale(name)
  const short = shortLocale(name)
  return [name, canonical, short, twinOf(name), twinOf(short), twinOf(canonical), 'fallback'].find(isKnown)
}
