/*
 * Checks, with the English texts loaded, that the overheating notice ends up among the phone's
 * shown notifications, with the heat as title and the pause as body.
 */
import { expect, test } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { tellOfOverheating } from './overheating_notice.ts'

test('a phone that is too hot says so first, then what follows from it', async () => {
  S.load(new Locale('en'))
  await tellOfOverheating()
  const [notice] = phoneControl.notifications.shown.values()
  expect(notice).toMatchObject({ title: 'Phone is too hot', body: 'Downloads paused' })
})
