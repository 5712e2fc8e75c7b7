const isAscii = (text: string) => !/[^\0-\x7f]/.test(text)

/** Without regard to case and accents. */
export function folded(text: string): string {
  const lower = text.trim().toLowerCase()
  return isAscii(lower)
    ? lower
    : lower
        .normalize('NFD')
        .replace(/\p{Mn}/gu, '')
        .normalize('NFC')
        .trim()
}

/** The whole character that begins there; none within one. */
export function characterAt(text: string, place: number): string | undefined {
  const code = text.codePointAt(place)
  const isHalf = code !== undefined && code >= 0xd800 && code <= 0xdfff
  return code === undefined || isHalf ? undefined : String.fromCodePoint(code)
}

/** By which a folded key is put with its neighbours: its character there. At the start all but letters are the same. */
export function bucketAt(key: string, depth: number): string {
  if (depth >= key.length || key[depth] === ' ') return depth === 0 ? '#' : ''
  const character = characterAt(key, depth) ?? key[depth]!
  return depth > 0 || /^\p{L}/u.test(character) ? character : '#'
}

export interface Run<Value = string> {
  readonly value: Value
  readonly start: number
  /** After the last one. */
  readonly end: number
}

/** The longest stretches of places that have something in common. */
export function* runsOf<Value>(
  start: number,
  end: number,
  valueAt: (place: number) => Value,
): Generator<Run<Value>> {
  let from = start
  while (from < end) {
    const value = valueAt(from)
    let to = from + 1
    while (to < end && valueAt(to) === value) to++
    yield { value, start: from, end: to }
    from = to
  }
}
