/*
 * Checks how the theme follows from the stored choice, an announced choice and the phone's
 * brightness. The first cubit is closed before the preference is written, because a cubit reads
 * the stored number only when it is made.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { givenTestApp } from './testing/test_app.ts'
import { ThemeCubit } from './theme_cubit.ts'

const app = givenTestApp()

test('the theme is the chosen one; without a good choice it follows the phone', async () => {
  const cubit = new ThemeCubit()
  const seen = () => [cubit.state.type, cubit.state.data.toolkitThemeData.brightness]
  expect(seen()).toEqual(['dark', 'dark'])
  cubit.close()

  await app.preferences.setInt('BrowseSettings_appTheme', 3)
  const next = new ThemeCubit()
  expect(next.state).toMatchObject({ type: 'classicLight', data: { textTheme: { brightness: 'light' } } })
  const follow = async (index: number | undefined, brightness: 'light' | 'dark') => {
    bus.emit(new Event('preferences.app_theme_changed', index))
    phoneControl.window.report({ brightness })
    await settle()
    return [next.state.type, next.state.data.toolkitThemeData.brightness]
  }
  expect(await follow(undefined, 'dark')).toEqual(['classicLight', 'light'])
  // From here the type is 'autoBrightness'. The next call announces nothing new and only changes
  // the brightness, and this time the theme goes along with it.
  expect(await follow(7, 'dark')).toEqual(['autoBrightness', 'dark'])
  expect(await follow(undefined, 'light')).toEqual(['autoBrightness', 'light'])
  next.close()
  phoneControl.window.reset()
})
