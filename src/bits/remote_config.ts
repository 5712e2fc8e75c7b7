import { Bits } from './bits.ts'

/** How warm the phone may be, from coolest to hottest. */
export const thermalStatuses = [
  'none',
  'light',
  'moderate',
  'severe',
  'critical',
  'emergency',
  'shutdown',
] as const
export type ThermalStatus = (typeof thermalStatuses)[number]

const localizationLanguages = [
  ...['en', 'da', 'de', 'es', 'fr', 'it', 'hu', 'nl', 'no', 'pl'],
  ...['pt', 'sv', 'vi', 'ru', 'uk', 'ja', 'zh-hans', 'zh-hant', 'ko', 'th'],
]

const screenLanguages = ['en', 'de', 'fr', 'nl', 'pl', 'sv', 'no', 'zh_Hant', 'zh_Hans', 'es', 'ru']

const textsAmong = (values: readonly unknown[]) => values.filter(value => typeof value === 'string')

/** Remotely set limits and lists, each read anew at every call. */
export const RemoteConfig = {
  get coreSyncApiVersion(): number {
    return Bits.get('tarnmobile.core_sync.api_version').getInt(5)
  },
  /** In mebibytes. */
  get downloadManagerOutOfStorageThreshold(): number {
    return Bits.get('tarnmobile.download_manager.out_of_storage_threshold').getInt(5120)
  },
  get downloadsMaxAcceptableThermalState(): ThermalStatus {
    const name = Bits.get('tarnmobile.downloads.max_acceptable_thermal_state').getString('severe')
    return thermalStatuses.find(status => status === name) ?? 'severe'
  },
  get enabledLocalizationLanguages(): string[] {
    const bit = Bits.get('tarnmobile.internationalization.enabled_localization_languages')
    return textsAmong(bit.getList(localizationLanguages))
  },
  /** The languages that the screens are offered in. */
  get enabledLanguages(): Set<string> {
    const bit = Bits.get('tarnmobile.internationalization.enabled_languages')
    return new Set(textsAmong(bit.getList(screenLanguages)))
  },
  /** Makers of phones, in lower case, on which the sign-in page opens inside the application. */
  get useWebViewLoginForBrands(): Set<string> {
    const { value } = Bits.get('tarnmobile.webauth.use_webview_target_brands')
    return new Set(textsAmong(Array.isArray(value) ? value : []).map(brand => brand.toLowerCase()))
  },
  /** Milliseconds that a track must be heard before the server counts it as played. */
  get playThresholdMs(): number {
    const seconds = Bits.get('tarn.zazido.plays.testing_threshold_seconds').getInt(0)
    return (seconds < 1 ? 30 : seconds) * 1000
  },
}
