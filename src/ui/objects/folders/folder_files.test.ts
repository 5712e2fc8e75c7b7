/*
 * Tests two things around folders of the server's storage: the mark that FolderMarkState derives
 * from server data and waiting edits, and the opening of files that lie beside the music. The
 * first delivers edits through a test core; the second puts a fake API into the service locator
 * and records what the phone's file opener is given.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { Readable } from 'node:stream'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { FolderData } from '#src/records/folder_records.ts'
import { API } from '#src/server_api/api.ts'
import { FolderMarkState } from './folder_mark_state.ts'
import { openAuxFile } from './opened_aux_file.ts'

givenTestApp()
let core: LibraryTestCore
beforeEach(() => {
  core = new LibraryTestCore()
})
afterEach(() => core[Symbol.asyncDispose]())

const location = { locationId: 'l', relativePath: 'Jazz/"Blue"' }
const dataOf = (fields: object) => FolderData.parse(fields)

test('a folder goes from nothing to favourite to banned and back, faster than the server hears of it', () => {
  const state = new FolderMarkState(core, location, dataOf({}))
  // The turns are not awaited, so each must build on the edits of the one before it. The five
  // edits made here come down to the two that are delivered below.
  const seen = [1, 2, 3, 4].map(() => {
    void state.turn()
    return state.mark
  })
  expect(seen).toEqual(['favorite', 'banned', 'none', 'favorite'])
  // Another page finds the edits that wait, but not those of other folders.
  const markOf = (relativePath: string) =>
    new FolderMarkState(core, { ...location, relativePath }, dataOf({ isBanned: true })).mark
  expect([markOf(location.relativePath), markOf('Jazz')]).toEqual(['favorite', 'banned'])
  // Once it has them, what the server says holds.
  expect(core.deliver()).toMatchObject([{ isFavorite: true }, { isBanned: false }])
  // These data equal the first ones, so they count as no news and the user's own mark stays.
  state.follow(dataOf({}))
  expect(state.mark).toBe('favorite')
  state.follow(dataOf({ isBanned: true }))
  expect(state.mark).toBe('banned')
})

test('a file beside the music is fetched anew for each time that it is opened, and only opened whole', async () => {
  const opened: string[] = []
  phoneControl.fileOpener.answer.giveBy(
    async path => void opened.push(`${basename(path)}: ${readFileSync(path)}`),
  )
  const server = { getFile: async () => Readable.from([]) }
  di.registerSingleton(API, server as unknown as API)
  const open = (fileName: string, bytes: Readable) => {
    server.getFile = async () => bytes
    return openAuxFile({ fileName, fileKey: 'k', locationId: '../l' })
  }
  // Parent steps in the file name and the location id must not reach the path: both end up in the
  // plain name 'l-booklet.pdf'.
  await open('../../booklet.pdf', Readable.from(['long', ' text']))
  await open('booklet.pdf', Readable.from(['short']))
  expect(opened).toEqual(['l-booklet.pdf: long text', 'l-booklet.pdf: short'])
  const broken = Readable.from(
    (async function* () {
      yield 'half'
      throw new Error('The server has gone')
    })(),
  )
  await open('booklet.pdf', broken)
  expect(opened).toHaveLength(2)
  // The directory must exist and be empty, so neither the half file nor the earlier copy is left.
  // A missing directory would give false and fail as well.
  expect(existsSync(directories.external!) && readdirSync(directories.external!)).toEqual([])
})
