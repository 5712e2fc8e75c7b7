import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { AlbumQueryInfo } from '#src/records/focus/focus_query_info.ts'
import { API } from '#src/server_api/api.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { FocusCubit } from './focus_cubit.ts'
import { showFocusDialog } from './focus_dialog.tsx'
import { FocusRepository } from './focus_repository.ts'

givenTestApp()

const info = AlbumQueryInfo.parse({
  totalCount: 7,
  isLiveCount: 2,
  labels: ['Amber', 'Birch', 'Cedar', 'Dogwood'].map(value => ({ value, count: 1 })),
})

test('only a focus that is applied or reset changes a browser', async () => {
  let canCount = true
  di.registerSingleton(API, {
    getAlbumBrowserFocusData: async () => (canCount ? { data: info } : { error: 'no answer' }),
    getAlbumBrowserFocusLabels: async () => ({ data: info.labels }),
  } as never)
  const browser = {
    kind: 'album' as const,
    isOffline: false,
    requireIsFavorite: false,
    requireIsDownloaded: false,
    tagFilter: [],
    storedFocus: undefined,
    criteriaOf: async () => ({}),
  }
  let applied = 0
  let cubit!: FocusCubit
  function Opener() {
    const context = useViewContext()
    const apply = () => {
      applied++
    }
    return <Pressable testID="open" onPress={() => showFocusDialog(context, cubit, apply)} />
  }
  const screen = mount(
    <Localizations locale={new Locale('en')}>
      <MainThemeProvider data={new LightThemeData()}>
        <NavigatorView home={<Opener />} />
      </MainThemeProvider>
    </Localizations>,
  )
  await settle()
  cubit = new FocusCubit(new FocusRepository(browser), info)
  const steps = async (...ids: string[]) => {
    for (const id of ids) await screen.tap(id)
    return [cubit.state.focusFilter.filters.length, applied]
  }
  expect(await steps('open', 'Live', 'sheet_close')).toEqual([0, 0])
  expect(await steps('open', 'Live', 'focus_done')).toEqual([1, 1])
  expect(await steps('open', 'focus_reset')).toEqual([0, 2])
  // Not all labels are seen at first. What is chosen among all of them is chosen for the dialog below.
  await steps('open')
  expect(screen.has('Dogwood')).toBe(false)
  await steps('focus_more', 'Dogwood')
  await screen.tap(screen.allById('focus_done').at(-1)!)
  expect(await steps('focus_done')).toEqual([1, 3])
  // Where nothing can be counted, the last number stays.
  await steps('open')
  expect(screen.byId('focus_done').text).toBe('Apply(7)')
  canCount = false
  await steps('Live')
  expect(screen.byId('focus_done').text).toBe('Apply(7)')
  await steps('sheet_close')
  // Without a server a focus can only be given up.
  browser.isOffline = true
  expect(await steps('open', 'Cancel')).toEqual([1, 3])
  expect(await steps('open', 'focus_done')).toEqual([0, 4])
  screen.unmount()
})
