import { statfs } from 'node:fs/promises'
import { Answer } from '../answer.ts'
import { phoneHome } from '../phone_home.ts'

const bytesPerMegabyte = 1_048_576

export interface Disk {
  /** Free space of the application's storage in megabytes, with fractions; none when the phone can't tell. */
  freeSpace(): Promise<number | undefined>
  totalSpace(): Promise<number | undefined>
  /** Free space of the volume that holds `path`. Fails when nothing is there. */
  freeSpaceAt(path: string): Promise<number | undefined>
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
  readonly freeSpace = this.freeSpaceAnswer.ask
  readonly totalSpace = this.totalSpaceAnswer.ask
  readonly freeSpaceAt = this.freeSpaceAtAnswer.ask
}
