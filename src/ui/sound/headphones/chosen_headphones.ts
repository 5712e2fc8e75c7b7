/*
 * Stores the chosen headphones in the selected preset and finds out whether the database now has
 * something newer for them. A choice by the user goes through chooseHeadphones, which also records
 * the repository and reports an event. A refresh takes two steps: updateOf compares the stored
 * choice with the database, and its result, if there is one, goes to applyUpdate, which stores it
 * without a report.
 */
import { isEqual } from '#common/equality.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { Core } from '#src/core/core.ts'
import type { TarnOpenHeadphonesDatabaseBrowser } from '#src/dsp/headphones/open_headphones_database_browser.ts'
import type { HeadphoneEqSettings } from '#src/records/sound/dsp_settings.ts'
import type { HeadphoneDatabaseLoader } from './headphone_database_loader.ts'

export type HeadphoneEqCore = Pick<Core, 'dspPresetsManager' | 'equalizerPresetsManager'>
export type ChosenHeadphones = Pick<HeadphoneEqSettings, 'vendor' | 'product' | 'equalizer'>

/** Names, passwords and keys in an address are its owner's. */
function publicPartOf(address: string): string | undefined {
  // The origin leaves out user name and password, and the query and fragment aren't added back;
  // the path is kept. Text that doesn't parse as an absolute URL gives undefined.
  const url = URL.parse(address)
  return url ? url.origin + url.pathname : undefined
}

class HeadphoneEqPresetSelectedAnalyticsEvent extends AnalyticsEvent {
  constructor({ equalizer, product, vendor }: ChosenHeadphones, customRepositoryUrl: string | undefined) {
    const properties = {
      headphone_eq_preset_id: equalizer?.id,
      headphone_eq_preset_author: equalizer?.author,
      headphone_eq_preset_product_name: product?.name,
      headphone_eq_preset_vendor_name: vendor?.name,
      headphone_eq_preset_custom_repository_url: customRepositoryUrl && publicPartOf(customRepositoryUrl),
    }
    super('tarnmobile.dsp.headphone_eq.preset_selected', { properties })
  }
}

function change(
  { dspPresetsManager: manager }: HeadphoneEqCore,
  changes: Partial<HeadphoneEqSettings>,
): void {
  if (!manager) return
  const { selectedPreset } = manager
  // Its own settings: its equaliser may be one that others share.
  const settings = selectedPreset.dspSettingsWithoutEqPreset
  // Replaces headphoneEq with a merged copy. Fields missing from changes keep their value, so
  // choosing headphones doesn't touch the switch, but a key that is present with undefined
  // overwrites what was stored.
  settings.headphoneEq = { ...settings.headphoneEq, ...changes }
  manager.updatePreset(selectedPreset)
}

/** Has the selected preset use this equaliser from now on, if it is switched on. */
export function chooseHeadphones(
  core: HeadphoneEqCore,
  { repositoryUrl, usingCustomRepository }: HeadphoneDatabaseLoader,
  chosen: ChosenHeadphones,
): void {
  // The repository is stored with each choice, custom or not; the report names it only if it is
  // custom.
  change(core, { ...chosen, repositoryUrl })
  Analytics.report(
    new HeadphoneEqPresetSelectedAnalyticsEvent(chosen, usingCustomRepository ? repositoryUrl : undefined),
  )
}

/** The chosen headphones as the database has them now, if it has changed what is heard or seen of them. */
export function updateOf(
  { vendor, product, equalizer }: ChosenHeadphones,
  browser: TarnOpenHeadphonesDatabaseBrowser,
): ChosenHeadphones | undefined {
  if (!browser.database || !vendor || !product || !equalizer) return undefined
  // Looked up by id, so a renamed entry is still found. If one of the three is gone, there is no
  // update and the stored choice stays.
  const now = {
    vendor: browser.getVendorById(vendor.id),
    product: browser.getProductById(product.id),
    equalizer: browser.getEqualizerById(equalizer.id),
  }
  if (!now.vendor || !now.product || !now.equalizer) return undefined
  // A new name alone doesn't count: with the same parameters, logo and line art the result is
  // undefined and the old name stays. Once one of these differs, all three current records are
  // returned, new names included.
  const isSame =
    isEqual(now.equalizer.parameters, equalizer.parameters) &&
    now.vendor.logo === vendor.logo &&
    now.product.lineArt96x64Png === product.lineArt96x64Png
  return isSame ? undefined : now
}

/**
 * The narrower type leaves out repositoryUrl, so an update keeps the repository already stored.
 */
export const applyUpdate: (core: HeadphoneEqCore, update: ChosenHeadphones) => void = change
