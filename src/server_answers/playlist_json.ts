/*
 * Translates playlists and the items in them between the server's JSON and PlaylistData, with
 * defaults for absent fields.
 */
import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistItem } from '#src/records/collection_items.ts'

const falseIfAbsent = orElse(z.boolean(), () => false)
/**
 * Makes a missing count or length the same as a real 0, so readers can't tell an unknown size from
 * an empty playlist.
 */
const zeroIfAbsent = orElse(wholeNumber, () => 0)

const WrittenPlaylist = z.object({
  playlistId: z.string(),
  profileId: orNone(z.string()),
  name: z.string(),
  curatedBy: orNone(z.string()),
  imageUris: listOf(z.string()),
  coverImageUri: orNone(z.string()),
  type: orElse(z.string(), () => 'tarn'),
  itemCount: zeroIfAbsent,
  lengthSeconds: zeroIfAbsent,
  canEdit: falseIfAbsent,
  canDelete: falseIfAbsent,
  isDownloadSupported: falseIfAbsent,
  focusFilterBlob: orNone(z.string()),
  modificationTime: orNone(z.string()),
  items: listOf(PlaylistItem),
  parentId: orNone(z.string()),
})

/** A playlist, as the server describes it. */
export const PlaylistJson = z.codec(WrittenPlaylist, z.instanceof(PlaylistData), {
  decode: fields => new PlaylistData(fields),
  // The cast only satisfies the type checker and converts nothing: the fields must already have
  // the written form, which the schema checks on encoding.
  encode: playlist => playlist as z.infer<typeof WrittenPlaylist>,
})
