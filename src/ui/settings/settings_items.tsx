/*
 * Puts together the full list of settings rows, in the order in which the page shows them. Some
 * rows are written out here, others come from the builders of their sections, and each reads and
 * writes its setting through the object that owns it. The order also decides the layout:
 * `SettingsColumns.split` cuts this list at the first header that isn't the profile's. An `id`
 * serves as the row's key on the page, so no two rows may share one.
 */
import { EnvConfig } from '#src/environment/env_config.ts'
import { webLinks } from '#src/environment/web_links.ts'
import type { S } from '#src/l10n/s.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { appStoreUriKey } from '#src/ui/navigation/app_store_uri.tsx'
import { CopyrightDrawer } from '#src/ui/object_menus/copyright_drawer.tsx'
import { ResetApp } from '#src/ui/prompts/reset_app.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { browsingSection } from './browsing_section.ts'
import { carLibrarySettingsItems } from './car_library_section.ts'
import { DevButtonVisibilitySection } from './developer_section.tsx'
import { type DownloadsSectionInputs, downloadsSection } from './downloads_section.tsx'
import { playbackSection } from './playback_section.tsx'
import { switchFor } from './preference_rows.ts'
import { SendLogsToSupportRow } from './send_logs_to_support_row.tsx'
import { type SettingsItem, separated } from './settings_item.ts'
import { settingsLogger } from './settings_row.tsx'

export interface SettingsInputs extends DownloadsSectionInputs {
  /** Whether the user may be asked to rate the application. */
  isReviewOffered: boolean
}

/** All rows of the settings page. */
export function settingsItems(inputs: SettingsInputs): SettingsItem[] {
  const { context, s, core, preferences, column, isReviewOffered } = inputs
  const { connectivity } = core
  const { tarnRadio } = core.transport
  // What stands before the next section's header goes to the left column when there are two, so
  // the offline switch lies beside the profiles there and not among the other settings.
  return [
    { type: 'coreStatus', id: 'core_status' },
    { type: 'header', section: 'profile' },
    { type: 'profileSelect', id: 'profile_select', paddingBottom: 8 },
    {
      type: 'switch',
      id: 'is_force_offline',
      title: s.offlineMode,
      isOn: () => connectivity.forcedOffline,
      // What `setForcedOffline` returns is passed on, since a switch shows the answer of
      // `onChanged` if there is one.
      onChanged: isOffline => connectivity.setForcedOffline(isOffline),
    },
    ...browsingSection(context, s, preferences.browseSettings, column),
    { type: 'header', section: 'listenLater' },
    switchFor(preferences.listenLaterPreferences, 'showListenLaterOnHome', {
      id: 'show_listen_later_on_home',
      title: s.showListenLaterOnHome,
    }),
    ...playbackSection(s, preferences),
    { type: 'header', section: 'tarnRadio' },
    switchFor(tarnRadio, 'filterExplicitContent', {
      id: 'filter_explicit_content',
      title: s.filterExplicitContentInTarnRadio,
    }),
    switchFor(tarnRadio, 'limitToLibrary', { id: 'limit_to_library', title: s.limitTarnRadioToLibrary }),
    ...downloadsSection(inputs),
    ...carLibrarySettingsItems(s, preferences.carLibraryPreferences),
    ...aboutSection(context, s, isReviewOffered),
    { type: 'custom', id: 'send_logs_to_support', view: <SendLogsToSupportRow /> },
    { type: 'custom', id: 'dev_button_visibility', view: <DevButtonVisibilitySection /> },
    { type: 'custom', id: 'reset_tarn_lumo', view: <ResetApp /> },
  ]
}

/**
 * The callback only writes to the log, so a page that can't be opened brings no message from here
 * to the user.
 */
const open = (address: string) => openWebPage(address, () => settingsLogger.fine(`Could not open ${address}`))

function aboutSection(context: ViewContext, s: S, isReviewOffered: boolean): SettingsItem[] {
  const review = () => {
    // The store's address is looked up at the tap, not when the row is made. Without one the tap
    // does nothing.
    const address = context.read(appStoreUriKey)
    if (address !== undefined) open(address)
  }
  const rows: SettingsItem[] = [
    {
      type: 'text',
      id: 'software_version',
      title: s.softwareVersion,
      value: `${EnvConfig.appName} ${EnvConfig.displayVersion}`,
    },
    {
      type: 'primaryLink',
      id: 'privacy_policy',
      title: s.privacyPolicy,
      value: s.view,
      // The address is asked for at each tap, so the row holds no copy that could grow old.
      onTap: () => open(webLinks.privacyPolicy()),
    },
    {
      type: 'primaryLink',
      id: 'terms_and_conditions',
      title: s.termsAndConditions,
      value: s.view,
      onTap: () => open(webLinks.termsAndConditions()),
    },
    {
      type: 'primaryLink',
      id: 'copyright_information',
      title: s.copyrightInformation,
      value: s.view,
      linkAutomationId: 'settings_copyright',
      onTap: () => CopyrightDrawer.show(context),
    },
  ]
  if (isReviewOffered) {
    // Added before `separated` runs, so that this row gets a line above it like its neighbours.
    rows.push({
      type: 'primaryLink',
      id: 'rate_lumo',
      title: s.rateLumo,
      value: s.rate,
      linkAutomationId: 'settings_rate_lumo',
      onTap: review,
    })
  }
  // The header stays outside `separated`, which keeps a line from appearing right below it. Four
  // rows get three lines between them, and five get four when the rating is offered.
  return [{ type: 'header', section: 'about' }, ...separated(rows)]
}
