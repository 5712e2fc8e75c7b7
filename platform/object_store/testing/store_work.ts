import { threadFunction } from '../../threads/codec.ts'
import { holdThread } from '../../threads/lifetime.ts'
import { Store } from '../store.ts'
import { Album, libraryModel } from './library_model.ts'

/** Attaches in another thread, puts an album, and leaves. */
export const putAlbum = threadFunction(import.meta.url, 'putAlbum', (directory: string, albumId: string) => {
  const store = Store.attach(directory, libraryModel)
  const album = Object.assign(new Album(), { albumId })
  store.box(Album).put(album)
  store.close()
  return album.id
})

/** A store that nobody holds is closed when its thread's memory is cleaned up. */
let held: Store | undefined

/** Opens and stays open, until its thread ends. */
export const openAndStay = threadFunction(import.meta.url, 'openAndStay', (directory: string) => {
  held = Store.open(directory, libraryModel)
  return held.directory
})

/** Keeps its thread going without doing anything. */
export const stay = threadFunction(import.meta.url, 'stay', () => void holdThread())
