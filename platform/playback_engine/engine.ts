import type { Subscription } from 'rxjs'
import * as z from 'zod'
import { clock, delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { listOf } from '#common/json_records.ts'
import type { SoundReport } from '#common/sound.ts'
import type { Port } from '../threads/port.ts'
import { EngineHttp } from './engine_http.ts'
import type { EngineVolume, PlayRecord, StandingEvents } from './engine_library.ts'
import { EngineMessenger, type FeedbackDetails } from './engine_messenger.ts'
import { type EngineSettings, levelingDb, processingOf, readEngineSettings } from './engine_settings.ts'
import { feedback, MediaFailure } from './media_failure.ts'
import { ObfuscationHelper } from './obfuscation_helper.ts'
import { isDownloaded, signalPathOf } from './signal_path.ts'
import { readSoundFacts, type SoundFacts } from './sound_facts.ts'
import type { SoundOutput } from './sound_output.ts'
import type { SoundRelay } from './sound_relay.ts'
import { isFarAway, type SoundSource, SoundSources } from './sound_source.ts'
import { StreamCache } from './stream_cache.ts'

/** One play request, from when it comes until its last feedback. */
interface Request {
  /** Of its sound. */
  readonly id: number
  readonly callbackId: number
  /** With what the cache knows of it, once it is open. */
  record: PlayRecord
  /** Ends the opening. */
  readonly ending: AbortController
  /** When the present step of its start began. */
  stepAt: number
  at: number
  /** It has been asked for over the network. */
  isComing: boolean
  source: SoundSource | undefined
  /** None for a radio stream. */
  facts: SoundFacts | undefined
  /** What played before it, or was to follow, when it was opened. It keeps its loudness, whatever comes later. */
  neighbour: PlayRecord | undefined
  gainDb: number
  hasPlayed: boolean
  /** At the place that is wanted, now. */
  isHeard: boolean
  /** It was heard, and would be if more of it had come; as it was last told. */
  isWaiting: boolean
  /** As it was last told. */
  bufferedTenths: number
}

const format = z.object({
  sample_type: z.string(),
  sample_rate: z.number(),
  bits_per_sample: z.number(),
  channels: z.number(),
})
const VoskConfig = z.object({
  output: z.object({
    type: z.string(),
    supported_formats: listOf(format),
    signal_path: z.unknown().optional(),
  }),
})
type VoskOutput = z.infer<typeof VoskConfig>['output']

/** What the phone's own output takes. */
const usualFormats = [44_100, 48_000, 88_200, 96_000].flatMap(sample_rate =>
  [16, 24].map(bits_per_sample => ({ sample_type: 'pcm', sample_rate, bits_per_sample, channels: 2 })),
)

/** Plays one request, and after it, without a gap, another. */
export class Engine {
  readonly #messenger: EngineMessenger
  readonly #output: SoundOutput
  readonly #relay: SoundRelay
  readonly #http = new EngineHttp()
  readonly #listening: Subscription
  #sources: SoundSources | undefined
  #vosk: VoskOutput | undefined
  #playing: Request | undefined
  #queued: Request | undefined
  /** Of the queue. */
  #lastCleared = 0
  #isPaused = false
  #isClipping = false
  /** Of the loudspeaker, as far as there is one. */
  #outputRate: number | undefined
  #settings: EngineSettings | undefined
  #volume = 1
  #isMuted = false

  constructor(port: Port, events: StandingEvents, output: SoundOutput, relay: SoundRelay) {
    this.#messenger = new EngineMessenger(port, events)
    this.#output = output
    this.#relay = relay
    this.#listening = output.reports.subscribe(report => this.#hear(report))
  }

  /** False for a configuration that makes no sense. */
  configure(cacheDirectory: string, voskConfig: string): boolean {
    const cache = new StreamCache(cacheDirectory)
    unawaited(cache.removeDrafts(), 'Tidying the stream cache')
    this.#sources = new SoundSources(this.#http, cache)
    return this.reconfigure(voskConfig)
  }

  reconfigure(voskConfig: string): boolean {
    try {
      this.#vosk = VoskConfig.parse(JSON.parse(voskConfig)).output
    } catch {
      return false
    }
    this.#output.isSilent = this.#vosk.type === 'null'
    return true
  }

  dispose(): void {
    this.clear()
    this.#listening.unsubscribe()
    this.#http.close()
  }

  // — What the application asks for —

  play(callbackId: number, record: PlayRecord): void {
    const request: Request = {
      id: nextSound++,
      callbackId,
      record,
      ending: new AbortController(),
      stepAt: clock.elapsed(),
      at: record.seekMs,
      isComing: false,
      source: undefined,
      facts: undefined,
      neighbour: undefined,
      gainDb: 0,
      hasPlayed: false,
      isHeard: false,
      isWaiting: false,
      bufferedTenths: 0,
    }
    if (record.mode === 0) {
      this.#end(this.#playing, feedback.stoppedUser)
      this.#playing = request
      this.#isPaused = record.startPaused
    } else {
      this.#end(this.#queued, feedback.queueSlotCleared)
      this.#queued = request
    }
    this.#tell(request, feedback.loading)
    if (this.#output.isTaken && request === this.#playing && !this.#isPaused)
      return this.#end(request, feedback.stoppedDeviceInUse)
    unawaited(this.#open(request), 'Opening a sound')
  }

  /** Answers whether anything plays or not. */
  pause(isPaused: boolean | 'toggle', callbackId: number): void {
    const wasPaused = this.#isPaused
    this.#isPaused = isPaused === 'toggle' ? !this.#isPaused : isPaused
    if (!this.#isPaused && this.#output.isTaken) this.#end(this.#playing, feedback.stoppedDeviceInUse)
    if (wasPaused && !this.#isPaused && this.#playing) this.#resume(this.#playing)
    this.#output.send({ type: 'pause', isPaused: this.#isPaused })
    this.#messenger.pauseAnswer(callbackId, this.#isPaused)
  }

  seek(requestId: number, positionMs: number, callbackId: number): void {
    const request = this.#playing
    const isMeant = request?.record.requestId === requestId
    if (isMeant) {
      request.at = positionMs
      request.isHeard = false
      // What follows has begun to come, and would go on taking half of the line. It is asked for again.
      const { source, isComing } = this.#queued ?? {}
      if (isComing && (source?.bytes.part ?? 0) < 1 && isStillComing(request)) this.clearQueued()
      this.#output.send({ type: 'seek', id: request.id, at: positionMs })
    }
    this.#messenger.seekAnswer(callbackId, isMeant)
  }

  clearQueued(): void {
    this.#end(this.#queued, feedback.queueSlotCleared)
  }

  clear(): void {
    this.#end(this.#playing, feedback.stoppedUser)
    this.clearQueued()
  }

  /** Another application has taken the output while something was heard. */
  loseOutput(): void {
    if (this.#isPaused || !this.#playing) return
    const reason = JSON.stringify({ reason: 'lost' })
    this.clearQueued()
    this.#end(this.#playing, feedback.stoppedLostEndpoint, reason)
  }

  command({ command, token = '' }: { command: string; token?: string | undefined }): void {
    if (command === 'aboutToPlay-Clear' || command === 'clearBothSlots') this.clear()
    if (command !== 'requestVoskFormats') return
    const formats = this.#vosk?.supported_formats ?? []
    this.#messenger.bus({
      id: 'vosk output formats',
      token,
      format_list: formats.length > 0 ? formats : usualFormats,
    })
  }

  setSchemeExpansion(scheme: string, expansion: string): void {
    this.#http.setSchemeExpansion(scheme, expansion)
  }

  /** False for a text that makes no sense. */
  setSettings(text: string): boolean {
    const settings = readEngineSettings(ObfuscationHelper.deobfuscate(text))
    if (!settings) return false
    this.#settings = settings
    this.#output.send({ type: 'process', processing: processingOf(settings) })
    const present = this.#requests
    for (const request of present) this.#level(request)
    this.#output.send({ type: 'level', gainsDb: present.map(({ id, gainDb }) => ({ id, gainDb })) })
    this.#tellSignalPaths()
    return true
  }

  setVolume(volume: number, isMuted: boolean): void {
    const wasFull = this.#volume === 1
    this.#volume = Math.min(Math.max(volume, 0), 1)
    this.#isMuted = isMuted
    if (wasFull !== (this.#volume === 1)) this.#tellSignalPaths()
    this.#output.send({ type: 'volume', level: isMuted ? 0 : this.#volume })
    this.#messenger.volume(this.volume)
  }

  get volume(): EngineVolume {
    return { rangeMin: 0, rangeMax: 1, level: this.#volume, muted: this.#isMuted }
  }

  // — A request's life —

  async #open(request: Request): Promise<void> {
    const { record, ending } = request
    const askedAt = clock.elapsed()
    let source: SoundSource | undefined
    try {
      if (!this.#sources)
        throw new MediaFailure('stoppedOpenFailed', 'engine', 'The engine is not configured')
      if (isFarAway(record)) {
        await this.#letPlayingCome(request)
        request.isComing = true
      }
      const onTitle = (title: string) => this.#tellInfo(request, 'subtitle', title)
      source = await this.#sources.open(record, ending.signal, onTitle, askedAt)
      if (!record.isRadioStream) request.facts = await readSoundFacts(source, record.durationMs)
    } catch (error) {
      source?.bytes.release()
      if (!ending.signal.aborted) this.#fail(request, error)
      return
    }
    if (ending.signal.aborted) return source.bytes.release()
    request.source = source
    if (source.isFromCache) request.record = { ...record, ...source.facts }
    request.neighbour = (request === this.#playing ? this.#queued : this.#playing)?.record
    this.#level(request)
    this.#tellBus(request)
    const sound = {
      id: request.id,
      address: this.#relay.offer(String(request.id), source.bytes),
      lengthMs: request.facts?.length,
      musicEndMs: request.facts?.musicEnd,
      gainDb: request.gainDb,
    }
    // What was queued may have become what plays in the meantime.
    if (request === this.#queued) {
      this.#tell(request, feedback.queueSlotSet)
      this.#tellFacts(request)
      this.#output.send({ type: 'queue', sound })
    } else {
      this.#tellStart(request)
      this.#tellFacts(request)
      if (this.#isPaused) this.#tell(request, feedback.startPaused)
      this.#output.send({ type: 'play', sound, at: request.at, isPaused: this.#isPaused })
    }
  }

  /** What follows would take half of the line, on which a slow one has nothing to spare. */
  async #letPlayingCome(request: Request): Promise<void> {
    while (request === this.#queued && this.#playing && isStillComing(this.#playing))
      await delay(look, request.ending.signal)
  }

  /** The last that is told of a request; it takes its place and its sound away. */
  #end(request: Request | undefined, type: number, reason = ''): void {
    if (!request) return
    if (request === this.#queued) {
      this.#queued = undefined
      this.#lastCleared = request.id
      if (request.source) this.#output.send({ type: 'queue', sound: undefined })
    } else {
      this.#playing = undefined
      if (request.source) this.#output.send({ type: 'stop', id: request.id })
    }
    if (request.source) request.source.bytes.release()
    else request.ending.abort()
    this.#relay.withdraw(String(request.id))
    this.#tell(request, type, { isLast: true, reason })
  }

  #fail(request: Request, error: unknown): void {
    const failure =
      error instanceof MediaFailure ? error : new MediaFailure('stoppedOpenFailed', 'engine', String(error))
    if (failure.isConnectivity) this.#messenger.connectivityError()
    // That something isn't in the cache is an answer, not a failure.
    if (failure.code !== 'cache') {
      this.#messenger.failure(request.record.mediaUrl, failure, request.record.requestId)
    }
    this.#end(request, failure.feedback)
  }

  #hear(report: SoundReport): void {
    if (report.type === 'button') return this.#messenger.transportControl({ button: report.button })
    if (report.type === 'seekButton') return
    const playing = this.#playing?.id === report.id ? this.#playing : undefined
    switch (report.type) {
      case 'started':
        if (playing && report.outputRate !== this.#outputRate) {
          this.#outputRate = report.outputRate
          this.#tellSignalPaths()
        }
        if (playing) this.#begin(playing, report.at)
        // Cleared from the queue in the moment in which its turn came.
        else if (report.id === this.#lastCleared) this.#output.send({ type: 'stop', id: report.id })
        return
      case 'time':
        if (!playing) return
        this.#tellWaiting(playing, report.isWaiting === true)
        playing.isHeard = !report.isWaiting
        if (report.isWaiting) return
        playing.at = report.at
        this.#tell(playing, feedback.time, { ms: report.at })
        for (const request of this.#requests) this.#tellBuffer(request, request === playing ? report.at : 0)
        if (report.isClipping === this.#isClipping) return
        this.#isClipping = report.isClipping
        return this.#tellInfo(playing, 'clipping', this.#isClipping ? '1' : '0')
      case 'ended':
        if (playing) this.#goOn(playing)
        return
      case 'failed': {
        const request = playing ?? (this.#queued?.id === report.id ? this.#queued : undefined)
        const { reason, message } = report
        // Of what was heard, the rest is refused: its address may have expired, and is asked for anew after this.
        const brokenOff = request?.record.isRadioStream ? 'stoppedMediaTooSlow' : 'stoppedCorruptMedia'
        const stops = {
          corrupt: 'stoppedCorruptMedia',
          codec: 'stoppedMissingCodec',
          slow: playing?.hasPlayed ? brokenOff : 'stoppedOpenFailed',
        } as const
        if (request) this.#fail(request, new MediaFailure(stops[reason], reason, message))
      }
    }
  }

  /** Going on after a pause is a start of its own, and what has been heard before is heard at once. */
  #resume(request: Request): void {
    request.stepAt = clock.elapsed()
    if (!request.hasPlayed) return
    this.#tellStart(request, { resuming: true })
    this.#tellTime(request, 'playback startup adj', 0)
  }

  #begin(request: Request, at: number): void {
    if (!request.hasPlayed) {
      request.hasPlayed = true
      this.#tellTime(request, 'output startup', clock.elapsed() - request.stepAt)
      // Until this the application takes the start for unfinished.
      this.#tellTime(request, 'playback startup adj', 0)
    }
    this.#isClipping = false
    this.#tellWaiting(request, false)
    this.#tell(request, feedback.playing)
    this.#tell(request, feedback.time, { ms: at })
  }

  #goOn(ended: Request): void {
    const next = this.#queued
    this.#end(ended, next ? feedback.onToNext : feedback.stoppedNaturally)
    this.#playing = next
    this.#queued = undefined
  }

  #level(request: Request): void {
    request.gainDb = levelingDb(this.#settings, request.record, request.neighbour)
  }

  // — What the application is told —

  #tell({ callbackId, record }: Request, type: number, details?: FeedbackDetails): void {
    this.#messenger.feedback(callbackId, record.requestId, type, details)
  }

  #tellInfo(request: Request, key: string, value: string): void {
    this.#tell(request, feedback.info, { key, value })
  }

  /** What was never heard is loading anyway. */
  #tellWaiting(request: Request, isWaiting: boolean): void {
    if (!request.hasPlayed || isWaiting === request.isWaiting) return
    request.isWaiting = isWaiting
    this.#tellInfo(request, 'waiting', isWaiting ? '1' : '0')
  }

  #tellTime(request: Request, measurement: string, time: number): void {
    this.#tellInfo(request, 'profiling_time_info', JSON.stringify({ measurement, time }))
  }

  #tellStart(request: Request, { resuming = request.record.seekMs > 0 } = {}): void {
    const { record, source, facts } = request
    const service = record.contentSource.charAt(0).toLowerCase()
    const letter =
      (source?.isFromCache && 'x') ||
      (isDownloaded(record) && 'd') ||
      (record.isExternalSource && 'tqkn'.includes(service) && service) ||
      'c'
    const information = {
      media_source: letter,
      media_format: facts?.codec ?? 'stream',
      sample_format: 'pcm',
      vosk_initialised: true,
      resuming,
      init_decoder_time: 0,
      buffering_time: clock.elapsed() - request.stepAt,
    }
    request.stepAt = clock.elapsed()
    this.#tellInfo(request, 'profiling_info', JSON.stringify(information))
  }

  #tellFacts(request: Request): void {
    if (request.facts) this.#tell(request, feedback.duration, { ms: request.facts.length })
    this.#tellSignalPath(request)
  }

  get #requests(): Request[] {
    return [this.#playing, this.#queued].filter(request => request !== undefined)
  }

  #tellSignalPaths(): void {
    for (const request of this.#requests) if (request.source) this.#tellSignalPath(request)
  }

  #tellSignalPath(request: Request): void {
    const path = signalPathOf(request, {
      settings: this.#settings,
      volume: this.#volume,
      rate: this.#outputRate,
      stages: this.#vosk?.signal_path,
    })
    const text = JSON.stringify({ signal_path: path })
    this.#tellInfo(request, 'signal_path', ObfuscationHelper.obfuscate(text))
  }

  // For diagnostics alone.

  /** How much of the next seconds is there, whenever that is another tenth. */
  #tellBuffer(request: Request, at: number): void {
    const { source, facts } = request
    const wanted = facts ? Math.min(wantedAhead, facts.length - at) : 0
    if (!source || !facts || wanted <= 0) return
    const ahead = (source.bytes.part ?? 1) * facts.length - at
    const tenths = Math.round((10 * Math.max(0, Math.min(wanted, ahead))) / wanted)
    if (tenths === request.bufferedTenths) return
    request.bufferedTenths = tenths
    const [secsBuffered, bufferTarget] = [(wanted * tenths) / 10_000, wanted / 1000]
    this.#messenger.bus({ subject: 'buffering', ...trackOf(request), secsBuffered, bufferTarget })
  }

  #tellBus(request: Request): void {
    const { source, facts } = request
    const track = trackOf(request)
    if (source?.isFromCache) this.#messenger.bus({ subject: 'cacheTest', ...track, fullyCached: true })
    if (facts) {
      this.#messenger.bus({
        subject: 'trackFormat',
        ...track,
        sampleRate: facts.sampleRate,
        bitsPerSample: facts.bitsPerSample,
        channelCount: facts.channels,
        format: facts.codec.toUpperCase(),
        contentSource: source?.facts.contentSource || 'Local',
      })
    }
    const slot = request === this.#queued ? 'queued' : 'play'
    this.#messenger.bus({ subject: 'trackState', slot, ...track, state: 'Ready' })
  }
}

let nextSound = 1

/**
 * In milliseconds: what is heard so far ahead of all that has come is read on a way of its own, and what lies between may
 * never come. What follows is then opened so long before its turn, unless somebody waits for more of what plays.
 */
const farAhead = 15_000
const look = 250

function isStillComing({ source, facts, at, isHeard }: Request): boolean {
  if (!source) return true
  const { part = 1, isWantedAhead = false } = source.bytes
  if (!facts || part >= 1) return false
  const isFarAhead = at - part * facts.length > farAhead
  return !isFarAhead || !isHeard || isWantedAhead || facts.length - at > farAhead
}

/** Milliseconds of sound that had better be there before they are heard. */
const wantedAhead = 10_000

/** As the application's diagnostics know it. */
const trackOf = ({ record, source }: Request) => {
  const quality = source?.isFromCache ? `-${record.mediaUrl.split(':')[1]}` : ''
  return { trackId: record.trackId + quality, id: record.requestId }
}
