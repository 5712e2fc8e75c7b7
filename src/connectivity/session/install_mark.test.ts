/*
 * Starts the application three times over the same documents and preferences and counts the wipes.
 * Each start gets a new `InstallMark`, so only what was stored carries over from one to the next.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { directories } from '#platform/files/files.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { InstallMark, prepareStoredData } from './install_mark.ts'

const app = givenTestApp()
const markName = 'TarnCoreConnection_connectionDataOk'

test.each([
  ['the first start of an installation', () => {}, 1],
  [
    'one after an update from a version that kept the mark elsewhere',
    () => app.preferences.setBool(markName, true),
    0,
  ],
  [
    'one after a write that broke off',
    () => writeFileSync(join(directories.documents, markName), '{"conn'),
    1,
  ],
])('%s: what an earlier installation left is wiped, once', async (_, given, wipes) => {
  await given()
  // The mark is written even when the wipe fails, so the second and third start must not try it
  // again.
  const wipe = vi.fn(async () => {
    throw new Error('no storage')
  })
  for (let start = 0; start < 3; start++) await prepareStoredData(wipe, new InstallMark(app.preferences))
  expect(wipe).toHaveBeenCalledTimes(wipes)
})
