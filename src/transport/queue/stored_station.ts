import * as z from 'zod'
import { unawaited } from '#common/failures.ts'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { RadioStream, StationInfo } from '#src/records/live_radio.ts'

const PlayingStation = z.object({ stationInfo: StationInfo, radioStream: RadioStream })
type PlayingStation = z.infer<typeof PlayingStation>

const key = 'PlayQueuePreferences_playingStation'

const withoutAddress = (stream: RadioStream): RadioStream => ({ ...stream, uri: '' })

/**
 * The station that plays, for after a restart. Whoever has the address of its stream may listen too, so that addresses
 * are kept among the phone's secrets, and only the rest in the preferences.
 */
export class StoredStation {
  readonly #preferences = di.get(PreferencesManager).playQueuePreferences
  readonly #secrets = new SecureStorage()
  #stored: RadioStream | undefined

  store(station: PlayingStation | undefined): void {
    const { radioStream, stationInfo } = station ?? {}
    if (radioStream === this.#stored) return
    this.#stored = radioStream
    const secret = station
      ? this.#secrets.write(key, toJsonText(PlayingStation, station))
      : this.#secrets.delete(key)
    unawaited(secret, 'storing the address of a station')
    this.#preferences.radioStream = radioStream && withoutAddress(radioStream)
    this.#preferences.stationInfo = stationInfo && {
      ...stationInfo,
      streams: stationInfo.streams.map(withoutAddress),
    }
  }

  async load(): Promise<PlayingStation | undefined> {
    const { radioStream, stationInfo } = this.#preferences
    if (!radioStream || !stationInfo) {
      // The preferences may have been cleared, with the server.
      unawaited(this.#secrets.delete(key), 'forgetting the address of a station')
      return undefined
    }
    // Another one to `store`, which replaces it.
    this.#stored = radioStream
    try {
      const secret = await this.#secrets.read(key)
      if (secret !== undefined) return fromJsonText(PlayingStation, secret)
    } catch (error) {
      Loggers.playback.severe('error deserializing radio data:', error, stackOf(error))
    }
    // Before addresses were secrets, they stood here.
    return radioStream.uri === '' ? undefined : { radioStream, stationInfo }
  }
}
