import * as z from 'zod'
import { ProfileSettings } from '#src/records/profile_settings.ts'
import { bool, double, int, json, member, optional, type PreferenceField, texts } from './preference_field.ts'
import { notifying, preferences } from './preferences_namespace.ts'

export class CorePreferences extends preferences('CorePreferences', {
  /** The version of the first synchronisation that this installation has completed. */
  initialSyncVersion: int(1),
  needsCoreObjectStateMigration: bool(true),
}) {}

export class ConnectionPreferences extends preferences('ConnectionPreferences', {
  /** The user's choice to stay offline. The connectivity reads and writes the key itself. */
  forceOfflineMode: optional(bool()),
}) {}

/** A record as a text within other JSON. */
const profileSettingsText = z.codec(z.string(), ProfileSettings, {
  decode: text => JSON.parse(text),
  encode: settings => JSON.stringify(settings),
})

export class ProfilePreferences extends preferences('ProfilePreferences', {
  /** By profile id. */
  profileSettings: json(z.record(z.string(), profileSettingsText), () => ({})),
}) {
  /** Kept by the server binding's store, which outlasts a clearing of this namespace. */
  get selectedProfileId(): string | undefined {
    return this.store.getText('ProfilePreferences_selectedProfileId')
  }
}

/** Which tab each tabbed section showed last. */
export class ActiveTabPersistencePreferences extends preferences('ActiveTabPersistencePreferences', {}) {
  readonly #fields = new Map<string, PreferenceField<number>>()

  tabIndex(sectionId: string): number {
    return this.#fieldOf(sectionId).value
  }

  /** Below zero, as while no tab is chosen, it is ignored. */
  setTabIndex(index: number, sectionId: string): void {
    if (index >= 0) this.#fieldOf(sectionId).value = index
  }

  #fieldOf(sectionId: string): PreferenceField<number> {
    const known = this.#fields.get(sectionId)
    if (known) return known
    const field = this.createField(sectionId, int())
    this.#fields.set(sectionId, field)
    return field
  }
}

const metadataUpdateStates = ['none', 'settingsTouched', 'readyForUpdate', 'cacheCleared'] as const
export type MetadataUpdateState = (typeof metadataUpdateStates)[number]

/** How far a change of the content languages has come. */
export class LocalizationLanguageChangeData extends preferences('LocalizationLanguageChangeData', {
  metadataUpdateState: member(metadataUpdateStates, 'none'),
}) {}

export class ListenLaterPreferences extends preferences('ListenLaterPreferences', {
  showListenLaterOnHome: notifying(bool(true)),
}) {}

export class QobuzLandingPagePreferences extends preferences('QobuzLandingPagePreferences', {
  /** Without any, all genres are shown. */
  filterGenreIds: notifying(texts()),
}) {}

export class NowPlayingPanePreferences extends preferences('NowPlayingPanePreferences', {
  lyricsDisplayEnabled: notifying(bool()),
}) {}

export class DevPanelPreferences extends preferences('DevPanelPreferences', {
  fontSize: double(10),
  pinnedSectionTitles: texts(),
}) {}
