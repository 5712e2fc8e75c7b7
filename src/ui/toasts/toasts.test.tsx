/*
 * Checks toasts, dialogs with ids and left-over messages on a virtual clock, so that seconds and
 * half hours pass at once. Before each test a screen with two listening pages is mounted, and
 * `context` is taken from one of them for showing toasts by hand. `after` moves the clock and then
 * reads the texts of the toasts on the screen. Toasts that are shown stay between the steps of a
 * test, so each expectation depends on the time that the earlier steps used up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { ContinueListeningOfflineTracksEvent } from '#src/continue_listening/continue_listening_offline_tracks_event.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { bus } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { ListenLaterStatusChangeEvent } from '#src/library/listen_later/listen_later_object.ts'
import { Album } from '#src/library/objects/album.ts'
import { albumMetadata, TestCore } from '#src/library/objects/testing/test_core.ts'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { ModelessDialog } from '#src/ui/overlays/modeless_dialog.tsx'
import { ModelessDialogStore, modelessDialogManagerKey } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { type MountedView, mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Messages, messagesKey } from '#toolkit/views/message_host.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { CommonToasts } from './common_toasts.tsx'
import { ResidualToastManager } from './residual_toast_manager.tsx'
import { ToastInitiatorBusEventListener } from './toast_initiator.tsx'
import { ModelessDialogToastManagerProvider, ToastBar, toastManagerKey } from './toasts.tsx'

let time: VirtualClock
let screen: MountedView
/**
 * Set whenever a `Page` renders, so it ends up as that of the page rendered last. Tests can use it
 * once `beforeEach` has mounted the screen.
 */
let context!: ViewContext

const Page = () => {
  context = useViewContext()
  return <View ref={context.ref} />
}
/** As when one covers the other. */
const TwoPages = () =>
  [1, 2].map(page => (
    <ToastInitiatorBusEventListener key={page}>
      <Page />
    </ToastInitiatorBusEventListener>
  ))

beforeEach(() => {
  // Installed before mounting, so that timers started by the views run on it too.
  time = new VirtualClock().install()
  const home = (
    <ModelessDialogStore>
      <ModelessDialogToastManagerProvider>
        <TwoPages />
      </ModelessDialogToastManagerProvider>
    </ModelessDialogStore>
  )
  screen = mount(
    <MainThemeProvider data={new DarkThemeData()}>
      <TarnTheme type="dark">
        <Localizations locale={new Locale('en')}>
          <NavigatorView home={home} />
        </Localizations>
      </TarnTheme>
    </MainThemeProvider>,
  )
})
// Gives the real clock back, so that the next test installs its own afresh.
afterEach(() => time.restore())

/**
 * The time given here adds to what has passed already. It has to cover the closing of a toast as
 * well, which is why many checks wait 300 ms after a tap or a swipe.
 */
const after = async (milliseconds: number) => {
  await time.advance(milliseconds)
  return screen.allById('toast_bar').map(({ text }) => text.trim())
}

test('toasts stay for their time, one for each id', async () => {
  // Answers false, so the toast must outlive its tap.
  const tapped = async () => false
  new ToastBar('info', { title: 'plain' }).show(context)
  new ToastBar('info', { title: 'with action', onToastActionTap: tapped }).show(context, 'id')
  // Dropped, as the toast with this id is still there; its text must not show up below.
  new ToastBar('info', { title: 'same id' }).show(context, 'id')
  ToastBar.showErrorToast(context, 'error', { displayDurationMs: 8000 })
  // Three of the four, just before the plain one's time is over.
  expect(await after(2900)).toEqual(['plain', 'with action', expect.stringContaining('error')])
  await screen.tap('with action')
  // About 3.9 seconds in, the plain toast has gone, while the one with an action has a longer time
  // and wasn't closed by the tap.
  expect(await after(1000)).toEqual(['with action', expect.stringContaining('error')])
  // At about 5.9 seconds only the error is left, thanks to its own 8 seconds.
  expect(await after(2000)).toHaveLength(1)
  // The id is free again, so now the same toast does appear.
  new ToastBar('info', { title: 'same id' }).show(context, 'id')
  expect(await after(500)).toContain('same id')
  context.read(toastManagerKey)!.closeToastWithId('id')
  // The error toast remains: closing goes by id and leaves others alone.
  expect(await after(300)).toHaveLength(1)
})

