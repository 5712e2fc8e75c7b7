/*
 * Checks how download facts are derived from an item and its track records, and how both kinds of
 * record survive a round trip through JSON. Each test gets a temporary store of its own. Most
 * cases go through `put`, which stores one item "a" with its tracks and returns the facts that
 * `downloadFactsOf` reads back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import { downloadFactsOf } from './download_facts.ts'
import { DownloadableEntity } from './downloadable_entity.ts'
import { temporaryStore } from './testing/temporary_store.ts'
import { downloadedFormatText, TrackDownloadEntity } from './track_download_entity.ts'

let stored: ReturnType<typeof temporaryStore>
beforeEach(() => {
  stored = temporaryStore()
})
afterEach(() => stored[Symbol.dispose]())

/**
 * Tracks are named by their place, "0", "1" and so on, and are pending and referenced by "a"
 * unless the case says otherwise. `item` is spread last, so it can even replace the requested
 * track ids.
 */
const put = (
  dbStatus: string,
  tracks: Partial<TrackDownloadEntity>[],
  item: Partial<DownloadableEntity> = {},
) => {
  const entities = tracks.map(
    (track, index) =>
      new TrackDownloadEntity({ trackId: `${index}`, referencedBy: ['a'], dbStatus: 'pending', ...track }),
  )
  // Tracks of an earlier call would otherwise stay when this one has fewer. The item needs no such
  // step: `objectId` is a natural key, so putting "a" again replaces the old one.
  stored.store.box(TrackDownloadEntity).removeAll()
  stored.store.box(TrackDownloadEntity).putMany(entities)
  const requestedTrackIds = entities.map(({ trackId }) => trackId)
  const entity = new DownloadableEntity({
    objectId: 'a',
    objectType: 'album',
    dbStatus,
    requestedTrackIds,
    ...item,
  })
  stored.store.box(DownloadableEntity).put(entity)
  return downloadFactsOf('a', stored.store)
}

test('how far an item is follows from its tracks, as long as it is not complete', () => {
  // Nothing is stored yet, so these are the facts for an unknown item.
  expect(downloadFactsOf('a', stored.store)).toMatchObject({ progress: 0, requestContextType: 'manual' })
  const done = { dbStatus: 'completed', downloadedSize: 30 } as const
  // 30 + 0 + 30 bytes are there of 40 + 60 + 0, hence 0.6. The third track has no file size: it
  // adds nothing to the total, but its bytes still count as downloaded.
  expect(put('inProgress', [{ ...done, fileSize: 40 }, { fileSize: 60 }, done])).toMatchObject({
    ...{ status: 'inProgress', progress: 0.6, finishedTracks: 2, downloadedSize: 60, completedAt: undefined },
  })
  // With no file size known the total is 0, and progress is 0 instead of a division by zero.
  expect(put('inProgress', [done]).progress).toBe(0)
  // Its turn hasn't come yet, and another item has brought the track.
  expect(put('enqueued', [{ ...done, fileSize: 30, referencedBy: ['b'] }]).progress).toBe(0)
  const completedAt = '2026-01-02T03:04:05.000Z'
  const requested = { completedAt, requestContext: 'smart', requestedTrackIds: ['gone', 'too'] }
  // No track record exists here. A completed item counts as whole all the same, and its finished
  // tracks are the two requested ids.
  expect(put('completed', [], requested)).toMatchObject({
    ...{ progress: 1, finishedTracks: 2, requestContextType: 'smart', completedAt: new Date(completedAt) },
  })
})

test('the format and the quality of an item are those of its tracks', () => {
  const [flac, mp3, wav] = ['Flac', 'Mp3', 'Wav'].map(dbDownloadedTrackFormat => ({
    dbDownloadedTrackFormat,
  }))
  // An undefined argument stands for a track whose record has no format.
  const formatOf = (...tracks: (object | undefined)[]) =>
    DownloadableFormatInfo.ofTracks(
      put(
        'completed',
        tracks.map(track => track ?? {}),
      ).formats,
    )
  expect(formatOf(flac, flac)).toMatchObject({ isMixed: false, format: 'Flac' })
  expect([formatOf(flac, mp3), formatOf(flac, mp3, wav)].map(info => info?.isMixed)).toEqual([true, true])
  expect([formatOf(undefined), formatOf(flac, undefined)]).toEqual([undefined, undefined])
  // "cd" occurs twice and "lossy" once, so the commonest wins.
  expect(put('completed', [{ quality: 'cd' }, { quality: 'lossy' }, { quality: 'cd' }]).quality).toBe('cd')
})

test('a track takes over what its transfer says, and outlasts a logout', () => {
  const playbackInfo = { playbackTrackId: 't' }
  const track = new TrackDownloadEntity({
    trackId: 't',
    referencedBy: ['a'],
    dbStatus: 'pending',
    playbackInfo,
  })
  // The bit rate is deliberately no number here: the rest of the format must still be taken over,
  // as the text below shows.
  track.processETDPMetadata({
    mime_type: 'audio/ogg',
    signal_path: [{ type: 'source' }],
    track_format: { format: 'FLAC', sample_rate: 96_000, bits_per_sample: 24, bit_rate: 'unknown' },
    file_extension: '.OGG',
    track_format_original: { format: 'Wav' },
  })
  expect(track).toMatchObject({ contentType: 'OggFlac', originalContentType: 'Wav' })
  expect(track.playbackInfo?.sourceSignalPath).toEqual([{ type: 'source' }])
  expect(downloadedFormatText(track.downloadedFormat)).toBe('FLAC 96000/24b')
  // Going through real JSON text drops undefined fields, as a file would; `toEqual` treats those
  // as equal to absent ones.
  expect(TrackDownloadEntity.fromJson(JSON.parse(JSON.stringify(track.toJson())))).toEqual(track)

  const item = new DownloadableEntity({ objectId: 'a', objectType: 'album', dbStatus: 'failed' })
  expect(item.toJson()).toMatchObject({ dbDesiredDownloadQualityLevel: '', completedAt: null })
  // Equal also in `requestedAt`: the time from the JSON replaces the one that the constructor
  // sets.
  expect(DownloadableEntity.fromJson(item.toJson())).toEqual(item)
  expect(() => TrackDownloadEntity.fromJson({ trackId: 't' })).toThrow()
})
