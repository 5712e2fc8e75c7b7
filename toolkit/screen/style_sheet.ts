import type { Json } from '../protocol.ts'
import { fontStack } from '../text/fonts.ts'
import type { Between } from '../views/style.ts'

type StyleRecord = Record<string, Json>

/** How a style property is written in CSS where that isn't its own name with a number of pixels. */
const cssNames: Record<string, string> = {
  marginHorizontal: 'margin-inline',
  marginVertical: 'margin-block',
  marginStart: 'margin-inline-start',
  marginEnd: 'margin-inline-end',
  paddingHorizontal: 'padding-inline',
  paddingVertical: 'padding-block',
  paddingStart: 'padding-inline-start',
  paddingEnd: 'padding-inline-end',
  start: 'inset-inline-start',
  end: 'inset-inline-end',
  borderStartWidth: 'border-inline-start-width',
  borderEndWidth: 'border-inline-end-width',
  borderStartColor: 'border-inline-start-color',
  borderEndColor: 'border-inline-end-color',
  borderTopStartRadius: 'border-start-start-radius',
  borderTopEndRadius: 'border-start-end-radius',
  borderBottomStartRadius: 'border-end-start-radius',
  borderBottomEndRadius: 'border-end-end-radius',
  textDecorationLine: 'text-decoration-line',
  fontVariant: 'font-variant-numeric',
  progress: '--progress',
}

const withoutUnit = new Set([
  'opacity',
  'zIndex',
  'flexGrow',
  'flexShrink',
  'fontWeight',
  'aspectRatio',
  'progress',
  'scale',
  'scaleX',
  'scaleY',
])

// The general properties come first, so that a side's own value wins wherever it was written.
const rank = (name: string) =>
  /^(margin|padding)$|^border(Width|Color|Radius)$|^flex$/.test(name)
    ? 0
    : /Horizontal$|Vertical$/.test(name)
      ? 1
      : 2

const kebab = (name: string) => name.replace(/[A-Z]/g, letter => `-${letter.toLowerCase()}`)

export const cssNameOf = (name: string) => cssNames[name] ?? kebab(name)

function cssValue(name: string, value: Json): string {
  if (typeof value === 'object' && value !== null) return cssBetween(name, value as unknown as Between<Json>)
  if (typeof value !== 'number' || withoutUnit.has(name)) return String(value)
  return name === 'rotate' ? `${value}deg` : `${value}px`
}

function cssBetween(name: string, { from, to, power = 1 }: Between<Json>): string {
  const progress = power === 1 ? 'var(--progress)' : `pow(max(0, var(--progress)), ${power})`
  if (/color$/i.test(name)) return `color-mix(in srgb, ${to} clamp(0%, 100% * ${progress}, 100%), ${from})`
  return `calc(${cssValue(name, from)} * (1 - ${progress}) + ${cssValue(name, to)} * ${progress})`
}

function transformOf(steps: Json): string {
  return (steps as StyleRecord[])
    .flatMap(step => Object.entries(step))
    .map(([name, value]) => `${name}(${cssValue(name, value)})`)
    .join(' ')
}

const ways: Record<string, string> = { ltr: '1', rtl: '-1', inherit: 'inherit' }

export function cssOf(style: StyleRecord): string {
  let css = ''
  const names = Object.keys(style).sort((a, b) => rank(a) - rank(b))
  for (const name of names) {
    const value = style[name]
    if (value === undefined || value === null) continue
    if (name === 'transform') css += `transform:${transformOf(value)};`
    // A flexible child may shrink below its content, as on a phone, where text wraps or is cut.
    else if (name === 'flex') css += value === 0 ? 'flex:0 0 auto;' : `flex:${value} ${value} 0px;`
    else if (name === 'fontVariant') css += `font-variant-numeric:${(value as string[]).join(' ')};`
    else if (name === 'fontFamily') css += `font-family:${fontStack(value as string)};`
    else if (name === 'textAlign' && value === 'auto') css += 'text-align:start;'
    // For rules that can't say "start": 1 from left to right, -1 from right to left.
    else if (name === 'direction') css += `direction:${value};--way:${ways[value as string]};`
    else css += `${cssNameOf(name)}:${cssValue(name, value)};`
  }
  return css
}

/**
 * What lies over an element's own style while a state lasts; later ones win. The hint is that of an empty field, and
 * "coming" what an element comes from when it appears.
 */
export const layers = ['own', 'hovered', 'focused', 'pressed', 'hint', 'coming'] as const
export type Layer = (typeof layers)[number]

const sheets = new Map<Layer, CSSStyleSheet>()
const classes = new Map<string, { name: string; rule: string; layer: Layer }>()
/** Shared styles are always the same objects. */
let classOfObject = new Map<Layer, WeakMap<object, string>>()
let nextName = 0
/** With each rule a new one takes longer, so those of styles that nobody has any more must go. */
let mostRules = 1000

/** A class for this style. Thousands of rows share a few of them, which is quicker than styling each element. */
export function classOf(style: Json, layer: Layer = 'own'): string {
  if (!style) return ''
  const ofObject = classOfObject.get(layer) ?? new WeakMap<object, string>()
  classOfObject.set(layer, ofObject)
  let name = ofObject.get(style as object)
  if (name === undefined) {
    name = classOfCss(cssOf(style as StyleRecord), layer)
    ofObject.set(style as object, name)
  }
  return name
}

function classOfCss(css: string, layer: Layer): string {
  if (!css) return ''
  const key = `${layer} ${css}`
  const known = classes.get(key)
  if (known) return known.name
  const name = `s${nextName++}`
  const rule = `.${name}${layer === 'hint' ? '::placeholder' : ''}{${css}}`
  classes.set(key, { name, rule, layer })
  const sheet = sheets.get(layer)!
  sheet.insertRule(rule, sheet.cssRules.length)
  // Not now, since what is just being built isn't in the document yet.
  if (classes.size === mostRules) setTimeout(dropUnusedRules)
  return name
}

function dropUnusedRules(): void {
  const used = new Set([...document.querySelectorAll('[class]')].flatMap(({ classList }) => [...classList]))
  for (const [key, { name }] of classes) if (!used.has(name)) classes.delete(key)
  for (const [layer, sheet] of sheets) {
    const own = [...classes.values()].filter(entry => entry.layer === layer)
    sheet.replaceSync(own.map(({ rule }) => rule).join(''))
  }
  classOfObject = new Map()
  mostRules = Math.max(1000, classes.size * 2)
}

export function addStyleSheets(base: string): void {
  const baseSheet = new CSSStyleSheet()
  baseSheet.replaceSync(base)
  for (const layer of layers) sheets.set(layer, new CSSStyleSheet())
  document.adoptedStyleSheets = [baseSheet, ...sheets.values()]
}
