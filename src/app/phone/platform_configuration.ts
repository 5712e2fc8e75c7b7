import { map, type Observable } from 'rxjs'
import { type BatteryState, hasPower } from '#platform/battery/battery.ts'
import { directories } from '#platform/files/files.ts'
import { phone } from '#platform/phone.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { batteryInfoStream } from './battery_info_stream.ts'

export interface DeviceChargingStateInfo {
  readonly state: BatteryState
  readonly isExternallyPowered: boolean
  /** From 0 to 1. */
  readonly unitStateOfCharge: number
}

/** What a phone may be able to do. */
export type PlatformBoolAttribute = 'compliantSqliteVersion'

const firstCompliantSdk = 30

const unitOf = (percent: number) => Math.min(1, Math.max(0, percent / 100))

/**
 * What depends on the kind of phone, each as a single answer. It is for whoever brings the application to another kind:
 * nothing here asks it, since all of it comes from the phone's own services.
 */
export const PlatformConfiguration = {
  deviceBatteryUnitStateOfCharge: async (): Promise<number> => unitOf(await phone.battery.level()),

  isDeviceAttachedToExternalPower: async (): Promise<boolean> => hasPower(await phone.battery.state()),

  /** Once a minute. */
  chargingStateStream: batteryInfoStream.pipe(
    map(({ state, level }) => ({
      state,
      isExternallyPowered: hasPower(state),
      unitStateOfCharge: unitOf(level),
    })),
  ) as Observable<DeviceChargingStateInfo>,

  async platformBoolAttribute(_attribute: PlatformBoolAttribute): Promise<boolean> {
    return (await phone.device.information()).sdkLevel >= firstCompliantSdk
  },

  /** None when the phone has no such place. */
  getAppGeneralStorageDirectory: async (): Promise<string | undefined> => directories.external,

  /** What lies behind a whole page. None without a theme. */
  scaffoldBackgroundColor: (context: ViewContext) =>
    context.read(themeKey)?.themeColorsMap.get(colorIds.background),

  /** The application's page in the store. */
  storeUri: webLinks.store,
}
