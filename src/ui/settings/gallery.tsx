/*
 * Provides sample pages for the gallery: one with the kinds of settings rows, one with the
 * automation settings. Neither touches the user's preferences: the rows work on a plain object and
 * on component state, the automation sample on a store made for it.
 */
import { useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { DrellLumoServerController } from '#src/automation/drell_lumo_server_controller.ts'
import { DrellLumoDefines, generateDrellLumoToken } from '#src/automation/drell_lumo_settings.ts'
import { DrellLumoSettingsStore } from '#src/automation/drell_lumo_settings_store.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { View } from '#toolkit/views/basic.ts'
import { DrellLumoServerSection } from './automation/drell_lumo_server_section.tsx'
import { choiceFor, switchFor } from './preference_rows.ts'
import { type SettingsItem, separated } from './settings_item.ts'
import { BetaLabel, SettingsRow } from './settings_row.tsx'

/**
 * Takes the place of a preferences object for `switchFor` and `choiceFor`, which are given an
 * owner and the name of its field. It lives outside the component, so a render doesn't reset it.
 */
const owner = { bell: true, quay: 'north' }

function Rows() {
  const s = useS()
  // Serves two rows: it is the value of the 'manual' switch and decides whether the choice of the
  // quay is visible. Changing it renders `Rows` again, which builds the list with the new
  // visibility.
  const [isManual, setManual] = useState(true)
  const rows: SettingsItem[] = [
    { type: 'text', id: 'version', title: s.softwareVersion, value: 'Tarn Lumo 0.1.0' },
    switchFor(owner, 'bell', { id: 'bell', title: 'Ring the bell', titleAccessory: <BetaLabel /> }),
    {
      type: 'switch',
      id: 'manual',
      title: 'Choose the quay yourself',
      isOn: () => isManual,
      onChanged: setManual,
    },
    choiceFor(
      owner,
      'quay',
      [
        ['north', 'North quay'],
        ['south', 'The long quay in the south'],
      ],
      { id: 'quay', title: 'Where the ferry lands when the water is high', isVisible: isManual },
    ),
    { type: 'primaryLink', id: 'primary', title: 'Timetable', value: s.view, onTap: () => {} },
    { type: 'secondaryLink', id: 'secondary', title: 'Stops', value: s.edit, onTap: () => {} },
  ]
  // The header is put in front after `separated` has run, so it takes no part in the separating.
  return (
    <View style={{ width: 358 }}>
      {[{ type: 'header', section: 'about' } as const, ...separated(rows)].map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows stay in their order
        <SettingsRow key={index} item={item} startsColumn />
      ))}
    </View>
  )
}

/** One of its settings was fixed at launch. */
function Automation() {
  // React takes what an effect returns for its cleanup, so the effect can't be async itself and
  // starts an inner function instead. The empty list has it run on mounting, not at each render.
  useEffect(() => {
    const attach = async () => {
      // Nothing is kept: the preferences are in memory, reading the secret generates a token, and
      // writing does nothing. `DRELL_LUMO_BIND` is the one define with a value, which makes it the
      // setting fixed at launch.
      const store = await DrellLumoSettingsStore.load({
        preferences: new Preferences(':memory:'),
        secrets: { read: async () => generateDrellLumoToken(), write: async () => {} },
        defines: new DrellLumoDefines(name => (name === 'DRELL_LUMO_BIND' ? 'loopback' : undefined)),
      })
      await new DrellLumoServerController({ store, tree: new ScreenTree() }).attach()
    }
    unawaited(attach(), 'a sample of the automation server')
  }, [])
  return <DrellLumoServerSection />
}

export const settingsPages = [
  ...routedPages('settings rows', () => <Rows />),
  ...routedPages('automation settings', () => <Automation />),
]
