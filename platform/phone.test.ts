/*
 * Drives the one shared `phone` through `phoneControl`: a test reports a fact or sets an answer on
 * the control side, then checks what the application side sees. As both last for the whole run,
 * what a test reports stays for the next one unless it is reset. Undoing that must happen even
 * when an expectation fails is pushed on `endings` and runs after the test. Failures nobody awaits
 * arrive through the sink in `failures`.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { lastingId } from './device/lasting_id.ts'
import { type PageActions, setPageActions } from './page_actions.ts'
import { phone, phoneControl } from './phone.ts'
import { PlatformException } from './platform_exception.ts'
import { dispatcher } from './testing/phone_tasks.ts'

const failures: string[] = []
const endings: (() => void)[] = []
beforeEach(() => {
  setFailureSink((error, what) => failures.push(`${what}: ${(error as Error).message}`))
})
afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so an ending runs after its own test and not
  // again after later ones.
  for (const end of endings.splice(0)) end()
  setFailureSink(undefined)
  failures.length = 0
})

test('whoever controls the phone decides what it answers', async () => {
  const { answer } = phoneControl.networkState
  const changes = vi.fn()
  const following = phone.networkState.changes.subscribe(changes)
  endings.push(() => following.unsubscribe())
  phoneControl.networkState.report('mobile', 'vpn')
  expect(await phone.networkState.check()).toEqual(['mobile', 'vpn'])
  expect(changes).toHaveBeenCalledWith(['mobile', 'vpn'])
  // A report without arguments means no connection, and is answered as `['none']`, not as an empty
  // list.
  phoneControl.networkState.report()
  expect(await phone.networkState.check()).toEqual(['none'])

  // From here to the reset, `answer` overrules what was reported: first each check rejects, then
  // it stays open.
  answer.fail(new PlatformException('broken'))
  await expect(phone.networkState.check()).rejects.toThrow(PlatformException)
  answer.hang()
  const hanging = phone.networkState.check()
  // That a promise stays open can't be awaited, so it races a timer that gives 'nothing' after 20
  // ms.
  expect(await Promise.race([hanging, new Promise(resolve => setTimeout(resolve, 20, 'nothing'))])).toBe(
    'nothing',
  )
  answer.reset()
  phoneControl.networkState.report('wifi')
  expect(await phone.networkState.check()).toEqual(['wifi'])
})

test('a listener to one fact of the window finds all the others in place', () => {
  const { window } = phone
  expect([window.size.value, window.facts.value]).toEqual([undefined, undefined])
  const seen: unknown[] = []
  const onSize = () => seen.push([window.size.value?.width, window.pixelRatio.value])
  const onBrightness = () => seen.push(window.brightness.value)
  window.size.addListener(onSize)
  window.brightness.addListener(onBrightness)
  phoneControl.window.report({ size: { width: 900, height: 500 }, pixelRatio: 2 })
  phoneControl.window.report({ size: { width: 900, height: 500 }, brightness: 'dark' })
  phoneControl.window.reset()
  // The first report tells size with the pixel ratio 2 already in place, and brightness as
  // 'light', which nobody had reported. The second has an equal size, so only brightness is told.
  // The reset tells both listeners, and by then both values are gone.
  expect(seen).toEqual([[900, 2], 'light', 'dark', [undefined, undefined], undefined])
  window.size.removeListener(onSize)
  window.brightness.removeListener(onBrightness)
})

test('the user’s languages have today’s codes', () => {
  // `iw` and `in` are old codes for `he` and `id`, and the region `DD` becomes `DE`. What can't be
  // read as a language, such as `de_broken`, is left out, so four entries give three.
  phoneControl.locale.report(['iw', 'de_broken', 'de-DD', 'in-ID'])
  expect(phone.locale.preferred.value).toEqual(['he', 'de-DE', 'id-ID'])
  phoneControl.locale.report([])
  expect(phone.locale.preferred.value).toEqual(['en-US'])
})

test('only web addresses are opened, and only while a page is there', async () => {
  const openAddress = vi.fn(async () => true)
  // No page is set yet, so even a good address can't be opened: `canOpen` says false, while `open`
  // rejects with a code.
  expect(await phone.urlLauncher.canOpen('https://tarn.example')).toBe(false)
  await expect(phone.urlLauncher.open('https://tarn.example')).rejects.toMatchObject({ code: 'no-page' })
  setPageActions({ openAddress } as unknown as PageActions)
  endings.push(() => setPageActions(undefined))
  for (const address of ['javascript:alert(1)', 'file:///etc/passwd', '/relative', 'data:text/html,x', '']) {
    expect(await phone.urlLauncher.canOpen(address)).toBe(false)
    await expect(phone.urlLauncher.open(address)).rejects.toThrow(PlatformException)
  }
  expect(await phone.urlLauncher.canOpen('HTTPS://tarn.example')).toBe(true)
  expect(await phone.urlLauncher.open('HTTPS://tarn.example')).toBe(true)
  // One call in all shows that the refused addresses never reached the page. The address arrives
  // in its normal form, with a small scheme and a slash at the end.
  expect(openAddress.mock.calls).toEqual([['https://tarn.example/']])
})

test('a tap on a notification brings its payload once', async () => {
  const onTap = vi.fn()
  const channel = { channelId: 'c', channelName: '', channelDescription: '', importance: 'max' } as const
  const settings = { ...channel, icon: '', priority: 'max', category: 'alarm', playSound: false } as const
  await phone.notifications.initialize('icon', onTap)
  await phone.notifications.show(1, 'Old', '', settings, 'old')
  // The same id 1 replaces the first notification, so the tap brings 'new'. The first tap uses it
  // up, and the second finds nothing.
  await phone.notifications.show(1, 'New', '', settings, 'new')
  phoneControl.notifications.tap(1)
  phoneControl.notifications.tap(1)
  expect(onTap.mock.calls).toEqual([['new']])
})

test('the device id lasts, and one that was damaged is made anew', () => {
  const folder = mkdtempSync(join(tmpdir(), 'device-'))
  endings.push(() => rmSync(folder, { recursive: true }))
  const id = lastingId(folder)
  expect(id).toMatch(/^[0-9a-f]{16}$/)
  expect(lastingId(folder)).toBe(id)
  // An empty file stands for the damage. The new id must be written back as well, or the next call
  // would make yet another.
  writeFileSync(join(folder, 'device_id'), '')
  const next = lastingId(folder)
  expect(next).toMatch(/^[0-9a-f]{16}$/)
  expect(lastingId(folder)).toBe(next)
})

test('a background task waits for its time and a network; a later one of its name replaces it', async () => {
  const clock = new VirtualClock().install()
  const run = vi.fn(() => true)
  // The mock answers in place of a real run, so `run.mock.calls` holds the names of the tasks
  // whose turn came.
  phoneControl.scheduler.runAnswer.giveBy(run)
  endings.push(
    () => clock.restore(),
    () => phoneControl.scheduler.runAnswer.reset(),
  )
  const register = (taskName: string, initialDelay: number) =>
    phone.scheduler.registerOneOffTask({ uniqueName: 'download', taskName, initialDelay, needsNetwork: true })
  await register('replaced', 5)
  await register('first', 10)
  phoneControl.networkState.report('none')
  // The delay of 'first' is over by now, and only the missing network holds it back. 'replaced'
  // had the same unique name and is gone.
  await clock.advance(20_000)
  expect(run).not.toHaveBeenCalled()
  phoneControl.networkState.report('wifi')
  // No time passes, but what is already due gets its turn. Without this, registering 'cancelled'
  // under the same name could replace 'first' before it ran.
  await clock.advance(0)
  await register('cancelled', 10)
  await phone.scheduler.cancelByUniqueName('download')
  await clock.advance(60_000)
  expect(run.mock.calls).toEqual([['first']])
})

test('a task runs in a thread of its own, which asks the same phone', async () => {
  await phone.scheduler.initialize(dispatcher)
  const { runAnswer, waiting } = phoneControl.scheduler
  phoneControl.battery.levelAnswer.give(42)
  endings.push(() => phoneControl.battery.levelAnswer.reset())
  expect(await runAnswer.ask('asks the phone')).toBe(true)
  // The level given in this thread was read in the task's, and the exception kept its class and
  // code on the way, as its `toString` shows.
  expect(phoneControl.crashReports.customKeys['seen']).toBe(
    '42 PlatformException(no-page, No page is connected)',
  )
  // The task registered this one itself, and it waits in the scheduler of this thread. It is
  // cancelled so that it doesn't stay behind.
  expect(waiting.get('next')?.task.initialDelay).toBe(3600)
  await phone.scheduler.cancelByUniqueName('next')

  await expect(runAnswer.ask('throws')).rejects.toThrow('thrown by the task')
  await expect(runAnswer.ask('exits')).rejects.toThrow(/ended before/)
  await phone.scheduler.registerOneOffTask({ uniqueName: 'x', taskName: 'throws' })
  // Nobody awaits a scheduled task, so its error goes to the failure sink. The thread takes real
  // time, hence the repeated look.
  await vi.waitFor(() => expect(failures).toEqual(['background task throws: thrown by the task']))
})
