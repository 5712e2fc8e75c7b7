/*
 * Plays an album and then shows its library's covers while the phone's process can't write a byte
 * to any file. The limit is set on the running process, once the arrival is over.
 */
import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

test.runIf(process.platform === 'linux')(
  'where nothing more can be written, albums are heard and new covers shown',
  async () => {
    await visit.arrive()
    const phone = await visit.phone.run(() => process.pid)
    execFileSync('prlimit', [`--pid=${phone}`, '--fsize=0'])
    const [first, second] = await visit.playAlbum()
    await visit.untilHeard(first)
    await visit.phone.run(({ transport }) => transport.next())
    await visit.untilHeard(second)

    // Being a set, it equals [200] only if at least one picture was answered and none with another
    // status.
    const answers = new Set<number>()
    visit.page.on('response', answer => {
      if (answer.url().includes('/images/')) answers.add(answer.status())
    })
    await visit.tap('my_music')
    await visit.tap('library_tile_albums')
    await visit.page.getByTestId('album_row').last().waitFor()
    await expect.poll(() => [...answers]).toEqual([200])
  },
)