test('a toast goes when it is swiped down, or tapped and done with', async () => {
  new ToastBar('info', { title: 'swiped' }).show(context)
  await settle()
  const area = screen.all(({ type }) => type === 'touch_area')[0]!
  // A negative `dy` is a move upwards, which must not close the toast. One pixel downwards,
  // further below, is enough.
  await screen.fire(area, 'onDrag', { dy: -20 })
  expect(await after(300)).toEqual(['swiped'])
  await screen.fire(area, 'onDrag', { dy: 1 })
  expect(await after(300)).toEqual([])
  new ToastBar('info', { title: 'tapped', onToastActionTap: () => true }).show(context)
  await settle()
  await screen.tap('tapped')
  expect(await after(300)).toEqual([])
})

test('what is put on the listen-later list is said once, with a way there', async () => {
  const album = new Album(new TestCore(), albumMetadata('47:1:a'))
  const change = { object: album, routeName: undefined, routeTargetId: undefined }
  // Both pages hear both events, so four toasts are asked for. Their fixed ids reduce these to the
  // two expected here.
  bus.emit(new ListenLaterStatusChangeEvent(change))
  bus.emit(new ContinueListeningOfflineTracksEvent({ missing: 1, total: 12 }))
  expect(await after(300)).toEqual([
    expect.stringContaining(`Added to Listen Later${album.state.title}`),
    "1 of 12 tracks isn't available offline",
  ])
  // Watches the navigator from here on; the calls add up over the rest of the test.
  const opened = vi.spyOn(context.navigator!, 'pushNamed')
  await screen.tap('Added to Listen Later')
  expect(opened.mock.calls).toEqual([['/albumDetails', new NavTargetInfo(album.objectId)]])
  // The tapped toast has closed and the one about offline tracks is left. Its id is free again, so
  // the next call can show it once more.
  expect(await after(300)).toHaveLength(1)
  CommonToasts.listenLaterItemAdded(context, album)
  await settle()
  // As when its page is left before the tap.
  context.mounted = false
  await screen.tap('Added to Listen Later')
  // The second call proves that the tap used the navigator kept from when the toast was shown.
  expect(opened).toHaveBeenCalledTimes(2)
})

test('a dialog is found by its id until it closes, and can come back', async () => {
  // This is the manager of dialogs, with rules of its own: here a second dialog with a taken id
  // replaces the first, whereas toasts drop the newcomer.
  const manager = context.read(modelessDialogManagerKey)!
  const told: string[] = []
  const dialog = (name: string) =>
    new ModelessDialog({
      build: () => <Text>{name}</Text>,
      onDisplayed: () => told.push(`${name} is there`),
      onClose: () => told.push(`${name} has gone`),
    })
  const first = dialog('first')
  manager.show(context, first, 'id')
  await settle()
  manager.setVisibility('id', false)
  // A hidden dialog still holds its id, and `onClose` isn't called for it.
  expect([manager.isActive('id'), manager.isVisible('id')]).toEqual([true, false])
  manager.show(context, dialog('second'), 'id')
  await time.advance(300)
  manager.close('id')
  // The id is given up as soon as closing starts, before the time for it to finish has passed.
  expect(manager.isActive('id')).toBe(false)
  await time.advance(300)
  // A closed dialog can be shown again, here by itself and without an id.
  first.show(context)
  await settle()
  expect(first.isVisible).toBe(true)
  expect(told).toEqual([
    'first is there',
    'first has gone',
    'second is there',
    'second has gone',
    'first is there',
  ])
  manager.show(context, dialog('third'), 'id')
  await settle()
  screen.unmount()
  // Taking the screen down also tells the managed dialog that it has closed. The first five
  // entries were checked above.
  expect(told.slice(5)).toEqual(['third is there', 'third has gone'])
})

test('messages that somebody has left half an hour ago are gone when they come back', async () => {
  const messages = new Messages()
  const view = mount(
    <Inherited of={messagesKey} value={messages}>
      <ResidualToastManager />
    </Inherited>,
  )
  // Ninety minutes outlast both absences together, 59 minutes, so a message can only be missing
  // because it was cleared.
  for (const text of ['first', 'second']) messages.show({ text, duration: 90 * 60_000 })
  const leftAfter = async (minutes: number) => {
    phoneControl.lifecycle.report('paused')
    await time.advance(minutes * 60_000)
    phoneControl.lifecycle.report('resumed')
    return messages.current?.text
  }
  // The calls run one after the other. 29 minutes keep the messages; exactly 30 clear them, the
  // waiting second one included. Each absence counts for itself.
  expect([await leftAfter(29), await leftAfter(30)]).toEqual(['first', undefined])
  view.unmount()
})
