/*
 * Checks which tab a page shows after its tabs change, its views are given up, or the row of tabs
 * is hidden. The builders read variables outside them, so a test changes these and then rebuilds
 * the route.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { Route } from '#toolkit/views/navigator.tsx'
import { FixedTabbedSection } from './fixed_tabbed_section.tsx'

test('a page shows the tab that was chosen, also when it is built anew; other tabs begin with the first', async () => {
  let ids = ['albums', 'tracks', 'works']
  const selected: number[] = []
  const build = () => (
    <FixedTabbedSection
      tabs={ids.map(id => ({
        title: id,
        storageId: id,
        content: <Text testID="content">{`All ${id}`}</Text>,
      }))}
      initialTabIndex={1}
      onTabSelected={index => selected.push(index)}
    />
  )
  const { screen, navigator } = mountOnNavigator(undefined)
  const shown = () => screen.allById('content').map(({ text }) => text)
  const page = new Route({ build })
  void navigator.push(page)
  await settle()
  expect(shown()).toEqual(['All tracks'])
  await screen.tap('works')

  ids = ['works', 'albums']
  page.rebuild()
  await settle()
  // Going from three tabs to two drops the choice of `works`, and the initial index 1 now means
  // `albums`. The callback hears each change of index: 1, 2, 1.
  expect([shown(), selected]).toEqual([['All albums'], [1, 2, 1]])
  await screen.tap('works')

  // Others cover it, and its views are given up.
  page.maintainState = false
  void navigator.push(new Route({ build: () => undefined }))
  await settle()
  expect(shown()).toEqual([])
  // `works` is remembered by its id but isn't there, so index 1 is clamped to 0. A revived choice
  // outlasts a change in the number of tabs, so it is found again once `works` is back.
  ids = ['albums']
  navigator.pop()
  await settle()
  expect(shown()).toEqual(['All albums'])
  ids = ['albums', 'works']
  page.rebuild()
  await settle()
  expect(shown()).toEqual(['All works'])
  screen.unmount()
})

test('without tabs to choose from, a page shows the first one, and the chosen one once there are tabs again', async () => {
  let showTabSelectionArea = true
  const page = new Route({
    build: () => (
      <FixedTabbedSection
        tabs={['overview', 'info'].map(id => ({
          title: id,
          storageId: id,
          content: <Text testID="content">{id}</Text>,
        }))}
        showTabSelectionArea={showTabSelectionArea}
      />
    ),
  })
  const { screen, navigator } = mountOnNavigator(undefined)
  void navigator.push(page)
  await settle()
  await screen.tap('info')
  const shown: string[] = []
  for (const isShown of [true, false, true]) {
    // Hiding the row shows the first tab but leaves the choice alone, since the number of tabs
    // stays at two.
    showTabSelectionArea = isShown
    page.rebuild()
    await settle()
    shown.push(...screen.allById('content').map(({ text }) => text))
  }
  expect(shown).toEqual(['info', 'overview', 'info'])
  screen.unmount()
})
