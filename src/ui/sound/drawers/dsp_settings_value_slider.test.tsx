/*
 * Checks that typing a value into the slider reports it through the same two callbacks as a drag.
 * The scenario runs twice, once with the slider keeping its own value and once with a notifier
 * holding it. Each typed text goes through the key entry opened by a tap on the value, and the
 * recorded calls are compared in order.
 */
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { DspSettingsValueSlider } from './dsp_settings_value_slider.tsx'

test.each([undefined, new ValueNotifier(-3)])(
  'a typed value is kept like one from a drag',
  async notifier => {
    // Shared by both callbacks, so it also proves their order. The type helper empties it with
    // splice(0), which leaves each expectation only the calls of its own step.
    const heard: string[] = []
    const slider = (
      <DspSettingsValueSlider
        title="Gain"
        value={-3}
        min={-15}
        max={6}
        minimumIncrement={0.1}
        valueType="dB"
        valueNotifier={notifier}
        onChanged={value => {
          heard.push(`on the way ${value}`)
          return value
        }}
        onChangeEnd={value => heard.push(`kept ${value}`)}
        automationId="gain"
      />
    )
    const { screen } = mountControl(
      <MainThemeProvider data={new DarkThemeData()}>
        <NavigatorView home={slider} />
      </MainThemeProvider>,
    )
    const type = async (text: string) => {
      await screen.tap('dsp_slider_value')
      const [field] = screen.all(({ type }) => type === 'field')
      await screen.type(field!, text)
      await screen.submit(field!)
      await settle()
      return heard.splice(0)
    }
    // Submitting the text that is already shown counts as no change, so neither callback runs.
    expect(await type('-3')).toEqual([])
    // 40 lies above the maximum and is limited to 6 before onChanged hears of it.
    expect(await type('40')).toEqual(['on the way 6', 'kept 6'])
    expect(screen.byId('dsp_slider_value').text).toBe('+6dB')
    expect(await type('loud')).toEqual([])
    await screen.slide('gain_slider_slider', -1, -2.5)
    expect(heard).toEqual(['on the way -1', 'on the way -2.5', 'kept -2.5'])
    // Without a notifier the second entry falls back to -2.5 and always matches; it tests
    // something only in the other run.
    expect([screen.byId('dsp_slider_value').text, notifier?.value ?? -2.5]).toEqual(['-2.5dB', -2.5])
  },
)
