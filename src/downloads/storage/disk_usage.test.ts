/*
 * Checks the storage helpers against a controlled phone, real files in the documents directory and
 * a clock that the tests move themselves. Sizes, intervals and failures are chosen so that the
 * expected numbers show which rule was applied.
 */
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DiskUsage } from './disk_usage.ts'
import { DownloadSizeEstimationHelper } from './download_size_estimation_helper.ts'
import { FreeDiskSpaceNotifier } from './free_disk_space_notifier.ts'
import { StorageUtility } from './storage_utility.ts'

const app = givenTestApp()

test('free space comes in bytes, and is 0 when the phone can not tell', async () => {
  // The phone answers in megabytes: 1.5 × 1,048,576 = 1,572,864.
  phoneControl.disk.freeSpaceAnswer.give(1.5)
  expect(await DiskUsage.getFreeDiskSpace()).toBe(1_572_864)
  phoneControl.disk.freeSpaceAnswer.give(undefined)
  expect(await DiskUsage.getFreeDiskSpace()).toBe(0)
  phoneControl.disk.freeSpaceAnswer.reset()
})

test('a directory is as large as all files below it', async () => {
  const media = join(directories.documents, 'media')
  mkdirSync(join(media, 'deep', 'er'), { recursive: true })
  // 25 files of 4 bytes make the 100 B below, spread over two levels. They outnumber the 10 that
  // are measured in parallel, so places must be filled again.
  for (let file = 0; file < 25; file++)
    writeFileSync(join(media, file % 2 ? 'deep/er' : '', `${file}`), 'four')
  // Were the link followed, the sum would be 104 B.
  symlinkSync(join(media, '0'), join(media, 'link'))
  const usage = await DiskUsage.getDiskUsage(
    media,
    async () => 1024,
    async () => 2 ** 30,
  )
  expect(String(usage)).toBe('DiskUsage{totalDiskSize: 1 GB, freeDiskSpace: 1 KB, appUsedSpace: 100 B}')
  expect(await DiskUsage.directorySize(join(media, 'missing'))).toBe(0)
})

test('the free space is followed, whatever a single reading does', async () => {
  // Only changes are heard: the repeated 1 and the failure stay silent, and the 2 shows that
  // reading goes on after a failure.
  const readings = [() => 1, () => 1, () => Promise.reject(new Error('no')), () => 2]
  const notifier = new FreeDiskSpaceNotifier(async () => readings.shift()!())
  const heard: unknown[] = []
  notifier.addListener(() => heard.push(notifier.value))
  await notifier.firstRead
  await app.time.advance(15_000)
  notifier.dispose()
  expect([heard, app.time.pendingTimers]).toEqual([[1, 2], 0])
})

test('a file for a moment is made in the general storage, and an existing one is kept', async () => {
  const path = await StorageUtility.createTempFile('scratch')
  writeFileSync(path!, 'kept')
  expect(await StorageUtility.createTempFile('scratch')).toBe(path)
  rmSync(path!)
  // A directory now holds the name, so no file can be made there.
  mkdirSync(path!)
  expect(await StorageUtility.createTempFile('scratch')).toBeUndefined()
})

test('the server is asked for the size of music again after five minutes', async () => {
  const preferences = { downloadSizeEstimation: {} }
  let answers = 0
  const helper = new DownloadSizeEstimationHelper({
    preferences,
    selectedProfileId: async () => 'profile',
    async fetchEstimation() {
      if (++answers === 3) throw new Error('no')
      return { lossy: answers * 1000 }
    },
  })
  const estimates = []
  // These are steps, so the calls come at 0, 300, 301 and 602 seconds. At exactly 300 the first
  // answer still holds; at 301 a second is fetched. The third fetch, at 602, fails and leaves 2000
  // standing.
  for (const seconds of [0, 300, 1, 301]) {
    await app.time.advance(seconds * 1000)
    estimates.push(await helper.getEstimatedBytesPerSecond('lossy'))
  }
  expect(estimates).toEqual([1000, 1000, 2000, 2000])
  // The count is taken before the call for a quality that the answers lack, which gives 0.
  expect([answers, await helper.getEstimatedBytesPerSecond('cd')]).toEqual([3, 0])
})
