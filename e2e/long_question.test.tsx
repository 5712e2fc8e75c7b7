/*
 * Asks to delete something with a short name and then with a very long one, and answers both
 * times. The gallery's page runs in the test's own process, so its callback can leave the answer
 * in a variable that the test polls.
 */
import { expect, test } from 'vitest'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { deleteWithPrompt } from '#src/ui/prompts/rename_and_delete.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import { GalleryVisit } from './gallery_visit.ts'

/**
 * The long one has 31 characters a hundred times, 3,100 in all.
 */
const names = { short: 'Sunday Breakfast', long: 'Songs for a Very Long Way Home '.repeat(100) }
let removed = ''

function Questions() {
  const context = useViewContext()
  return Object.entries(names).map(([id, name]) => (
    <Pressable
      key={id}
      testID={id}
      style={{ height: 80 }}
      onPress={() => {
        const remove = () => {
          removed = id
        }
        void deleteWithPrompt(context, { title: 'Delete playlist', name, remove })
      }}
    />
  ))
}

const visit = new GalleryVisit(routedPages('questions', () => <Questions />))

test('however long a name, the question about it can be answered', async () => {
  await visit.open('questions')
  for (const name of ['short', 'long']) {
    await visit.id(name).click()
    const button = await visit.restingBox(visit.id('prompt_confirm'))
    // 844 is the height of the window that the visit opens, so the button's lower edge has to lie
    // within it.
    expect(button.y + button.height).toBeLessThan(844)
    await visit.id('prompt_confirm').click()
    await expect.poll(() => removed).toBe(name)
    // The next round must not find this sheet's button, or have its tap caught by the sheet.
    await visit.id('sheet').waitFor({ state: 'detached' })
  }
})
