import { connection } from './screen.ts'

const dark = matchMedia('(prefers-color-scheme: dark)')

/** Insets that the browser itself tells, as on a phone with a notch. */
function safeArea() {
  const style = getComputedStyle(document.documentElement)
  const side = (name: string) => Number.parseFloat(style.getPropertyValue(`--inset-${name}`)) || 0
  return { top: side('top'), right: side('right'), bottom: side('bottom'), left: side('left') }
}

/** Only browsers that lay their keyboard over the page have it. */
const keyboard = (navigator as { virtualKeyboard?: EventTarget & { boundingRect: DOMRect } }).virtualKeyboard

/** How much of the window's lower part the keyboard covers. */
function keyboardInset(): number {
  const viewport = visualViewport
  // Zoomed in, it is a part of the page that is seen, though nothing covers the rest.
  const lost = viewport ? innerHeight - viewport.height * viewport.scale - viewport.offsetTop : 0
  return Math.max(0, Math.round(lost), keyboard?.boundingRect.height ?? 0)
}

function keyboardMoved(): void {
  document.documentElement.style.setProperty('--inset-keyboard', `${keyboardInset()}px`)
  tellWindow()
}

/** Browsers tell it by the size of texts that nobody gives one. */
const textScale = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16

export function tellWindow(): void {
  connection().send({
    type: 'window',
    window: {
      width: innerWidth,
      height: innerHeight,
      pixelRatio: devicePixelRatio,
      displayWidth: screen.width,
      displayHeight: screen.height,
      insets: safeArea(),
      keyboardInset: keyboardInset(),
      textScale: textScale(),
      dark: dark.matches,
      locales: [...navigator.languages],
      visible: document.visibilityState === 'visible',
    },
  })
}

export function followWindow(): void {
  addEventListener('resize', tellWindow)
  visualViewport?.addEventListener('resize', keyboardMoved)
  keyboard?.addEventListener('geometrychange', keyboardMoved)
  dark.addEventListener('change', tellWindow)
  document.addEventListener('visibilitychange', tellWindow)
}
