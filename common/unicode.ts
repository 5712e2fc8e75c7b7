// Ranges of the Basic Multilingual Plane in Unicode 13, whatever version the runtime knows: keys that are stored or
// compared with others must not change with it. Numbers have base 36: the distance from the end of the range before,
// then how much longer than one character the range is.
const letters =
  '1t-p 7-p 1c b 5 6-m 2-u 2-cp 5-b f-4 8 2 3m-4 2-1 3-3 2 7 2-2 2 2-j 2-2a 2-3u 9-4l 2-11 3 7-14 20-q 5-3 1a-16 10-1 2-2q 2 g-1 8-1 b-2 3 h 2-t u-2g c p-w a-1 5 6-l 5 a 4 o-o 8-a 1i-k 2-h 1p-1h 4 j 8-9 g-f 5-7 3-1 3-l 2-6 2 4-3 4 h e-1 2-2 f-1 b 9-5 5-1 3-l 2-6 2-1 2-1 2-1 w-3 2 k-2 h-8 2-2 2-l 2-6 2-1 2-4 4 j g-1 o c-7 3-1 3-l 2-6 2-1 2-4 4 v-1 2-2 g i 2-5 4-2 2-3 4-1 2 2-1 4-1 4-2 4-b n 1h-7 2-2 2-m 2-f 4 r-2 6-1 v 5-7 2-2 2-m 2-9 2-4 4 x 2-1 g-1 i-8 2-2 2-14 3 h 6-2 9-2 p-5 6-h 4-n 2-8 2 3-6 1n-1b 2-1 d-6 1n-1 2 2-4 2-n 2 2-9 2-1 a 3-4 2 m-3 x 1s-7 2-z s-4 38-16 l h-5 5-3 4 4-1 8-2 5-c d i-11 2 6 3-16 2-98 2-3 3-6 2 2-3 3-14 2-3 3-w 2-3 3-6 2 2-3 3-e 2-1k 2-3 3-1u 12-f h-2d 3-5 4-h7 3-g 2-p 6-22 7-7 8-c 2-3 f-h f-h f-c 2-2 g-1f 10 5 1w-2g 8-4 3-x 2 6-1x b-u 1e-t 3-4 c-17 5-p 1j-m a-1g 2b 2m-1a i-6 1k-t e-1 b-17 r-z 16-2 b-z 3-8 8-16 3-2 16-3 2-5 2-1 4 6-5b 1t-7p 3-5 3-11 3-5 3-7 2 2 2 2-u 3-1g 2-6 2 4-2 2-6 4-3 3-5 5-c 6-2 2-6 39 e h-c 2u 5 3-9 2 4-4 7 2 2 2-3 2-a 3-3 6-4 5 1h-1 22k-1a 2-1a 2-3o 7-3 4-1 d-11 2 6 3-1j 8 h-m a-6 2-6 2-6 2-6 2-6 2-6 2-6 2-6 29 d2-1 17-4 6-1 5-2d 7-2 2-2h 2-3 6-16 2-2l i-v 1d-f e9-533 1t-g70 4-wc 1w-19 3-7g 4-f b-1 l-1a h-u 3-1x 1e-8 3-2u 3-1g 3-8 17-c 2-2 2-3 2-m u-1f f-1d 1r-5 4 2-1 c-r b-m q-s 8-1a t h-4 2-9 b-4 2-14 o-2 2-7 l-m 4 4-1d 2 4-1 3-4 3 2 p-2 3-a 8-2 d-5 3-5 3-5 a-6 2-6 2-16 2-d 7-36 u-8mb d-m 5-1c 6it-a5 3-2x 13-6 d-4 6 2-9 2-c 2-4 2 2-1 2-1 2-2z y-a2 j-1r 3-1h 15-b 39-4 2-3q 11-p 7-p c-2g 4-5 3-5 3-5 3-2'
