/*
 * Writes one intact and one malformed record straight into the store and reads both back through
 * the repo.
 */
import { expect, onTestFinished, test } from 'vitest'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { MetadataRepo } from './metadata_repo.ts'

// A playlist with such a track must play all others.
test('stored metadata that cannot be read counts as none', async () => {
  using temporary = temporaryStore()
  const repo = new MetadataRepo()
  await repo.start(temporary.store.directory)
  // Registered before the expectations, so the repo is terminated even when one of them fails.
  onTestFinished(() => repo.terminate())
  // As a synchronisation stores what the server says.
  temporary.store
    .box(CoreObjectState)
    .putMany([
      new CoreObjectState({ objectId: 'good', metadata: { ...trackMetadata('good') } }),
      new CoreObjectState({ objectId: 'odd', metadata: { trackId: 'odd', title: null } }),
    ])
  // Shows that the repo sees what was stored by another handle, so undefined for the other record
  // means unreadable and not absent.
  expect(await repo.getMetadataObject('track', 'good')).toMatchObject({ trackId: 'good' })
  expect(await repo.getMetadataObject('track', 'odd')).toBeUndefined()
})
