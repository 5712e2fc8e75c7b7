/*
 * Runs the whole panel on a started core, opened by a button on a page that has the providers it
 * needs. The cases cover what is left over after closing, the form for reporting a bug, and what
 * is kept from one opening to the next. Controls are found by their test id and, where several
 * sections have one with the same id, by way of the section's heading.
 */
import { expect, test, vi } from 'vitest'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { countedListeners } from '#src/app/testing/counted_listeners.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { ConnectivityAppProviders } from '#src/ui/connectivity_app_providers.tsx'
import { type MountedView, mount } from '#toolkit/testing/mount.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import type { TextController } from '#toolkit/views/text_input.tsx'
import { DeveloperModal } from './developer_modal.tsx'

const phone = givenCore()

/**
 * `show` wants the context of a mounted view, which this button takes from its place inside the
 * navigator.
 */
function Opener({ core }: { core: Core }) {
  const context = useViewContext()
  return <PrimaryButton onTap={() => void DeveloperModal.show(context, core)}>open</PrimaryButton>
}

async function givenPanel() {
  const core = await phone.start()
  await core.init()
  const screen = mount(
    <MainThemeProvider data={new LightThemeData()}>
      <TarnTheme type="light">
        <Localizations locale={new Locale('en')}>
          <ConnectivityAppProviders appStart={phone.appStart}>
            <NavigatorView home={<Opener core={core} />} />
          </ConnectivityAppProviders>
        </Localizations>
      </TarnTheme>
    </MainThemeProvider>,
  )
  return { core, screen }
}

test('all sections can be looked at, and nothing of them goes on once the panel is closed', async () => {
  const { screen } = await givenPanel()
  // The spy lets the real call through, so timers run as usual, and it keeps each returned timer
  // to be asked later whether it is still active.
  const every = vi.spyOn(clock, 'every')
  // One round opens the panel, taps the toggle of each section, makes sure that none shows the
  // text for a failure, and closes the panel again.
  const look = async () => {
    await screen.tap('open')
    for (const toggle of screen.allById('dev_panel_section_toggle')) await screen.tap(toggle)
    expect(screen.text).not.toContain('This could not be shown.')
    await screen.tap('sheet_close')
    // Listeners and timers of the application itself are in these numbers too. That is why two
    // rounds are compared with each other and not with zero.
    return [countedListeners(), every.mock.results.filter(({ value }) => value.isActive).length]
  }
  // Meanwhile the application gets a listener or a timer here and there. A panel that left some would do so each time.
  await expect.poll(async () => isEqual(await look(), await look())).toBe(true)
})

/** The first such control of this section. */
const controlOf = (screen: MountedView, title: string, testID: string) =>
  [...screen.byText(title).parent!.parent!.descendants()].find(({ props }) => props.testID === testID)!

test('the description of a bug stays while one looks something up, and goes with the latest doings', async () => {
  const { core, screen } = await givenPanel()
  const reportBug = vi.spyOn(core.bugReportingManager, 'reportBug').mockResolvedValue()
  // Written before the panel opens, so that it is among the latest doings. Its query is what must
  // not reach the report.
  DeveloperInfo.write('GET /tracks?token=seven failed')
  await screen.tap('open')
  // A function, so that the control is looked up in the current tree at each tap.
  const toggle = () => screen.tap(controlOf(screen, 'Report a Bug', 'dev_panel_section_toggle'))
  await toggle()
  await screen.type('dev_panel_bug_description_field', 'It hums')
  // Closes the section and opens it again. Its content leaves the screen in between, so the
  // description has to be kept somewhere other than in that content's own state.
  await toggle()
  await toggle()
  await screen.tap('dev_panel_submit_bug')
  // `token=seven` has to arrive as `<hidden>`, with the path before it and the word after it
  // intact. The pattern leaves open what stands in the brackets and which lines follow.
  const latest = expect.stringMatching(/^\[.*\] GET \/tracks\?<hidden> failed\n/)
  expect(reportBug).toHaveBeenCalledWith(expect.any(Date), 'It hums', latest)
  expect(screen.has('dev_panel')).toBe(false)
})

test('a pinned section comes first and stays as it is, also the next time', async () => {
  const { screen } = await givenPanel()
  // The panel's own title is also a header and comes first, which is why the slice below begins at
  // 1.
  const titles = () => screen.all(({ props }) => props.accessibilityRole === 'header').map(({ text }) => text)
  const of = (title: string, testID: string) => controlOf(screen, title, testID)
  await screen.tap('open')
  const usual = titles()
  await screen.tap(of('Bits', 'dev_panel_section_toggle'))
  await screen.type('dev_panel_bits_filter', 'dev')
  // Bits is pinned last but expected first, so pinned sections don't simply stand in the order in
  // which they were pinned.
  for (const title of ['Queue', 'Bits']) await screen.tap(of(title, 'dev_panel_pin'))
  expect(titles().slice(1, 4)).toEqual(['Bits', 'Queue', 'Report a Bug'])
  // The typed filter is still there after the section has moved, so pinning must not cost an open
  // section its state.
  expect((screen.byId('dev_panel_bits_filter').props.content as TextController).text).toBe('dev')
  await screen.slide('dev_panel_slider_slider', 20, 13.6)
  await screen.tap('sheet_close')

  // This opening builds a new cubit, so the size and the pins can only come from the preferences.
  await screen.tap('open')
  expect(screen.byId('dev_panel').props.style).toMatchObject({ fontSize: 13.6 })
  // The same control pins and unpins. The usual order returns only if both sections were still
  // pinned from the time before.
  for (const title of ['Queue', 'Bits']) await screen.tap(of(title, 'dev_panel_pin'))
  expect(titles()).toEqual(usual)
})
