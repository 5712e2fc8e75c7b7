import type { ReactNode } from 'react'
import type { Listenable } from '#common/change_notifier.ts'
import type { S } from '#src/l10n/s.ts'

/** The sections of the settings page, in their order, with their titles. */
export const settingsSections = {
  profile: s => s.profile,
  browsing: s => s.browsingPreferences,
  listenLater: s => s.listenLater,
  playback: s => s.playback,
  tarnRadio: s => s.tarnRadioPreferences,
  downloads: s => s.downloads,
  carLibrary: s => s.carLibrarySort,
  about: s => s.about,
} as const satisfies Record<string, (s: S) => string>

export type SettingsSection = keyof typeof settingsSections

interface Item {
  /** Tests find the row as "settings_row_…", and its switch as "settings_switch_…". */
  id?: string
  /** False: it is left out for now, and comes and goes slowly when that changes. */
  isVisible?: boolean
  /** Below the row, beyond the usual. */
  paddingBottom?: number
}

interface TitledItem extends Item {
  title: string
}

export interface SettingsOption {
  key: string
  title: string
}

/**
 * A row of the settings page. It keeps no setting: rows are made anew with the page, read what is in force, and write to
 * whoever owns it.
 */
export type SettingsItem =
  | (Item & { type: 'header'; section: SettingsSection })
  | (Item & { type: 'divider' | 'coreStatus' | 'profileSelect' })
  | (TitledItem & { type: 'text'; value: string })
  | (TitledItem & {
      type: 'dropdown'
      titleAccessory?: ReactNode
      options: readonly SettingsOption[]
      /** What is in force. The button is empty when that is none of the options. */
      currentKey: () => string
      onSelected: (key: string) => void
      /** Each change of it shows what is in force by then. */
      listenable?: Listenable
    })
  | (TitledItem & {
      type: 'switch'
      titleAccessory?: ReactNode
      /** What is in force. */
      isOn: () => boolean
      /** The switch shows its answer, or the value that was asked for without one. */
      onChanged: (value: boolean) => boolean | void
    })
  | (TitledItem & {
      type: 'primaryLink' | 'secondaryLink'
      /** What the link reads. */
      value: string
      onTap: () => void
      linkAutomationId?: string
    })
  /** A view of its own, after the title if there is one. */
  | (Item & { type: 'custom'; title?: string; view: ReactNode })

export type SettingsItemOf<Type extends SettingsItem['type']> = Extract<SettingsItem, { type: Type }>

const divider: SettingsItem = { type: 'divider' }

/** With a line between neighbours. */
export const separated = (rows: readonly SettingsItem[]): SettingsItem[] =>
  rows.flatMap((row, index) => (index === 0 ? row : [divider, row]))
