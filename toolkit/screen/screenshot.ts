import { progressName } from './motion.ts'
import { pageCommands } from './screen.ts'

// A page can't photograph itself. But it can draw a picture, and an SVG may hold HTML: so a copy of the page, with its
// styles, fonts and pictures inside, is drawn as one.

const namespace = 'http://www.w3.org/2000/svg'

/** Files as they are written into the copy. What the last picture didn't need is forgotten. */
let files = new Map<string, Promise<string>>()

function inline(address: string, used: typeof files): Promise<string> {
  const known = used.get(address) ?? files.get(address) ?? readFile(address)
  used.set(address, known)
  return known
}

async function readFile(address: string): Promise<string> {
  try {
    const blob = await (await fetch(address)).blob()
    const reader = new FileReader()
    await new Promise(resolve => {
      reader.onloadend = resolve
      reader.readAsDataURL(blob)
    })
    return String(reader.result)
  } catch {
    return 'data:,'
  }
}

const link = /url\((?!["']?(?:data:|#))(["']?)(.+?)\1\)/g

async function inlineLinks(css: string, used: typeof files): Promise<string> {
  const addresses = [...css.matchAll(link)].map(match => match[2]!)
  const data = new Map<string, string>()
  for (const address of addresses) data.set(address, await inline(address, used))
  return css.replace(link, (_, _quote, address) => `url("${data.get(address)}")`)
}

/** The fonts that the page has used so far. */
function loadedFonts(): CSSFontFaceRule[] {
  const nameOf = (family: string, weight: string, style: string) =>
    [family, weight, style].join().replace(/["']/g, '')
  const loaded = new Set(
    [...document.fonts].flatMap(({ status, family, weight, style }) =>
      status === 'loaded' ? [nameOf(family, weight, style)] : [],
    ),
  )
  return document.adoptedStyleSheets
    .flatMap(({ cssRules }) => [...cssRules])
    .filter(rule => rule instanceof CSSFontFaceRule)
    .filter(({ style }) => {
      const value = (name: string) => style.getPropertyValue(name)
      return loaded.has(nameOf(value('font-family'), value('font-weight'), value('font-style')))
    })
}

function styles(fonts: CSSFontFaceRule[]): string {
  const rules = document.adoptedStyleSheets
    .flatMap(({ cssRules }) => [...cssRules])
    .filter(rule => !(rule instanceof CSSFontFaceRule))
  return [
    `@property ${progressName} { syntax: '<number>'; inherits: true; initial-value: 1 }`,
    ...[...fonts, ...rules].map(({ cssText }) => cssText),
    '* { transition: none !important; }',
  ].join('\n')
}

// XML has no place for most control characters.
const inAddress = (xml: string) => encodeURIComponent(xml.toWellFormed().replace(/[^\P{Cc}\t\n\r]/gu, ''))

/** The fonts make the styles long: their encoded form serves until they change. */
let lastStyles = { css: '', encoded: '' }

async function encodeStyles(css: string): Promise<string> {
  if (css !== lastStyles.css) {
    const inlined = await inlineLinks(css, new Map())
    lastStyles = { css, encoded: inAddress(`<style><![CDATA[${inlined}]]></style>`) }
  }
  return lastStyles.encoded
}

/** A picture is ready when all fonts are that its first layout asks for, so each must be asked for there. */
function fontSamples(fonts: CSSFontFaceRule[]): HTMLElement {
  const samples = document.createElement('div')
  samples.style.cssText = 'position: absolute; opacity: 0'
  for (const { style } of fonts) {
    const sample = samples.appendChild(document.createElement('span'))
    sample.textContent = 'x'
    for (const name of ['font-family', 'font-weight', 'font-style']) {
      sample.style.setProperty(name, style.getPropertyValue(name))
    }
  }
  return samples
}

/** What isn't in the document's text: where it is scrolled to, what is typed, how far its motions are. */
function copyState(from: Element, to: Element): void {
  if (from instanceof HTMLInputElement) to.setAttribute('value', from.value)
  if (from instanceof HTMLTextAreaElement) to.textContent = from.value
  if (from.scrollTop || from.scrollLeft) {
    // Moved by a margin, what is pinned stays pinned.
    const content = to.firstElementChild as HTMLElement | null
    if (content) content.style.margin = `${-from.scrollTop}px 0 0 ${-from.scrollLeft}px`
  }
  for (let index = 0; index < from.children.length; index++)
    copyState(from.children[index]!, to.children[index]!)
}

function copyMotions(originals: Element[], copies: Element[]): void {
  for (const { effect } of document.getAnimations()) {
    if (!(effect instanceof KeyframeEffect) || !effect.target) continue
    const copy = copies[originals.indexOf(effect.target)] as HTMLElement | undefined
    const style = getComputedStyle(effect.target)
    for (const name of new Set(effect.getKeyframes().flatMap(Object.keys))) {
      const property = name.startsWith('--')
        ? name
        : name.replace(/[A-Z]/g, letter => `-${letter.toLowerCase()}`)
      const value = style.getPropertyValue(property)
      if (value) copy?.style.setProperty(property, value)
    }
  }
}

const nothing = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="${namespace}"/>`)}`

/** Nine of ten pictures lie outside the window, and would make the copy ten times as long. Their places stay. */
function leaveOutUnseen(originals: HTMLElement[], copies: HTMLElement[]): void {
  for (const [index, image] of originals.entries()) {
    const { left, top, right, bottom } = image.getBoundingClientRect()
    if (right > 0 && bottom > 0 && left < innerWidth && top < innerHeight) continue
    const copy = copies[index]!
    copy.setAttribute('src', nothing)
    copy.style.width = `${image.offsetWidth}px`
    copy.style.height = `${image.offsetHeight}px`
  }
}

/** As a part of an address. */
async function copyPage(): Promise<string> {
  const used: typeof files = new Map()
  const screen = document.getElementById('screen')!
  const copy = screen.cloneNode(true) as HTMLElement
  copyState(screen, copy)
  copyMotions([...screen.querySelectorAll('*')], [...copy.querySelectorAll('*')])
  for (const route of copy.querySelectorAll('[data-covered]')) route.replaceChildren()
  const images = 'img:not([data-covered] *)'
  leaveOutUnseen(
    [...screen.querySelectorAll<HTMLElement>(images)],
    [...copy.querySelectorAll<HTMLElement>(images)],
  )
  const fonts = loadedFonts()
  for (const image of copy.querySelectorAll('img[src]:not([src^="data:"])')) {
    image.setAttribute('src', await inline(image.getAttribute('src')!, used))
    // Safari would draw the copy without those that it still decodes.
    image.setAttribute('decoding', 'sync')
  }
  for (const dom of copy.querySelectorAll<HTMLElement>('[style*="url("]')) {
    dom.setAttribute('style', await inlineLinks(dom.getAttribute('style')!, used))
  }
  files = used
  const { backgroundColor, color } = getComputedStyle(document.body)
  const body = document.createElement('body')
  Object.assign(body.style, { backgroundColor, color, height: `${innerHeight}px` })
  body.append(fontSamples(fonts), copy)
  const written = new XMLSerializer().serializeToString(body)
  return (
    inAddress(`<svg xmlns="${namespace}" width="${innerWidth}" height="${innerHeight}">`) +
    (await encodeStyles(styles(fonts))) +
    inAddress(`<foreignObject width="100%" height="100%">${written}</foreignObject></svg>`)
  )
}

async function draw(scale: number): Promise<OffscreenCanvas> {
  const picture = new Image()
  picture.src = `data:image/svg+xml;charset=utf-8,${await copyPage()}`
  await picture.decode()
  const canvas = new OffscreenCanvas(Math.round(innerWidth * scale), Math.round(innerHeight * scale))
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

function base64(bytes: Uint8Array): string {
  let text = ''
  for (let start = 0; start < bytes.length; start += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000))
  }
  return btoa(text)
}

async function encode(canvas: OffscreenCanvas, options: ImageEncodeOptions): Promise<string> {
  const blob = await canvas.convertToBlob(options)
  return base64(new Uint8Array(await blob.arrayBuffer()))
}

pageCommands.screenshot = async () => encode(await draw(devicePixelRatio), { type: 'image/png' })

pageCommands.smallPicture = async (longestSide: number) => {
  const canvas = await draw(Math.min(devicePixelRatio, longestSide / Math.max(innerWidth, innerHeight)))
  const { width, height } = canvas
  return { width, height, jpeg: await encode(canvas, { type: 'image/jpeg', quality: 0.75 }) }
}
