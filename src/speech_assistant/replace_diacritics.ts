/** Letters that are more than another one with an accent, each before what is written for it. */
const others = new Map(
  'ÆAE,æae,ŒOE,œoe,ĲIJ,ĳij,ÐD,ðd,ĐD,đd,ØO,øo,ÞTH,þth,ßSS,×x,÷ ,ĦH,ħh,ıi,ĸk,ĿL,ŀl,ŁL,łl,ŉn,ŊN,ŋn,ŦT,ŧt'
    .split(',')
    .map(([letter = '', ...plain]) => [letter, plain.join('')]),
)

/** The text with the Latin letters that any keyboard has. */
export const replaceAllDiacritics = (text: string): string =>
  text.replace(/[À-ž]/g, letter => others.get(letter) ?? letter.normalize('NFD')[0]!)
