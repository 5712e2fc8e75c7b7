// node crash_writer.ts <directory> <round>: three threads write until someone kills the process.
import { writeSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { threadFunction } from '../../threads/codec.ts'
import { Isolate } from '../../threads/isolate.ts'
import { Store } from '../store.ts'
import { Album, Artist, libraryModel } from './library_model.ts'

export const albumsAtOnce = 50

/** One transaction after the other, each an artist with its albums; prints the name of each that has finished. */
const write = threadFunction(import.meta.url, 'write', (directory: string, writer: string) => {
  const store = Store.attach(directory, libraryModel)
  const next = (batch: number): void => {
    const artist = Object.assign(new Artist(), { name: `${writer}${batch}` })
    store.runInTransaction('write', () => {
      for (let index = 0; index < albumsAtOnce; index++) {
        const album = Object.assign(new Album(), { albumId: `${artist.name}/${index}` })
        album.artist.target = artist
        store.box(Album).put(album)
      }
    })
    writeSync(1, `${artist.name}\n`)
    setImmediate(next, batch + 1)
  }
  next(0)
})

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [, , directory, round] = process.argv as [string, string, string, string]
  Store.open(directory, libraryModel)
  write.run(directory, `main ${round}.`)
  await Isolate.spawn(write.with(directory, `first ${round}.`))
  await Isolate.spawn(write.with(directory, `second ${round}.`))
}
