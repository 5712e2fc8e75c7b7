const isDigit = (codePoint: number) => /\p{Nd}/u.test(String.fromCodePoint(codePoint))

/** Arabic, Japanese and other keyboards have digits of their own. Those of each script stand in a row, from zero on. */
export const inLatinDigits = (text: string): string =>
  text.replace(/\p{Nd}/gu, digit => {
    const codePoint = digit.codePointAt(0)!
    let first = codePoint
    while (isDigit(first - 1)) first--
    return String((codePoint - first) % 10)
  })
