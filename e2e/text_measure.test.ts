/*
 * Holds the toolkit's text measurement, which runs here in Node, against a real browser with the
 * same fonts. Samples go to drawn(), which lays out a paragraph for each and returns the boxes in
 * the same order, so that both sides are matched by index. The first test compares unwrapped text
 * to within 0.02 pixels; the second compares the heights of wrapped text and lets one sample in a
 * hundred differ. Both use one page, whose content each call of drawn() replaces.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fontFaceCss, fontStack } from '#toolkit/text/fonts.ts'
import { measureRuns, measureText, type TextRun, type TextStyle } from '#toolkit/text/measure_text.ts'
import { launchBrowser } from './browser.ts'

interface Sample {
  /**
   * Never empty: the first run also gives the paragraph its own style.
   */
  runs: TextRun[]
  /**
   * In pixels; without it the text stays on one line, however long.
   */
  maxWidth?: number
}

let browser: Browser
let page: Page

beforeAll(async () => {
  browser = await launchBrowser()
  page = await browser.newPage()
  const fonts = join(import.meta.dirname, '../assets/fonts')
  // As data URLs the fonts need no server, which a page made by setContent doesn't have.
  const inline = (file: string) =>
    `data:font/woff2;base64,${readFileSync(join(fonts, file)).toString('base64')}`
  // Absolute paragraphs don't push each other about, and a word wider than its line is broken, as
  // with the narrowest widths below.
  await page.setContent(`<style>${fontFaceCss(inline)}
    p { margin: 0; position: absolute; white-space: pre-wrap; overflow-wrap: break-word; }</style>`)
  // A browser loads a font only when some text uses it. Without this the first samples could be
  // measured in a fallback font.
  await page.evaluate(() => Promise.all([...document.fonts].map(font => font.load())))
})
afterAll(() => browser?.close())

/**
 * The font shorthand resets line height and numeric variant, so it has to come before them. What a
 * style leaves out gets the CSS default: Lato at 15 with a line height of 18 becomes "normal 400
 * 15px", "18px" and no extra spacing.
 */
const cssOf = (style: TextStyle) =>
  `font: ${style.fontStyle ?? 'normal'} ${style.fontWeight ?? 400} ${style.fontSize}px ${fontStack(style.fontFamily!)};` +
  `line-height: ${style.lineHeight ? `${style.lineHeight}px` : 'normal'}; letter-spacing: ${style.letterSpacing ?? 0}px;` +
  `font-variant-numeric: ${style.fontVariant?.[0] ?? 'normal'};`

/** What the browser makes of the samples: the longest line and the height. */
function drawn(samples: readonly Sample[]): Promise<{ width: number; height: number }[]> {
  // The styles become strings here because the function below runs in the browser, where cssOf and
  // fontStack don't exist and only plain data arrives.
  const sheets = samples.map(({ runs, maxWidth }) => ({
    css: `${cssOf(runs[0]!.style)} width: ${maxWidth === undefined ? 'max-content' : `${maxWidth}px`}`,
    runs: runs.map(({ text, style }) => ({ text, css: cssOf(style) })),
  }))
  return page.evaluate(sheets => {
    const paragraphs = sheets.map(({ css, runs }) => {
      const paragraph = document.createElement('p')
      paragraph.style.cssText = css
      for (const run of runs) {
        const span = document.createElement('span')
        span.style.cssText = run.css
        span.textContent = run.text
        paragraph.append(span)
      }
      return paragraph
    })
    // All paragraphs are in place before the first is measured, so the browser lays them out once
    // and not 2000 times.
    document.body.replaceChildren(...paragraphs)
    return paragraphs.map(paragraph => {
      const { width, height } = paragraph.getBoundingClientRect()
      return { width, height }
    })
  }, sheets)
}

