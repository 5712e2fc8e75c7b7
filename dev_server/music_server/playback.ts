/*
 * Serves the sound of tracks, the facts a phone needs to play them, and their lyrics. A phone asks
 * for the info of a track, while a player fetches the sound at a signed address, either in ranges
 * for seeking or as packets for a download. Both take the quality from the query and describe the
 * way of the signal with `signalPath`. Plain and timed lyrics come from the same verses, so their
 * lines agree.
 */
import { hlsPlaylist } from '../hls.ts'
import { type Answer, bytes, json, missing, nothing, Refusal } from '../http/answers.ts'
import { extensions, type Quality, sampleRateOf } from '../library/audio.ts'
import type { Track } from '../library/library.ts'
import { Seeded } from '../library/seeded.ts'
import { songFor } from '../library/songs.ts'
import { openTo } from './guards.ts'
import type { MusicServer } from './music_server.ts'
import { packets } from './packets.ts'

const qualities: Quality[] = ['lossy', 'lossyHigh', 'cd', 'original']
/**
 * No quality in the query means the original; a word that isn't in the list is refused with 400.
 */
const qualityOf = (query: URLSearchParams): Quality => {
  const quality = qualities.find(word => word === (query.get('quality') ?? 'original'))
  if (!quality) throw new Refusal(400, 'There is no such quality')
  return quality
}

const trackOf = (server: MusicServer, id = '') => {
  const track = server.library.tracks.get(id)
  if (!track) throw missing('such track')
  return track
}

/** A part of a file, as players ask for it when they seek. */
function ranged(type: string, content: Uint8Array, range: string | string[] | undefined): Answer {
  const headers = { 'accept-ranges': 'bytes' }
  // Reads a single range. Without a header, or with several ranges or another unit, nothing
  // matches and the whole file is sent.
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(String(range ?? '')) ?? []
  if (!first && !last) return bytes(type, content, headers)
  // Without a first place, the number counts from the end: "bytes=-500" of 2000 bytes starts at
  // 1500. If more is asked for than there is, it starts at 0.
  const start = first ? Number(first) : Math.max(0, content.length - Number(last))
  const end = first && last ? Math.min(Number(last), content.length - 1) : content.length - 1
  // The star with the length tells the player how long the file is, so that it can ask again
  // within it.
  if (start > end || start >= content.length) {
    return nothing(416, { ...headers, 'content-range': `bytes */${content.length}` })
  }
  const place = { 'content-range': `bytes ${start}-${end}/${content.length}` }
  // `end` is the last byte to send, but `subarray` stops before its second argument.
  return bytes(type, content.subarray(start, end + 1), { ...headers, ...place }, 206)
}

const signalPath = (server: MusicServer, track: Track, quality: Quality) => {
  const album = server.library.albums.get(track.albumId)!
  const source = {
    type: 'source',
    format: album.format ?? 'Flac',
    quality: 'lossless',
    sample_rate: sampleRateOf(album, 'original'),
    bits_per_sample: 16,
    channels: 2,
  }
  // The sample rate decides: where it stays that of the source, no second step is shown.
  if (sampleRateOf(album, quality) === source.sample_rate) return [source]
  const after = { original: 'lossless', cd: 'lossless', lossyHigh: 'high', lossy: 'low' }[quality]
  return [source, { type: 'transcoding', quality: after }]
}

/** Verse by verse, with the times at which the lines are sung. */
function lyricsOf({ library }: MusicServer, track: Track): { at: number; line: string }[][] {
  const genres = library.albums.get(track.albumId)?.genres ?? []
  // The seed is made from the title, so that both lyrics routes get the same words for a track.
  const song = songFor(genres, new Seeded(`${track.title} lyrics`))
  // Short songs have fewer verses, and each verse begins with a bar without words.
  const verses = song.slice(0, Math.max(1, Math.floor(track.seconds / 22)))
  // Leaves 7 seconds before the first verse and 7 after the last. A track of 100 seconds with four
  // verses gives each 21.5 seconds, starting at 7, 28.5, 50 and 71.5.
  const each = (track.seconds - 14) / verses.length
  // The added 0.6 makes the pause after a verse longer than that between lines: with four lines in
  // 21.5 seconds they are about 4.7 seconds apart, and the next verse follows about 7.5 seconds
  // after the last one.
  return verses.map((lines, verse) =>
    lines.map((line, index) => ({ at: 7 + verse * each + (index * each) / (lines.length + 0.6), line })),
  )
}

