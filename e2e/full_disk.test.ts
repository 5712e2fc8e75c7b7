import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

test.runIf(process.platform === 'linux')(
  'where nothing more can be written, albums are heard and covers shown',
  async () => {
    await visit.arrive()
    const phone = await visit.phone.run(() => process.pid)
    execFileSync('prlimit', [`--pid=${phone}`, '--fsize=0'])
    const [first, second] = await visit.playAlbum()
    await visit.untilHeard(first)
    await visit.phone.run(({ transport }) => transport.next())
    await visit.untilHeard(second)
    const cover = visit.page.waitForResponse(/\/images\//)
    await visit.page.getByText('Thank You, Gerald').first().click()
    expect((await cover).status()).toBe(200)
  },
)
