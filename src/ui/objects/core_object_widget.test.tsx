/*
 * Tests the widgets that turn ids into objects: when they show their loading view, what the
 * builder gets, which ids are awaited and when the server is asked again. Each test stores albums
 * in a WatchedCore or lets its API answer, then compares the text on the screen. A VirtualClock is
 * installed for each test, so a wait of a minute takes no real time; time.advance is needed
 * wherever something happens only after a delay.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Core } from '#src/core/core.ts'
import { albumMetadata, TestCore } from '#src/library/objects/testing/test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { CoreObjectsWidget, CoreObjectWidget } from './core_object_widget.tsx'

/**
 * Offers the cache of the test core under a second name. Both names stand for one object, so what
 * is awaited through one can be checked through the other.
 */
class WatchedCore extends TestCore {
  readonly objectCache = this.cache
}

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
// Runs after a failed test too, so the virtual clock doesn't leak into the next one.
afterEach(() => time.restore())

test('views wait for their objects, and follow those alone', async () => {
  const core = new WatchedCore()
  const put = (id: string, title: string) => core.objects.storeObject('album', albumMetadata(id, { title }))
  await put('a', 'A')
  const rendered: string[] = []
  const told: string[][] = []
  // Both widgets stand in one tree: the first shows ids[0] alone, the second the whole list, so
  // the screen's text is one title followed by all of them.
  const Albums = ({ ids }: { ids: string[] }) => (
    <CoreScope core={core as unknown as Core}>
      <CoreObjectWidget
        type="album"
        objectId={ids[0]!}
        loadingBuilder={() => <Text>one…</Text>}
        builder={({ state }) => {
          // Notes the renderings of the single view only, to show later that a change of b leaves
          // it alone.
          rendered.push(state.title)
          return <Text>{state.title}</Text>
        }}
      />
      <CoreObjectsWidget
        type="album"
        objectIds={ids}
        loadingBuilder={() => <Text>list…</Text>}
        builder={albums => <Text>{albums.map(({ state }) => state.title).join('')}</Text>}
        onReceivedObjects={albums => told.push(albums.map(({ id }) => id))}
      />
    </CoreScope>
  )
  // The id a occurs twice on purpose: the list has to give it in both places. As b isn't stored
  // yet, the list waits while the single view has its A.
  const screen = mount(<Albums ids={['a', 'b', 'a']} />)
  // What is in memory is there at once.
  expect(screen.text).toBe('Alist…')
  await settle()
  expect([core.cache.isAwaited('a'), core.cache.isAwaited('b')]).toEqual([false, true])
  await put('b', 'B')
  await time.advance(100)
  // The first A is the single view, and ABA is the list. The receiver was told once, with the
  // repeated id kept.
  expect([screen.text, told]).toEqual(['AABA', [['a', 'b', 'a']]])
  rendered.length = 0
  await put('b', 'b')
  await settle()
  // Only the list shows b, so its text changes to AbA while the builder for a hasn't run again.
  expect([screen.text, rendered]).toEqual(['AAbA', []])

  // Nobody has stored c, so both views wait for it. Once the ids are b and d, c must no longer be
  // awaited, and b is there from before.
  screen.show(<Albums ids={['c', 'b']} />)
  await settle()
  expect([screen.text, core.cache.isAwaited('c')]).toEqual(['one…list…', true])
  screen.show(<Albums ids={['b', 'd']} />)
  await settle()
  expect([screen.text, core.cache.isAwaited('c')]).toEqual(['blist…', false])
  screen.unmount()
  // The object d never came, so unmounting has to end the wait for it.
  expect(core.cache.isAwaited('d')).toBe(false)
})

test('what the server could not give comes when it answers again', async () => {
  // The settings are registered in a scope of their own, which the end of the test removes, so
  // other tests don't find them.
  di.pushNewScope('test')
  di.registerSingleton(PreferencesManager, { browseSettings: {} } as PreferencesManager)
  const answering = new Subject<ServerAnswering>()
  const core = new WatchedCore()
  let asked = 0
  // Read anew at each call, so the test can turn the failure into an answer by setting this
  // variable.
  let answer: object = { error: new Error('unreachable') }
  const getMetadataObject = async () => {
    asked++
    return answer
  }
  Object.assign(core.api, { getMetadataObject })
  Object.assign(core.connectivity, { serverAnsweringChanges: answering })
  const screen = mount(
    <CoreScope core={core as unknown as Core}>
      <CoreObjectWidget
        type="album"
        objectId="a"
        fetchOnDemand
        builder={({ state }) => <Text>{state.title}</Text>}
      />
    </CoreScope>,
  )
  await settle()
  // A failure doesn't end the wait: after its one question the widget listens for the server to
  // answer again.
  expect([asked, answering.observed]).toEqual([1, true])
  // A single answer may have been lost.
  await time.advance(60_000)
  expect(asked).toBe(2)
  answering.next('no')
  answer = { data: albumMetadata('a', { title: 'A' }) }
  answering.next('well')
  await time.advance(100)
  // The two signals together cost a single question, the third, and it found the album. With the
  // object there, the subscription is given up.
  expect([screen.text, asked, answering.observed]).toEqual(['A', 3, false])
  screen.unmount()
  await di.popScopesTill('test')
})

test('a view of many objects is built anew at once for one of them, and once for all that an answer tells of', async () => {
  const core = new WatchedCore()
  const ids = Array.from({ length: 300 }, (_, index) => `album ${index}`)
  const put = (id: string, title: string) => core.objects.storeObject('album', albumMetadata(id, { title }))
  for (const id of ids) await put(id, 'old')
  let count = 0
  const screen = mount(
    <CoreScope core={core as unknown as Core}>
      <CoreObjectsWidget
        type="album"
        objectIds={ids}
        builder={albums => {
          count++
          return <Text>{`${albums[0]!.state.title} ${albums.at(-1)!.state.title}`}</Text>
        }}
      />
    </CoreScope>,
  )
  await settle()
  await put(ids[0]!, 'tapped')
  await settle()
  // Checked after settle alone, before the clock is moved on by 100: a single change has to show
  // at once.
  expect(screen.text).toBe('tapped old')
  // Lets a delay from the single change run out, so the count covers only the 300 that follow.
  await time.advance(100)
  count = 0
  for (const id of ids) await put(id, 'new')
  await time.advance(100)
  expect(screen.text).toBe('new new')
  // The 300 changes have to be gathered into a few renderings; one for each would make this 300.
  expect(count).toBeLessThan(5)
  screen.unmount()
})
