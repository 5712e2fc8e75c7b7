import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Core } from '#src/core/core.ts'
import { albumMetadata, TestCore } from '#src/library/objects/testing/test_core.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { CoreObjectsWidget, CoreObjectWidget } from './core_object_widget.tsx'

class WatchedCore extends TestCore {
  readonly objectCache = this.cache
}

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('views wait for their objects, and follow those alone', async () => {
  const core = new WatchedCore()
  const put = (id: string, title: string) => core.objects.storeObject('album', albumMetadata(id, { title }))
  await put('a', 'A')
  const rendered: string[] = []
  const told: string[][] = []
  const Albums = ({ ids }: { ids: string[] }) => (
    <CoreScope core={core as unknown as Core}>
      <CoreObjectWidget
        type="album"
        objectId={ids[0]!}
        loadingBuilder={() => <Text>one…</Text>}
        builder={({ state }) => {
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
  const screen = mount(<Albums ids={['a', 'b', 'a']} />)
  // What is in memory is there at once.
  expect(screen.text).toBe('Alist…')
  await settle()
  expect([core.cache.isAwaited('a'), core.cache.isAwaited('b')]).toEqual([false, true])
  await put('b', 'B')
  await time.advance(100)
  expect([screen.text, told]).toEqual(['AABA', [['a', 'b', 'a']]])
  rendered.length = 0
  await put('b', 'b')
  await settle()
  expect([screen.text, rendered]).toEqual(['AAbA', []])

  screen.show(<Albums ids={['c', 'b']} />)
  await settle()
  expect([screen.text, core.cache.isAwaited('c')]).toEqual(['one…list…', true])
  screen.show(<Albums ids={['b', 'd']} />)
  await settle()
  expect([screen.text, core.cache.isAwaited('c')]).toEqual(['blist…', false])
  screen.unmount()
  expect(core.cache.isAwaited('d')).toBe(false)
})
