/*
 * Turns a target into tracks and hands them to the facade, which does the playing. When no tracks
 * come of it, artists, genres and radio requests for certain kinds fall back to starting a radio,
 * provided the facade has something playable. The boolean result tells the caller whether playing
 * was requested.
 */
import { delay } from '#common/clock.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { MediaKind } from '../domain.ts'
import type { PlayFacade } from './facades.ts'
import { itemsFrom } from './list_start.ts'
import type { PlayOptions, PlayTarget } from './play_target.ts'

const kindsWithRadio: readonly MediaKind[] = ['album', 'track', 'artist', 'genre']

/** A radio needs this long to let go of the player. */
const radioRestMs = 750

/** The tracks that are played from here on have been chosen already. */
function actionOf({ action, shuffle }: PlayOptions): PlayAction {
  // With shuffle set, none and playFromHere end up as shuffle, while an action other than playNow
  // is kept.
  const plain = action === 'none' || action === 'playFromHere' ? 'playNow' : action
  return shuffle && plain === 'playNow' ? 'shuffle' : plain
}

/** Finds the tracks of what the car wants to hear, and plays them. */
export class PlayActionResolver {
  readonly #facade: PlayFacade

  constructor(facade: PlayFacade) {
    this.#facade = facade
  }

  /** Whether there was anything to play. */
  async resolveAndPlay(target: PlayTarget): Promise<boolean> {
    const { kind, objectId: id, options, origin } = target
    const thing = { kind, id, isVoice: origin === 'voice' }
    const isRadio = options.action === 'startRadio'

    const tracks = isRadio ? [] : await this.#tracksOf(target)
    if (tracks.length > 0) {
      const request = { ...thing, action: actionOf(options), tracks }
      if (await this.#facade.hasPlayable(kind, id)) await this.#facade.playObject(request)
      else this.#facade.playTracks(request)
      return true
    }

    const playsWithoutTracks =
      kind === 'artist' || kind === 'genre' || (isRadio && kindsWithRadio.includes(kind))
    if (!playsWithoutTracks || !(await this.#facade.hasPlayable(kind, id))) return false
    // The order matters: the old session ends, the player gets its 750 ms, and only then does the
    // new radio start.
    await this.#facade.endRadioSession()
    await delay(radioRestMs)
    await this.#facade.startRadio({ ...thing, asArtist: kind === 'artist' && !isRadio })
    return true
  }

  async #tracksOf({ kind, objectId, options }: PlayTarget): Promise<readonly Track[]> {
    const start = { id: options.startId, index: options.startingIndex }
    // Given ids win over the kind. With ids a, b, c and startingIndex 1, itemsFrom leaves b and c;
    // a startId that is found outranks the index.
    if (options.trackIds) return this.#facade.tracksByIds(itemsFrom(options.trackIds, start, id => id))
    switch (kind) {
      case 'album':
      case 'playlist':
      case 'mix':
      case 'tarnPlaylist':
        return this.#facade.tracksOf(kind, objectId, start)
      case 'track':
        return this.#facade.tracksByIds([objectId])
      default:
        return []
    }
  }
}
