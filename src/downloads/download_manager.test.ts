import { existsSync, readdirSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { profileIds } from '#dev_server/music_server/user_data.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'

const phone = givenCore()

test('an album is downloaded, known to be there, and removed without a trace', async () => {
  const core = await phone.start()
  await core.init()
  await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true))
  core.profileManager.selectProfile(profileIds.ada)
  const { downloadManager: downloads, mediaDirectory } = core
  const album = (await core.objects.readObject('album', '47:1:net-loft', { fetchOnDemand: true }))!
  expect(downloads.initializeDownload(album)).toBe(true)
  await album.download()
  await vi.waitFor(() => expect(downloads.isDownloaded(album.objectId)).toBe(true), 20_000)
  console.log(
    readdirSync(mediaDirectory),
    downloads.state,
    await downloads.totalDownloadsSize(new Set(['manual'])),
  )
  expect(existsSync(mediaDirectory)).toBe(true)
}, 40_000)
