import { randomUUID } from 'node:crypto'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { answered } from '#src/connectivity/services/api_response.ts'
import type { Core } from '#src/core/core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { SharedWakeLockInterface } from '#src/ui/now_playing/shared_wake_lock_interface.ts'
import { type LrcLine, lineAt, parseLrcLines } from './lyrics_lines.ts'

export type ShownLyrics =
  /** `nothing` while they are switched off, `none` for a track without. */
  | { readonly type: 'nothing' | 'none' | 'loading' | 'failure' }
  | { readonly type: 'standard'; readonly text: string }
  | { readonly type: 'timecode'; readonly lines: readonly LrcLine[] }

const kindOf = (track: Track | undefined) => {
  if (track?.state.hasLRC) return 'timecode'
  return track?.state.hasLyrics ? 'standard' : 'none'
}

interface LyricsCore extends Pick<Core, 'transport'> {
  readonly api: Pick<Core['api'], 'getLyricsForTrack' | 'getLRCForTrack'>
}

/** The words of what plays, and which of them are sung now. While they have times, the screen stays on. */
export class LyricsState extends ChangeNotifier {
  readonly #core: LyricsCore
  readonly #wakeLockHolder = `LyricsDisplay${randomUUID()}`
  #shown: ShownLyrics = { type: 'nothing' }
  #currentLine = -1
  #trackId: string | undefined
  /** Only the answer to the latest counts. */
  #requestCount = 0
  #isEnabled = false
  #keepsScreenOn = false
  #lineTimer: Timer | undefined

  constructor(core: LyricsCore) {
    super()
    this.#core = core
  }

  get shown(): ShownLyrics {
    return this.#shown
  }

  /** Of lyrics with times; -1 before the first. */
  get currentLine(): number {
    return this.#currentLine
  }

  /** Switched off, the words stay until they have faded. */
  set isEnabled(isEnabled: boolean) {
    if (isEnabled === this.#isEnabled) return
    this.#isEnabled = isEnabled
    if (isEnabled) this.#load()
    else this.#requestCount++
  }

  /** They have faded. */
  clear(): void {
    this.#trackId = undefined
    this.#show({ type: 'nothing' })
  }

  /** Another track may play, or the same one may have been paused. */
  followTrack(): void {
    if (!this.#isEnabled) return
    const { currentlyPlaying: playing } = this.#core.transport.playQueue
    if (playing && playing.track.id !== this.#trackId) this.#load()
    else this.followPosition()
  }

  followPosition(): void {
    this.#goTo(this.#core.transport.playQueue.currentTrackPosition)
  }

  /** Plays on from the line. */
  select({ time }: LrcLine): void {
    this.#core.transport.seek(time)
    this.#goTo(time)
  }

  override dispose(): void {
    this.#requestCount++
    this.#lineTimer?.cancel()
    unawaited(SharedWakeLockInterface.invalidate(this.#wakeLockHolder), 'letting the screen go off')
    super.dispose()
  }

  /** Looks for those of what plays now. */
  #load(): void {
    const track = this.#core.transport.playQueue.currentlyPlaying?.track
    const kind = kindOf(track)
    this.#trackId = track?.id
    const request = ++this.#requestCount
    this.#show({ type: kind === 'none' ? 'none' : 'loading' })
    if (!track || kind === 'none') return
    const show = (found: ShownLyrics) => request === this.#requestCount && this.#show(found)
    const answer = this.#ask(track.id, kind).then(show, () => show({ type: 'failure' }))
    unawaited(answer, 'loading lyrics')
  }

  async #ask(trackId: string, kind: 'standard' | 'timecode'): Promise<ShownLyrics> {
    const { api } = this.#core
    if (kind === 'standard')
      return { type: 'standard', text: (await answered(api.getLyricsForTrack(trackId))).text }
    const { lrcText } = await answered(api.getLRCForTrack(trackId))
    return { type: 'timecode', lines: parseLrcLines(lrcText) }
  }

  #show(shown: ShownLyrics): void {
    this.#shown = shown
    this.#currentLine = -1
    this.followPosition()
    this.notifyListeners()
    const keepsScreenOn = shown.type === 'timecode'
    if (keepsScreenOn === this.#keepsScreenOn) return
    this.#keepsScreenOn = keepsScreenOn
    unawaited(SharedWakeLockInterface.toggle(this.#wakeLockHolder, keepsScreenOn), 'keeping the screen on')
  }

  /** From there on the lines follow each other by the clock, since the player tells its position only now and then. */
  #goTo(position: number): void {
    this.#lineTimer?.cancel()
    if (this.#shown.type !== 'timecode') return
    const { lines } = this.#shown
    const line = lineAt(lines, position)
    if (line !== this.#currentLine) {
      this.#currentLine = line
      this.notifyListeners()
    }
    const next = lines.find(({ time }) => time > position)
    if (next && this.#core.transport.playQueue.state === 'playing')
      this.#lineTimer = clock.after(next.time - position, () => this.#goTo(next.time))
  }
}
