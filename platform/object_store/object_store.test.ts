import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { anyOf, contains } from './conditions.ts'
import { Store } from './store.ts'
import { Album, libraryModel } from './testing/library_model.ts'

let directory: string
let store: Store

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'store-'))
  store = Store.open(directory, libraryModel)
})

afterEach(() => {
  store.close()
  rmSync(directory, { recursive: true })
})

test('a record comes back as it was put', () => {
  const album = new Album()
  album.albumId = 'a1'
  album.title = 'Löwenherz'
  const id = store.box(Album).put(album)
  expect(id).toBe(album.id)
  expect(store.box(Album).get(id)).toEqual(album)
  expect(
    store
      .box(Album)
      .query(anyOf({ title: contains('LÖW') }, { year: 3 }))
      .count(),
  ).toBe(1)
})