const styles: TextStyle[] = [
  { fontFamily: 'Lato', fontSize: 15, lineHeight: 18 },
  { fontFamily: 'Lato', fontSize: 17, fontWeight: 700 },
  { fontFamily: 'Lato', fontSize: 12, fontWeight: 500, letterSpacing: -0.25, fontVariant: ['tabular-nums'] },
  { fontFamily: 'Lato', fontSize: 13.5, fontStyle: 'italic' },
  { fontFamily: 'Grifo M', fontSize: 54, fontWeight: 500, lineHeight: 54 },
  { fontFamily: 'Grifo S', fontSize: 24, fontWeight: 500 },
  { fontFamily: 'Noto Sans', fontSize: 14 },
]

const texts = [
  'Kind of Blue',
  'AVATAR, Töölö & Wolfgang: To. Ye? Ta "fluffy" office, affinity 1/2',
  'Concerto for Two Violins in D minor, BWV 1043: II. Largo ma non tanto',
  'Симфония № 5 до минор, соч. 67',
  'Τα παιδιά του Πειραιά — Μάνος Χατζιδάκις',
  'Sonata in E♭ major → 3½ ★',
  'Nguyễn Thị Ánh · Dvořák · Łódź · Ærø',
  '01:23 – 12:59',
]

test('widths and heights are those of the browser', async () => {
  // 7 styles with 8 texts make 56 samples; the one added below mixes two sizes and line heights on
  // one line.
  const samples = styles.flatMap(style => texts.map(text => ({ runs: [{ text, style }] })))
  samples.push({
    runs: [
      { text: 'Brandenburg Concertos ', style: styles[0]! },
      { text: 'by Bach', style: { ...styles[1]!, fontSize: 24, lineHeight: 30 } },
    ],
  })
  const browsers = await drawn(samples)
  // Differences are gathered and not asserted one by one, so a failure shows each of them with
  // both measurements.
  const differing = samples.flatMap((sample, index) => {
    const { width, height } = measureRuns(sample.runs)
    const seen = browsers[index]!
    const same = Math.abs(width - seen.width) < 0.02 && Math.abs(height - seen.height) < 0.02
    return same ? [] : [{ runs: sample.runs, width, height, seen }]
  })
  expect(differing).toEqual([])
})

const prose =
  `Recorded over two days in the spring of 1959, it's the best-selling jazz album of all time – and perhaps
the quietest revolution in music: no chord changes to speak of, five first takes, and a piano introduction (by Evans)
that nobody had rehearsed. "Don't play what's there," he said; "play what's not there." The re-issue adds an alternate
take of "Flamenco Sketches", 24-bit/192 kHz transfers and liner notes. More at example.com/blue/notes?page=2 or in the
box set. Антракт: музыка начинается там, где кончаются слова. Wo die Sprache aufhört, fängt die Musik an: Übergänge,
Streich\u00adquartette, Kammer\u00admusik\u00adsaal… 3,5 % of $20 isn't much; A/B tests and A–Z lists are.`.replaceAll(
    '\n',
    ' ',
  )

test('lines break where the browser breaks them, 99 times of 100', async () => {
  const words = prose.split(' ')
  const samples: Sample[] = []
  // The factors spread the samples over places, lengths, styles and widths, the same in each run.
  // Index 10 starts at word 70 and takes 14 words in style 3 at a width of 60 + 370 = 430. A text
  // has 4 to 43 words, or fewer where the prose ends, and widths go from 60 to 459.
  for (let index = 0; index < 2000; index++) {
    const start = (index * 7) % words.length
    const text = words.slice(start, start + 4 + (index % 40)).join(' ')
    samples.push({
      runs: [{ text, style: styles[index % styles.length]! }],
      maxWidth: 60 + ((index * 37) % 400),
    })
  }
  const browsers = await drawn(samples)
  const differing = samples.filter(({ runs, maxWidth }, index) => {
    const { height } = measureText(runs[0]!.text, runs[0]!.style, { maxWidth })
    // A line is far higher than one pixel, so a smaller difference means the same number of lines.
    return Math.abs(height - browsers[index]!.height) >= 1
  })
  // That is 20 of 2000; the message shows the first five.
  expect(differing.length, JSON.stringify(differing.slice(0, 5))).toBeLessThanOrEqual(samples.length / 100)
})