/**
 * 75.5 seconds become "[01:15.50]". The seconds are padded to five characters, as the point and
 * the two decimals count too.
 */
const lrcTime = (seconds: number) =>
  `[${String(Math.floor(seconds / 60)).padStart(2, '0')}:${(seconds % 60).toFixed(2).padStart(5, '0')}]`

export const playbackRoutes = [
  openTo.phones.get('/playback/info/:id', ({ home, params, query }) => {
    const track = trackOf(home, params.id)
    const quality = qualityOf(query)
    return json({
      playbackTrackId: track.id,
      trackGainDb: -3.2,
      trackPeakDb: -2.1,
      albumGainDb: -3.5,
      albumPeakDb: -1.8,
      noiseStartMs: 0,
      noiseEndMs: track.seconds * 1000,
      // The phone puts the address in that the cloud gives it.
      hlsPlaylist:
        home.library.albums.get(track.albumId)?.service === 'TIDAL'
          ? hlsPlaylist(home.audioOf(track.id, quality), '__PLAYBACK_URI__')
          : null,
      lossyBitrate: null,
      sourceSignalPath: signalPath(home, track, quality),
    })
  }),

  // The address that the cloud has signed; a download changes its other parameters.
  openTo.players.get('/playback/:id', ({ home, params, query, request }) => {
    const track = trackOf(home, params.id)
    if (query.get('signature') !== home.signatureOf(track.id))
      throw new Refusal(403, 'The address is not signed')
    const quality = qualityOf(query)
    const file = home.audioOf(track.id, quality)
    if (query.get('mode') !== 'download') return ranged(file.type, file.bytes, request.headers.range)
    const { format } = file
    // `bit_rate` below is in kilobits and that of uncompressed sound, whatever the format: 44100 *
    // 16 * 2 / 1000 = 1411.2.
    const sampleRate = sampleRateOf(home.library.albums.get(track.albumId)!, quality)
    const facts = {
      mime_type: file.type,
      signal_path: signalPath(home, track, quality),
      track_format: {
        format,
        bit_rate: (sampleRate * 16 * 2) / 1000,
        sample_rate: sampleRate,
        bits_per_sample: 16,
        channels: 2,
      },
      file_extension: `.${extensions[format]}`,
      track_format_original: { format },
    }
    return packets(file.bytes, facts, home.packetTrouble)
  }),

  openTo.phones.get('/tracks/:id/lyrics', ({ home, params }) => {
    const track = trackOf(home, params.id)
    if (!track.hasLyrics) throw missing('text of this track')
    const text = lyricsOf(home, track)
      .map(verse => verse.map(({ line }) => line).join('\n'))
      .join('\n\n')
    return json({ text, author: null, publisher: 'Tarn Songbook' })
  }),
  openTo.phones.get('/tracks/:id/lrc', ({ home, params }) => {
    const track = trackOf(home, params.id)
    if (!track.hasLyrics) throw missing('text of this track')
    const lines = lyricsOf(home, track)
      .flat()
      .map(({ at, line }) => `${lrcTime(at)}${line}`)
    // The last time has no words, so the last line doesn't stay until the end. Verses end 7
    // seconds before the track does, so this mark, at 4 seconds before, comes after all of them.
    const lrcText = [`[ti:${track.title}]`, ...lines, lrcTime(track.seconds - 4)].join('\n')
    return json({ lrcText, author: null, publisher: 'Tarn Songbook' })
  }),
]
