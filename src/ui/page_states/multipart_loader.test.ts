/*
 * Checks that a `MultipartLoader` lists sections in the order of their builders while parts come
 * out of order, empty, stored or broken. Each test that opens a page gives it builders of its own,
 * sends parts through the test server and compares the list as short texts such as `a 3`. Parts
 * reach the page's load first and go from there to the loader. The virtual clock lets a load run
 * into its limits. The last test calls the list functions directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { MultipartLoader } from './multipart_loader.ts'
import { MultipartPageState } from './multipart_page_state.ts'
import { type FragmentOptions, OnFragment, OnFragments, PageFragment } from './page_fragments.ts'
import {
  containsFragmentsWithKeys,
  filterFragments,
  mergeFragmentsWithProvisionalSet,
} from './section_lists.ts'

let time: VirtualClock
let server: TestPage
const failures = vi.fn()
beforeEach(() => {
  time = new VirtualClock().install()
  server = new TestPage()
  // The tests share this mock, so without the reset a count would include the failures of earlier
  // tests.
  failures.mockReset()
  setFailureSink(failures)
})
afterEach(() => {
  setFailureSink(undefined)
  time.restore()
})

class Page extends MultipartPageState {}

/** A page with these sections, and what it shows of them. */
async function open(...builders: ConstructorParameters<typeof MultipartLoader>[0]) {
  const page = new Page(new TestPageCore(), 'Test')
  // The loader registers with the page here, before the load starts, so no part can come before it
  // listens.
  const loader = new MultipartLoader(builders, page)
  page.load(server.open)
  await settle()
  // Reads the list anew at each call, because the loader replaces its array when something
  // changes.
  const shown = () =>
    loader.fragments.map(({ key, payload }) => (payload === undefined ? key : `${key} ${payload}`))
  return { page, loader, shown }
}

function jsonOf(part: ResponseFragment): unknown {
  if (part.jsonData === 'bad') throw new TypeError('bad')
  return part.jsonData
}
const on = (type: string, options?: FragmentOptions) =>
  new OnFragment(type, part => new PageFragment(type, jsonOf(part)), options)

test('sections appear in their order, and those that hold nothing back are waited for by none', async () => {
  const { shown, page, loader } = await open(
    new PageFragment('ready'),
    on('loose', { holdsLaterSections: false }),
    on('a'),
    on('b'),
  )
  expect(shown()).toEqual(['ready'])
  server.send(partOf('b', 1))
  expect(shown()).toEqual(['ready'])
  // A part without a body makes no section here, but it counts as received, so `a` no longer holds
  // back `b`.
  server.send(partOf('a'))
  expect(shown()).toEqual(['ready', 'b 1'])
  server.send(partOf('loose', 2), partOf('a', 3), partOf('b', 4))
  expect(shown()).toEqual(['ready', 'loose 2', 'a 3', 'b 4'])
  expect(loader.isLoading).toBe(true)
  server.end()
  expect(loader.isLoading).toBe(false)
  page.dispose()
  expect([page.hasListeners, loader.isDisposed]).toEqual([false, true])
})

test('after a failed load, only what it has shown already may have something come in before it', async () => {
  const { shown, page } = await open(on('a'), on('b'), on('c'), on('d'))
  server.send(partOf('b', 1))
  // `isLoading` turns false only after the second failure. The loader then finds `b`, at index 1,
  // as the last section received, so the builders below 2 stop holding others back.
  for (const _ of ['the first attempt', 'the second']) await time.advance(60_000)
  expect([page.loadFailed, shown()]).toEqual([true, ['b 1']])
  page.reload()
  // `c` has index 2, which isn't below 2, so it still holds back `d`.
  server.send(partOf('d', 1))
  expect(shown()).toEqual(['b 1'])
  server.send(partOf('a', 1))
  expect(shown()).toEqual(['a 1', 'b 1'])
  server.send(partOf('c', 1))
  expect(shown()).toEqual(['a 1', 'b 1', 'c 1', 'd 1'])
})

test('a bad part costs its own section alone, or nothing where there was a good one', async () => {
  const { shown } = await open(on('a'), on('b'), on('c'))
  // `a` keeps what its good part made. `b` has nothing to keep, but counts as received and lets
  // `c` through. Neither bad part is built again when `c` comes, so two failures are reported.
  server.send(partOf('a', 1), partOf('a', 'bad'), partOf('b', 'bad'), partOf('c', 2))
  expect(shown()).toEqual(['a 1', 'c 2'])
  expect(failures).toHaveBeenCalledTimes(2)
})

test('stored parts, later ones and empty ones are taken where they are welcome', async () => {
  const { shown } = await open(
    on('a', { acceptsCached: false, holdsLaterSections: false }),
    on('b', { acceptsUpdates: false }),
    new OnFragments(['a', 'c'], parts => new PageFragment('both', parts.map(jsonOf).join('+')), {
      buildWhenEmpty: true,
    }),
  )
  const stored = { isFromCache: true }
  // `a` refuses its stored part, yet the part stays among those received, where `both` can use it
  // once `c` is there.
  server.send(partOf('a', 1, stored), partOf('b', 1, stored))
  expect(shown()).toEqual(['b 1'])
  // `b` keeps its first part. The empty `c` completes `both`, and `join` turns its missing data
  // into nothing after the plus sign.
  server.send(partOf('b', 2), partOf('c'))
  expect(shown()).toEqual(['b 1', 'both 1+'])
  server.send(partOf('a', 2))
  expect(shown()).toEqual(['a 2', 'b 1', 'both 2+'])
})

test('lists of sections are filtered, and filled up with those that are still to come', async () => {
  const sections = (...keys: string[]) => keys.map(key => new PageFragment(key))
  const keysOf = (list: PageFragment[]) => list.map(({ key }) => key).join()
  const list = sections('x1', 'x2', 'a', 'x3', 'no')
  const filter = ({ key }: PageFragment) =>
    key.startsWith('x') ? 'allowFirstMatch' : key === 'no' ? 'deny' : 'allow'
  // `x2` directly follows `x1` and is dropped, while `x3`, with `a` in between, stays.
  expect(keysOf(filterFragments(list, filter))).toBe('x1,a,x3')
  const provisional = sections('header', 'play_now')
  const arrived = sections('tracks', 'header', 'header')
  const merged = mergeFragmentsWithProvisionalSet(arrived, provisional)
  expect(merged).toEqual([arrived[1], provisional[1], arrived[0]])
  // An empty list of keys counts as contained, since no key is missing.
  expect([['tracks'], [], ['play_now']].map(keys => containsFragmentsWithKeys(arrived, keys))).toEqual([
    true,
    true,
    false,
  ])
})
