import { oneByOne } from '#common/one_by_one.ts'
import { connection, pageCommands } from './screen.ts'
import { type SharedLink, showShareSheet } from './share_sheet.ts'

let isAwake = false
let lock: WakeLockSentinel | undefined
const inTurn = oneByOne()

/** There is never more than one lock, nor one that nobody knows. */
const keepAwake = () =>
  inTurn(async () => {
    if (isAwake && lock?.released === false) return
    await lock?.release()
    lock = isAwake ? await navigator.wakeLock?.request('screen') : undefined
  })

// The browser drops it whenever the page is hidden.
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'visible') void keepAwake().catch(() => {})
})

/** Without the phone nobody says any more that the screen may go dark. */
export function letGoDark(): void {
  isAwake = false
  void keepAwake().catch(() => {})
}

const momentsOfTap = new Set<Promise<void>>()

/**
 * Safari opens a window, and writes to the clipboard, only while it tells of a tap, or in a timer that was set then. What
 * the phone wants of it comes later than the one, so it waits for the next of the others.
 */
async function asOnTap<Result>(action: () => Result): Promise<Awaited<Result>> {
  if (momentsOfTap.size > 0) await Promise.race(momentsOfTap)
  return await action()
}

function setMoments(): void {
  for (let time = 30; time <= 900; time += 30) {
    const moment = new Promise<void>(resolve => setTimeout(resolve, time))
    momentsOfTap.add(moment)
    void moment.then(() => momentsOfTap.delete(moment))
  }
}
for (const type of ['keydown', 'touchend', 'click']) addEventListener(type, setMoments, true)

/** What only a browser can do for the phone. A refusal by the browser becomes the answer's error. */
Object.assign(pageCommands, {
  openAddress: (url: string) =>
    asOnTap(() => window.open(url, '_blank', 'noopener,noreferrer') !== undefined),
  saveFile(address: string, name: string) {
    const link = Object.assign(document.createElement('a'), { href: address, download: name })
    link.click()
  },
  writeClipboard: (text: string) => asOnTap(() => navigator.clipboard.writeText(text)),
  async share(link: SharedLink) {
    if (!navigator.share) return showShareSheet(link)
    try {
      await navigator.share(link)
      return 'success'
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'dismissed'
      throw error
    }
  },
  haptic: (milliseconds: number) => {
    navigator.vibrate?.(milliseconds)
  },
  async keepAwake(on: boolean) {
    isAwake = on
    await keepAwake()
  },
  async showNotification(id: number, title: string, body: string) {
    if ((await Notification.requestPermission()) !== 'granted') return
    const notification = new Notification(title, { body, tag: String(id) })
    notification.onclick = () => {
      window.focus()
      connection().emit(0, 'onNotificationTap', id)
    }
  },
})
