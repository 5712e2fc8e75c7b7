import { environmentValue } from './env_config.ts'

const hosts = {
  /** Leads on to wherever a page is by now. */
  LINK_SERVICE_BASE_URL: 'https://links.tarnhaus.example',
  HELP_CENTRE_BASE_URL: 'https://help.tarnhaus.example',
  APP_STORE_BASE_URL: 'https://store.example',
  LICENCE_BASE_URL: 'https://creativecommons.org',
}

const addressOf = (host: keyof typeof hosts, path: string) => (environmentValue(host) ?? hosts[host]) + path

/** Pages that open in the phone's browser. */
export const webLinks = {
  onboardingHelp: () => addressOf('LINK_SERVICE_BASE_URL', '/Lumo/Help_Onboarding'),
  termsAndConditions: () => addressOf('LINK_SERVICE_BASE_URL', '/Lumo/termsconditions'),
  privacyPolicy: () => addressOf('LINK_SERVICE_BASE_URL', '/Lumo/privacypolicy'),
  /** Why a library may be too large for a phone. */
  syncFailureHelp: () => addressOf('LINK_SERVICE_BASE_URL', '/Lumo/Error_SyncFailure'),
  /** What the database of headphone presets is, and how to add to it. */
  headphoneDatabase: () => addressOf('LINK_SERVICE_BASE_URL', '/Tarn/Orvel'),
  headphoneDatabaseAttribution: () => addressOf('LINK_SERVICE_BASE_URL', '/Tarn/OrvelAttribution'),
  customRepositoryHelp: () => addressOf('LINK_SERVICE_BASE_URL', '/Tarn/HelpCustomRepo'),
  /** Where people give pictures of artists that lack one. */
  artistImage: (artistId: string) =>
    addressOf('LINK_SERVICE_BASE_URL', `/Lumo/artdirector-artist/${encodeURIComponent(artistId)}`),
  smartDownloadsFeedback: (userId: string) =>
    addressOf(
      'LINK_SERVICE_BASE_URL',
      `/Lumo/smart-downloads-feedback?user_id=${encodeURIComponent(userId)}`,
    ),
  /** Under which the texts of encyclopedias may be shown. */
  articleLicence: () => addressOf('LICENCE_BASE_URL', '/licenses/by-sa/3.0/'),
  /** How a music server is updated. */
  updateHelp: () => addressOf('HELP_CENTRE_BASE_URL', '/portal/en/kb/articles/updating'),
  /** Where applications are updated and reviewed. */
  store: (packageName: string) =>
    addressOf('APP_STORE_BASE_URL', `/store/apps/details?id=${encodeURIComponent(packageName)}`),
}
