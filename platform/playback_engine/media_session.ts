/*
 * Turns the JSON text of an application's status into the titles, buttons and times that the
 * system's media controls show. The schema checks the text, and the reader maps what passed onto a
 * session and converts the times. Three results are kept apart: a full status, a shared one for
 * when nothing plays, and undefined for text that can't be read.
 */
import * as z from 'zod'
import { orElse, orNone } from '#common/json_records.ts'
import { type MediaButton, type MediaSession, noMediaSession } from '#common/sound.ts'

const text = orElse(z.string(), () => '')
const flag = orElse(z.boolean(), () => false)
const seconds = orNone(z.number())

const Status = z.object({
  now_playing: orNone(
    z.object({
      three_line_title: text,
      three_line_subtitle: text,
      three_line_subsubtitle: text,
      length: seconds,
    }),
  ),
  state: z.string(),
  is_previous_allowed: flag,
  is_next_allowed: flag,
  is_play_allowed: flag,
  is_pause_allowed: flag,
  is_seek_allowed: flag,
  seek: seconds,
})

/** With where the music is, in milliseconds. */
export interface MediaStatus {
  readonly session: MediaSession
  /** It is to play, and nothing can be heard of it yet. */
  readonly isLoading: boolean
  readonly position: number
  readonly length: number | undefined
}

export const nothingPlays: MediaStatus = {
  session: noMediaSession,
  isLoading: false,
  position: 0,
  length: undefined,
}

/** What the system is to show of the application's status; none for a text that makes no sense. */
export function readMediaStatus(json: string): MediaStatus | undefined {
  // JSON.parse throws on an empty text, which would then count as nonsense instead of as silence.
  if (json === '') return nothingPlays
  try {
    const status = Status.parse(JSON.parse(json))
    const playing = status.now_playing
    if (!playing) return nothingPlays
    // The session lists its buttons in this order. Stop is offered whatever the status allows.
    const buttons: [MediaButton, boolean][] = [
      ['play', status.is_play_allowed],
      ['pause', status.is_pause_allowed],
      ['stop', true],
      ['previous', status.is_previous_allowed],
      ['next', status.is_next_allowed],
    ]
    const session: MediaSession = {
      state: status.state === 'playing' || status.state === 'loading' ? 'playing' : 'paused',
      title: playing.three_line_title,
      artist: playing.three_line_subtitle,
      album: playing.three_line_subsubtitle,
      artwork: undefined,
      buttons: buttons.flatMap(([button, isAllowed]) => (isAllowed ? [button] : [])),
      canSeek: status.is_seek_allowed,
    }
    // A seek of 12.5 becomes 12500, and a missing one 0. A length that isn't known stays undefined
    // instead of becoming NaN.
    const { length } = playing
    return {
      session,
      isLoading: status.state === 'loading',
      position: (status.seek ?? 0) * 1000,
      length: length && length * 1000,
    }
  } catch {
    // Broken JSON ends up here, and so does a status without a state, as that field has no
    // fallback.
    return undefined
  }
}
