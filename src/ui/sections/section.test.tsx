/*
 * Checks that a section remembers its chosen tab across separate mounts, falls back to the first
 * when that tab isn't there, and turns section ids into automation ids. The steps of the first
 * test build on each other: its one tap stores index 2, which the later mounts with several tabs
 * read, so their order matters.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { coreKey } from '#src/ui/core_scope.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { Section, type SectionTab, sectionPartAutomationId } from './section.tsx'

givenTestApp()

test('a section with tabs shows the one that was chosen last, as long as there is one', async () => {
  const tabsOf = (...names: string[]): SectionTab[] =>
    names.map(name => ({ label: name, automationId: name, child: <Text testID="content">{name}</Text> }))
  // An empty object will do as the core, because remembering a tab only asks whether there is one.
  const sectionOf = (...names: string[]) => (
    <Inherited of={coreKey} value={{} as Core}>
      <Section sectionId="Top" tabs={tabsOf(...names)} />
    </Inherited>
  )
  const shownAmong = (...names: string[]) => {
    const { screen, show } = mountControl(sectionOf(...names))
    return { screen, show, content: () => screen.byId('content').text }
  }
  const { screen, content } = shownAmong('Albums', 'Artists', 'Tracks')
  expect(content()).toBe('Albums')
  await screen.tap('Tracks')
  expect(content()).toBe('Tracks')
  expect(shownAmong('Albums', 'Artists', 'Tracks').content()).toBe('Tracks')
  // Index 2 is out of range for two tabs, so the first is shown. The stored value stays, as only a
  // choice writes it.
  expect(shownAmong('Albums', 'Artists').content()).toBe('Albums')
  expect(shownAmong('Albums').screen.byId('Albums').text).toBe('Albums')
  // With a single tab no index is settled yet. Had 0 been kept here, the three tabs that come
  // later would open on Albums.
  const late = shownAmong('Albums')
  late.show(sectionOf('Albums', 'Artists', 'Tracks'))
  expect(late.content()).toBe('Tracks')
})

// A run of spaces counts as one break, marks at the ends are dropped, and a key that starts with a
// digit gets a word in front.
test.each([
  ['albumRecommendedAlbums', 'section_title_album_recommended_albums'],
  ['Popular  Tracks!', 'section_title_popular_tracks'],
  ['2024 Top', 'section_title_section_2024_top'],
  ['__', 'section_title_section'],
  ['', undefined],
])('the heading of the section %s is found as %s', (sectionId, id) => {
  expect(sectionPartAutomationId('title', sectionId)).toBe(id)
})
