/*
 * Checks the order, prefixes and failures of the event bus, then the joining of download events on
 * the shared bus under a virtual clock. Handlers run in microtasks, so the tests settle before
 * they look at what was heard.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import {
  DownloadableItemChangeEventDispatcher,
  DownloadQueueChangeEventDispatcher,
} from './download_event_dispatchers.ts'
import { bus, Event, EventBus } from './event_bus.ts'
import type { DownloadableItemsChangeEvent } from './events.ts'

test('an event reaches every handler of a prefix of its name, later and in order', async () => {
  const bus = new EventBus()
  const heard: string[] = []
  const family = () => heard.push('family')
  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  bus.addEventHandler('ConnectionEvent.', async () => {
    // Runs after emit has queued all handlers, so "everything" still hears the first event but not
    // the second.
    bus.removeEventHandler('', everything)
    throw new Error('no')
  })
  const everything = () => heard.push('everything')
  bus.addEventHandler('ConnectionEvent.', family)
  bus.addEventHandler('ConnectionEvent.', family)
  bus.addEventHandler('ConnectionEvent.loggedIn', () => heard.push('logged in'))
  bus.addEventHandler('', everything)
  // Takes away one of the two registrations, so "family" is heard once for each event.
  bus.removeEventHandler('ConnectionEvent.', family)

  bus.emit(new Event('ConnectionEvent.online'))
  expect(heard).toEqual([])
  await settle()
  expect(heard).toEqual(['family', 'everything'])
  // The first handler's failure is reported and doesn't keep the later ones from running.
  expect(failures).toEqual(['handler of the event ConnectionEvent.online'])

  bus.emit(new Event('ConnectionEvent.loggedIn'))
  await settle()
  expect(heard.slice(2)).toEqual(['family', 'logged in'])
  setFailureSink(undefined)
})

const time = new VirtualClock()
// The void matters: vitest would take a returned function for a clean-up.
beforeEach(() => void time.install())
afterEach(() => time.restore())

test('downloads tell of a burst of changes once, naming each item once', async () => {
  const heard: string[] = []
  const onItems = ({ payload }: DownloadableItemsChangeEvent) =>
    heard.push(payload.objectIds.map(({ objectId }) => objectId).join())
  const onQueue = () => heard.push('queue')
  bus.addEventHandler('downloadable.items.change', onItems)
  bus.addEventHandler('download.queue.change', onQueue)
  const id = (objectId: string) => ({ objectId, objectType: 'album' })
  const items = new DownloadableItemChangeEventDispatcher()
  const queue = new DownloadQueueChangeEventDispatcher()
  items.notifyItemsChange([id('a'), id('b')])
  for (let times = 0; times < 10; times++) queue.notifyQueueChange()
  await time.advance(60)
  items.notifyItemsChange([id('b'), id('c')])
  items.notifyItemChange(id('a'))
  expect(heard).toEqual([])
  // 60 and 40 make 100 ms since the first notice, so the later notices haven't restarted the wait.
  await time.advance(40)
  await settle()
  expect(heard).toEqual(['a,b,c', 'queue'])
  // An empty list must stay silent, so only the queue is heard afterwards.
  items.notifyItemsChange([])
  await time.advance(50)
  queue.notifyQueueChange()
  await time.advance(100)
  expect(heard.slice(2)).toEqual(['queue'])
  // The bus outlives the test, so its handlers have to be removed.
  bus.removeEventHandler('downloadable.items.change', onItems)
  bus.removeEventHandler('download.queue.change', onQueue)
})
