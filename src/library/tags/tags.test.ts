/*
 * Runs the tag manager against a real store in a temporary directory and checks what callers see
 * of it. Rows are put straight into the store or made through the manager, then read back as
 * listings, single tags, notifications or bus events. Where a test has a core, `await using` ends
 * it and removes its directory, so no rows pass to the next test. The last test needs no core, as
 * the expander works on plain objects.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { TagData } from '#src/database/tag_data.ts'
import { bus, type EventHandler } from '#src/events/event_bus.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { TagFilterExpander } from './tag_filter_expander.ts'
import type { TagBrowserSpec } from './tag_manager.ts'

/**
 * Both have the id 'a' and differ only in type, so one removal by id hits both.
 */
const album = { objectType: 'album', objectId: 'a', imageUri: undefined }
const track = { objectType: 'track', objectId: 'a', imageUri: undefined }

test('tags can be made and changed without a connection', async () => {
  await using core = new LibraryTestCore()
  const { tagManager } = core
  const listed = (spec: Partial<TagBrowserSpec> = {}) =>
    tagManager.browseTags({ profileId: 'me', ...spec }).map(({ name }) => name)
  core.store
    .box(TagData)
    .putMany([
      new TagData({ tagId: 'mine', name: 'The Blues', profileId: 'me', creationTime: '2031' }),
      new TagData({ tagId: 'yours', name: 'Yours', profileId: 'you' }),
      new TagData({ tagId: 'ours', name: 'Élan', itemCount: 7 }),
    ])
  tagManager.createTag('Car', { items: [album] })
  // 'Yours' belongs to another profile and is in neither list. 'Élan' has no profile, so it counts
  // as shared and goes with `includeShared: false`.
  expect([listed(), listed({ includeShared: false, ordering: 'dateCreated', isAscending: false })]).toEqual([
    ['The Blues', 'Car', 'Élan'],
    ['The Blues', 'Car'],
  ])

  const ours = tagManager.getTag('ours')
  ours.addItem(album)
  ours.addItems([track, album])
  // The row was stored with a count of 7 and no items. One and then two additions give 3, so the
  // count follows the items, and the album counts twice.
  expect([ours.itemCount, ours.containsItem(track)]).toEqual([3, true])
  ours.removeItem('a')
  ours.changeName('Zest')
  tagManager.getTag('mine').delete()
  expect([listed(), listed({ filter: 'ZE' }), ours.itemCount]).toEqual([['Car', 'Zest'], ['Zest'], 0])
  expect(listed({ filter: 'zé' })).toEqual([])
  expect(() => tagManager.getTag('x')).toThrow('tag with id x not found')

  // Opens the same directory again, so what is listed next can only come from the store.
  await using later = await core.restarted()
  expect(later.tagManager.browseTags({ profileId: 'me' }).map(String)).toEqual([
    expect.stringMatching(/^Tag\[id=53:1:[0-9a-f-]{36}, name=Car, itemCount=1\]$/),
    'Tag[id=ours, name=Zest, itemCount=0]',
  ])
})

test('a page that only counts the entries of a tag leaves them as they are', async () => {
  await using core = new LibraryTestCore()
  core.store.box(TagData).put(new TagData({ tagId: 'x', name: 'Car', items: [album], itemCount: 1 }))
  const ofPage = (name: string) =>
    core.tagManager.getOrCreateTag(new TagData({ tagId: 'x', name, itemCount: 1 }))
  // The page brings no items. An equal name and a new one both have to leave the stored album in
  // place.
  for (const name of ['Car', 'Bus']) expect(ofPage(name)).toMatchObject({ name, items: [album] })
})

test('a tag that the server has no more is deleted for all who show it', async () => {
  await using core = new LibraryTestCore()
  const tags = core.store.box(TagData)
  tags.put(new TagData({ tagId: 'x', name: 'Car' }))
  const tag = core.tagManager.getTag('x')
  const heard: boolean[] = []
  // Notes the state at the moment of the call: the tag must already be deleted when its listeners
  // hear of it.
  tag.addListener(() => heard.push(tag.isDeleted))
  tags.query({ tagId: 'x' }).remove()
  core.tagManager.notifyChanged(['x'])
  expect(heard).toEqual([true])
  expect(() => core.tagManager.getTag('x')).toThrow('not found')
})

test('pages hear of an edit when the server knows it', async () => {
  await using core = new LibraryTestCore()
  const synced = Promise.withResolvers<void>()
  // Replaces the promise that never ends by one that the test resolves itself.
  core.sync = () => synced.promise
  const events: string[] = []
  const listener: EventHandler = ({ type }) => events.push(type)
  bus.addEventHandler('tag.', listener)
  core.tagManager.createTag('Car')
  // Lets waiting work run first; otherwise the empty list would prove nothing.
  await settle()
  expect(events).toEqual([])
  synced.resolve()
  await settle()
  expect(events).toEqual(['tag.event'])
  // The bus is shared by the whole module and outlives the core.
  bus.removeEventHandler('tag.', listener)
})

test('tags cover what the server says, or else what was tagged', () => {
  const item = (objectType: string, objectId: string) => ({ objectType, objectId, imageUri: undefined })
  const tags = [
    {
      items: [item('album', 'not this')],
      expansion: { albumIds: ['a'], artistIds: [], composerIds: ['c'], trackIds: ['t'], compositionIds: [] },
    },
    { items: [item('artist', 'b'), item('album', 'd'), item('track', 't')], expansion: undefined },
  ]
  // The first tag has an expansion, so its own items are passed over. The second has none, and its
  // artist 'b' stands in as a composer.
  expect([...TagFilterExpander.expand(tags, 'composer')]).toEqual(['c', 'b'])
  expect([...TagFilterExpander.expandMany(tags)].sort()).toEqual(['a', 'd', 't'])
  expect(TagFilterExpander.expandMany([]).size).toBe(0)
})
