import { fontFaceCss, fontStack } from '../text/fonts.ts'

/** The page draws with the files that the phone measures with. */
export const fontsCss = `${fontFaceCss(file => `assets/fonts/${file}`)}
#screen { font-family: ${fontStack('Lato')}; }
`
