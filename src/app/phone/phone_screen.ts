/*
 * Joins a page in a browser to the simulated phone. `startPhoneScreen` builds the tree of views,
 * starts the server for it and registers the routes for images, files, car, assistant and sound.
 * Traffic runs both ways: actions of the phone become `tree.ask` calls to the page, while
 * connection, window facts and notification taps come back through the tree and are reported to
 * `phoneControl`.
 */
import type { ReactNode } from 'react'
import { reportFailure, unawaited } from '#common/failures.ts'
import { setPageActions } from '#platform/page_actions.ts'
import { phoneControl } from '#platform/phone.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { servedImages } from '#src/ui/pictures/served_images.ts'
import { rootId, type WindowFacts } from '#toolkit/protocol.ts'
import { PageSound } from '#toolkit/tree/page_sound.ts'
import { createRoot } from '#toolkit/tree/renderer.ts'
import { newScreenKey, ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { connectCar, serveCar } from '#toolkit/tree/serve_car.ts'

const hapticMilliseconds = { selectionClick: 5, lightImpact: 15 }

/** The phone's screen: the page that shows it is also what the phone's window, sight and language come from. */
export interface PhoneScreen {
  readonly address: string
  readonly tree: ScreenTree
  readonly server: ScreenServer
  show(view: ReactNode): void
  close(): Promise<void>
}

export async function startPhoneScreen({
  title,
  port,
}: {
  title: string
  port: number
}): Promise<PhoneScreen> {
  const tree = new ScreenTree()
  const root = createRoot(tree)
  // The listeners are added before the server starts, so that no page can connect unnoticed.
  // `joinSound` has to come later because it needs the server.
  joinPhone(tree)
  const server = await ScreenServer.start({ tree, title, port, key: await keptKey() })
  joinSound(tree, server)
  server.serve('images', servedImages.serve)
  server.serve('files', phoneControl.fileOpener.serve)
  server.serve('car', serveCar(phoneControl.car))
  server.connect('car/socket', connectCar(phoneControl.car))
  server.serve('assistant', phoneControl.assistant.serve)
  return {
    address: server.address,
    tree,
    server,
    show: root.render,
    async close() {
      // The views are unmounted first, while the server still runs.
      root.unmount()
      await server.close()
    },
  }
}

/** The screen keeps its address, so that an open page finds the phone again after a restart. */
async function keptKey(): Promise<string> {
  const storage = new SecureStorage()
  const name = 'Screen_key'
  try {
    const kept = await storage.read(name)
    if (kept) return kept
  } catch (error) {
    // A failed read does not stop the start: it is reported, and the code goes on to a new key as
    // if none had been kept.
    reportFailure(error, 'reading the key of the screen')
  }
  const key = newScreenKey()
  // The start does not wait for the write. If it fails, the key serves this run only, and the next
  // start will not find it.
  unawaited(storage.write(name, key), 'keeping the key of the screen')
  return key
}

function joinPhone(tree: ScreenTree): void {
  // Every action is addressed to the root of the tree. The cast to `T` is not checked at run time,
  // so the page has to answer with the type the action promises.
  const ask = <T>(name: string, ...args: Parameters<ScreenTree['ask']>[2][]) =>
    tree.ask(rootId, name, ...args) as Promise<T>
  const actions: Parameters<typeof setPageActions>[0] = {
    openAddress: url => ask('openAddress', url),
    saveFile: (address, name) => ask('saveFile', address, name),
    writeClipboard: text => ask('writeClipboard', text),
    share: link => ask('share', { ...link }),
    // The page gets a duration and not the kind: 'lightImpact' is sent as 15.
    haptic: kind => ask('haptic', hapticMilliseconds[kind]),
    keepAwake: on => ask('keepAwake', on),
    showNotification: ({ id, title, body }) => ask('showNotification', id, title, body),
  }
  tree.root.props = {
    ...tree.root.props,
    onNotificationTap: (id: number) => {
      // Reported before the tap is passed on, so that its handler finds the application resumed.
      // It also ends 'paused', which `reportWindow` leaves alone.
      phoneControl.lifecycle.report('resumed')
      phoneControl.notifications.tap(id)
    },
  }
  tree.isConnected.addListener(() => {
    const isConnected = tree.isConnected.value
    // Without a page there is nobody to ask, so the actions are withdrawn until one connects. A
    // page that connects while the wake lock is on is told so again, and a refusal of that request
    // is ignored.
    setPageActions(isConnected ? actions : undefined)
    if (!isConnected) phoneControl.lifecycle.report('hidden')
    else if (phoneControl.wakeLock.isOn) void actions.keepAwake(true).catch(() => {})
  })
  tree.window.addListener(() => {
    const window = tree.window.value
    if (window) reportWindow(window)
  })
}

/** What the phone plays is heard in the page, which fetches it from here. */
function joinSound(tree: ScreenTree, server: ScreenServer): void {
  const { playbackEngine } = phoneControl
  server.serve('sound', playbackEngine.serve)
  // biome-ignore lint/correctness/useHookAtTopLevel: the name misleads
  playbackEngine.usePage(new PageSound(tree))
}

function reportWindow(window: WindowFacts): void {
  // The page gives one number for the keyboard, which counts at the bottom only: 300 becomes a
  // bottom of 300 with the other sides at 0.
  const noInsets = { top: 0, right: 0, bottom: 0, left: 0 }
  phoneControl.window.report({
    size: { width: window.width, height: window.height },
    pixelRatio: window.pixelRatio,
    displaySize: { width: window.displayWidth, height: window.displayHeight },
    safeArea: window.insets,
    keyboardInsets: { ...noInsets, bottom: window.keyboardInset },
    brightness: window.dark ? 'dark' : 'light',
    textScale: window.textScale,
  })
  phoneControl.locale.report(window.locales)
  // A visible window turns 'inactive' into 'resumed' but leaves 'paused' as it is. Size,
  // brightness and language above are reported in either case.
  const { lifecycle } = phoneControl
  // Whoever has left the application sees the phone's home screen, however the window changes.
  if (lifecycle.state.value !== 'paused') lifecycle.report(window.visible ? 'resumed' : 'inactive')
}
