import { readdir, statfs } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { Answer } from '../answer.ts'
import { directories } from '../files/files.ts'
import { phoneHome } from '../phone_home.ts'

const bytesPerMegabyte = 1_048_576

export interface Disk {
  /** Free space of the application's storage in megabytes, with fractions; none when the phone can't tell. */
  freeSpace(): Promise<number | undefined>
  totalSpace(): Promise<number | undefined>
  /** Free space of the volume that holds `path`. Fails when nothing is there. */
  freeSpaceAt(path: string): Promise<number | undefined>
  totalSpaceAt(path: string): Promise<number | undefined>
  /** As the user knows the card that holds `path`; none for the phone's own storage. */
  volumeName(path: string): Promise<string | undefined>
  /** The application's directories on storages that others can read too: first the built-in one, then those on cards. */
  externalDirectories(): Promise<readonly string[]>
}

/** Each directory here is a card in the phone. */
const cardsDirectory = () => join(phoneHome(), 'cards')

async function insertedCards(): Promise<string[]> {
  const entries = await readdir(cardsDirectory(), { withFileTypes: true }).catch(() => [])
  return entries.filter(entry => entry.isDirectory()).map(({ name }) => join(cardsDirectory(), name))
}

async function megabytes(path: string, of: 'bavail' | 'blocks'): Promise<number> {
  const volume = await statfs(path)
  return (volume[of] * volume.bsize) / bytesPerMegabyte
}

export class DiskStandIn implements Disk {
  readonly freeSpaceAnswer = new Answer<[], number | undefined>('disk.freeSpace', () =>
    megabytes(phoneHome(), 'bavail'),
  )
  readonly totalSpaceAnswer = new Answer<[], number | undefined>('disk.totalSpace', () =>
    megabytes(phoneHome(), 'blocks'),
  )
  readonly freeSpaceAtAnswer = new Answer<[path: string], number | undefined>('disk.freeSpaceAt', path =>
    megabytes(path, 'bavail'),
  )
  readonly totalSpaceAtAnswer = new Answer<[path: string], number | undefined>('disk.totalSpaceAt', path =>
    megabytes(path, 'blocks'),
  )
  readonly volumeNameAnswer = new Answer<[path: string], string | undefined>('disk.volumeName', path => {
    const [first = ''] = relative(cardsDirectory(), path).split(sep)
    return first === '' || first === '..' ? undefined : first
  })
  readonly externalDirectoriesAnswer = new Answer<[], readonly string[]>(
    'disk.externalDirectories',
    async () => [directories.external ?? '', ...(await insertedCards())],
  )
  readonly freeSpace = this.freeSpaceAnswer.ask
  readonly totalSpace = this.totalSpaceAnswer.ask
  readonly freeSpaceAt = this.freeSpaceAtAnswer.ask
  readonly totalSpaceAt = this.totalSpaceAtAnswer.ask
  readonly volumeName = this.volumeNameAnswer.ask
  readonly externalDirectories = this.externalDirectoriesAnswer.ask
}
