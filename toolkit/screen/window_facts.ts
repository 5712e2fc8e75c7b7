import { connection } from './screen.ts'

const dark = matchMedia('(prefers-color-scheme: dark)')

/** Insets that the browser itself tells, as on a phone with a notch. */
function safeArea() {
  const style = getComputedStyle(document.documentElement)
  const side = (name: string) => Number.parseFloat(style.getPropertyValue(`--inset-${name}`)) || 0
  return { top: side('top'), right: side('right'), bottom: side('bottom'), left: side('left') }
}

export function tellWindow(): void {
  const viewport = visualViewport
  connection().send({
    type: 'window',
    window: {
      width: innerWidth,
      height: innerHeight,
      pixelRatio: devicePixelRatio,
      displayWidth: screen.width,
      displayHeight: screen.height,
      insets: safeArea(),
      keyboardInset: viewport ? Math.max(0, innerHeight - viewport.height - viewport.offsetTop) : 0,
      dark: dark.matches,
      locales: [...navigator.languages],
      visible: document.visibilityState === 'visible',
    },
  })
}

export function followWindow(): void {
  addEventListener('resize', tellWindow)
  visualViewport?.addEventListener('resize', tellWindow)
  dark.addEventListener('change', tellWindow)
  document.addEventListener('visibilitychange', tellWindow)
}