const symbols =
  '10 7 h-2 w 2 s 2 10-4 2-1 3 2-3 3 4 v w cr-3 d-d 6-6 2 2-g 3a f-1 35 3w 7f-2 3b-2 3 3-1 5r b k-1 6w 8-1 dv-1 7-1 6u 3j 3n-7 3p 5s 16 5i 5e-2 g 2-2 3-5 l 2 2 3q-7 2-5 2-1 6-3 5i-1 kx-9 k4 a6 9x 4e-x 9u-9 a-8 u9 2-2 c-2 e-2 e-2 e-1 1y e 14-2 e-2 k-v 1t-1 2-3 2-1 b 2-2 6-5 2 2 2 5 c-1 5-4 6-3 2 1n-1 5-af 5-s 3-6z q-a 2a-25 n-h3 19-1c 3-u b-b6 n-1q 5-v 3-ad 3-v 2-2w 6e-5 9y-1 1b-p 2-2g d-5x r-b 9 e-1 d m-1 7-1 2k-1 6s-1 5-9 x-z t-u c-t 9 g-v b-12 g-8v 535-1r h3l-1i fu-m a-1 2w-1 4e-3 b-3 fy-2 6a f-1 fr2 3t-f fv-1 2t 2-2 3 4b 7 h-2 w 2 s 2 3m-6 2-6 e-1'
const punctuation =
  'x-2 2-5 2-3 b-1 4-1 r-2 2 s 2 10 6 4 b-1 4 4 jj 9 cz-5 16-1 1g 2 3 3 19-1 l-1 2-1 e 3-1 23-3 2v 18-d 6i-2 1j-e w 7a-1 b 3x 3d 3e av d a8 2j b-1 4p-e 2 12-3 20 23-4 5-1 34-5 4s h1-8 48 ha 19-1 27-2 20-1 4e-2 2-2 12-a 8q-1 61-1 3l-6 2-5 4t-6 4c-3 1o-4 1r-1 1t-7 c n1-n 9-j 2-c 2-b v-1 f-1 hm-3 u-1 u6-d 28-1 w-9 b8-l 1s-3 x-1 l8-3 2-1 35 40-1a 2-v 3 bz-2 5-9 3-b h d 2r 2j mwz-1 7i-2 2s b 38-5 al-3 2f-1 15-2 2 1e-1 1c 2q-c h-1 3h-3 3j-1 h-1 6y g2b-1 5t-9 n-y 2-d 2 5 2-1 46-2 2-5 2-3 b-1 4-1 r-2 2 s 2 2-6'

const letter = 1
const symbol = 2
const mark = 4

let classes: Uint8Array | undefined

function allClasses(): Uint8Array {
  const result = new Uint8Array(0x10000)
  for (const [ranges, kind] of [
    [letters, letter],
    [symbols, symbol],
    [punctuation, mark],
  ] as const) {
    let end = 0
    for (const range of ranges.split(' ')) {
      const [distance, more] = range.split('-') as [string, string?]
      const start = end + Number.parseInt(distance, 36)
      end = start + Number.parseInt(more ?? '0', 36)
      result.fill(kind, start, end + 1)
    }
  }
  return result
}

const isOf = (codeUnit: number, kinds: number) => ((classes ??= allClasses())[codeUnit]! & kinds) !== 0

/** What a UTF-16 code unit is; halves of a pair and what lies beyond are nothing. */
export const Unicode = {
  isLetter: (codeUnit: number) => isOf(codeUnit, letter),
  isSymbol: (codeUnit: number) => isOf(codeUnit, symbol),
  isPunctuation: (codeUnit: number) => isOf(codeUnit, mark),
  isSymbolOrPunctuation: (codeUnit: number) => isOf(codeUnit, symbol | mark),
}

const segmenter = new Intl.Segmenter()

/** What a reader takes for the first letter, which may be several characters long; an empty text has none. */
export const firstLetter = (text: string): string =>
  segmenter.segment(text)[Symbol.iterator]().next().value?.segment ?? ''
