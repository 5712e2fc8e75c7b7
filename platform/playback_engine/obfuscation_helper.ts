const basePairs = [
  ['aqm', 'mqa'],
  ['xqd', 'dsd'],
] as const

const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const pairs = [(text: string) => text, capitalised, (text: string) => text.toUpperCase()].flatMap(spell =>
  basePairs.map(([scrambled, plain]) => [spell(scrambled), spell(plain)] as const),
)

/** Scrambles the texts that the application and the engine exchange: groups of three letters stand for others. */
export const ObfuscationHelper = {
  obfuscate: (text: string): string =>
    pairs.reduce((result, [scrambled, plain]) => result.replaceAll(plain, scrambled), text),
  deobfuscate: (text: string): string =>
    pairs.reduce((result, [scrambled, plain]) => result.replaceAll(scrambled, plain), text),
}
