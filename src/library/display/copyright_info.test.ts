import { expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { CopyrightInfo } from './copyright_info.ts'

test('every notice stands once, and one is of this year', () => {
  const time = new VirtualClock(Date.parse('2031-05-04T12:00:00Z')).install()
  try {
    const notices = CopyrightInfo.copyrightInfo()
    expect([notices.length, new Set(notices.map(({ name }) => name)).size]).toEqual([70, 70])
    expect(notices[2]!.notice).toBe('© 2031 TiVo Corporation')
  } finally {
    time.restore()
  }
})
