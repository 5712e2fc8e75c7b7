/*
 * Mounts the language page in a test app, taps and drags its rows, and checks the order of the
 * labels and the events that are heard. The steps build on each other: each starts from the list
 * the one before has left.
 */
import { beforeEach, expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { bus } from '#src/events/event_bus.ts'
import type { RowMove } from '#toolkit/views/reorder.tsx'
import { LocalizationLanguagePreferencesPage } from './localization_language_preferences_page.tsx'

givenTestApp()

beforeEach(() => {
  const offered = Bits.get('tarnmobile.internationalization.enabled_localization_languages')
  offered.set(['en', 'de', 'tlh', 'fr'])
})

test('languages are switched on and moved; one without a name goes by its code', async () => {
  const heard: string[] = []
  // Cuts off everything through `_preferences_`, so
  // `preferences.localization_language_preferences_page_left` is heard as `page_left`.
  const hear = ({ type }: { type: string }) => heard.push(type.replace(/.*_preferences_/, ''))
  bus.addEventHandler('preferences.localization_language', hear)
  const { screen } = mountControl(<LocalizationLanguagePreferencesPage />)
  const languages = () => screen.allById('settings_language_preference_label').map(({ text }) => text)
  const toggle = (index: number) => screen.tap(screen.allById('settings_language_preference_toggle')[index]!)
  const drag = (move: RowMove) =>
    screen.fire(screen.all(({ type }) => type === 'reorder_area')[0]!, 'onReorder', move)
  expect(languages()).toEqual(['English', 'Deutsch', 'tlh', 'Français'])
  await toggle(0)
  expect(heard).toEqual([])
  // Index 2 is 'tlh' in the order checked above. Once on, it is sorted ahead of 'Deutsch'.
  await toggle(2)
  expect(languages()).toEqual(['English', 'tlh', 'Deutsch', 'Français'])
  await drag({ moved: 'en', behind: 'tlh' })
  expect(languages()).toEqual(['tlh', 'English', 'Deutsch', 'Français'])
  // Sorting puts 'fr' back behind the others, so the labels stay the same, but the list was still
  // written: this is the third 'changed' below.
  await drag({ moved: 'fr', before: 'tlh' })
  expect(languages()).toEqual(['tlh', 'English', 'Deutsch', 'Français'])
  screen.unmount()
  // Lets the event of leaving arrive before the handler is removed.
  await settle()
  expect(heard).toEqual(['changed', 'changed', 'changed', 'page_left'])
  bus.removeEventHandler('preferences.localization_language', hear)
})
