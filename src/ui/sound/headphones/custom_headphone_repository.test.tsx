/*
 * Opens the address dialog on a bare page, types one text after another and notes for which of
 * them the confirm button is enabled. The page exists only to provide a view context.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CommonHeadphoneBehaviors } from './custom_headphone_repository.tsx'

test('only what can be the address of a site is taken, as it was typed', async () => {
  let context!: ViewContext
  const Page = () => {
    context = useViewContext()
    return <View ref={context.ref} />
  }
  const screen = mountPage(<Page />)
  const asked = CommonHeadphoneBehaviors.getCustomHeadphoneRepoUrl(context)
  await settle()
  const accepted: string[] = []
  for (const text of ['', 'curves', '12', 'curves..org', 'https://curves', 'curves.org/eq']) {
    await screen.type('string_input', text)
    if (!screen.byId('string_input_confirm').props.disabled) accepted.push(text)
  }
  expect(accepted).toEqual(['curves.org/eq'])
  // The accepted text was typed last, so it is still in the field; it comes back without a scheme.
  await screen.tap('string_input_confirm')
  expect(await asked).toBe('curves.org/eq')
  screen.unmount()
})
