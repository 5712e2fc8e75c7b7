/*
 * Checks that a wait which ends while another dialog lies over it takes only itself away.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import { showModalWaitIndication } from './modal_wait_indication.tsx'

test('a wait that ends beneath a message goes, and the message stays', async () => {
  const { screen, navigator } = mountOnNavigator(undefined)
  const matching = Promise.withResolvers<void>()
  void showModalWaitIndication(navigator.context, matching.promise, () => <Text>Matching tracks</Text>)
  void showDialog(navigator.context, () => <Text>News from the maker</Text>)
  await settle()
  // By now both dialogs are up, the message on top, so the wait must leave from beneath it.
  matching.resolve()
  await settle()
  expect(screen.text).toBe('News from the maker')
})
