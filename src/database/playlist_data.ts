/*
 * Keeps playlists with their contents in one record. Most fields are stored as they stand; the
 * items alone are turned into a JSON text by `dbItems` and checked against the playlist item
 * schema on the way back. A playlist is identified by `playlistId`, and indexes on the profile and
 * the parent folder let those be used for lookups.
 */
import * as z from 'zod'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { PlaylistItem } from '#src/records/collection_items.ts'
import {
  boolean,
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  queried,
  text,
  texts,
  valueIndex,
} from './entity.ts'

/**
 * Used for writing and reading, so both directions agree on the form of an item.
 */
const items = z.array(PlaylistItem)

/** A playlist as the server last described it. */
export class PlaylistData {
  id = 0
  playlistId = ''
  profileId: string | undefined
  name = ''
  curatedBy: string | undefined
  imageUris: string[] = []
  coverImageUri: string | undefined
  /** The name of a playlist type, or one that this application doesn't know. */
  type = 'tarn'
  /** As the server counts them. */
  itemCount = 0
  /**
   * Held apart from `items`, like the count, and not derived from them: changing the list updates
   * neither number.
   */
  lengthSeconds = 0
  /**
   * Three states: undefined is kept apart from false, and the entity stores both permissions as
   * optional for that reason. A new playlist starts with false.
   */
  canEdit: boolean | undefined = false
  canDelete: boolean | undefined = false
  isDownloadSupported = false
  modificationTime: string | undefined
  items: PlaylistItem[] = []
  /** The playlist folder that holds it. */
  parentId: string | undefined
  focusFilterBlob: string | undefined

  constructor(fields?: Given<PlaylistData, 'playlistId' | 'name'>) {
    fill(this, fields)
  }

  get dbItems(): string {
    return toJsonText(items, this.items)
  }
  set dbItems(text: string) {
    // Replaces the whole list, so a reference to the earlier array no longer shows the playlist's
    // items.
    this.items = fromJsonText(items, text)
  }
}

/**
 * `type` is stored as plain text without a parsing accessor, which lets an unknown type load
 * instead of failing.
 */
export const playlistEntity = entity(import.meta.url, PlaylistData, 37, '8428047276480423331', [
  integer('id', 1, '503207621547927356'),
  text('playlistId', 2, '7051457453927292896', naturalKey(52, '4419353189997188010')),
  text('profileId', 3, '6284791225811700710', hashIndex(53, '155815451399792044'), optional),
  text('name', 4, '6177825468279200438', valueIndex(54, '3597879444670976622')),
  text('curatedBy', 5, '4741889480033507790', optional),
  texts('imageUris', 6, '7211785659571991841'),
  text('type', 7, '40461002473854599'),
  integer('itemCount', 8, '6101800267002623771', valueIndex(55, '5583632140593372987')),
  integer('lengthSeconds', 9, '5454243770436297745', valueIndex(56, '4210067516194198424')),
  boolean('canEdit', 10, '7577446833222048261', optional),
  boolean('canDelete', 11, '3788645020161744403', optional),
  boolean('isDownloadSupported', 12, '6787459259214897399'),
  text('modificationTime', 13, '1554236672602361736', optional, queried),
  text('dbItems', 14, '8837230495183865045'),
  text('parentId', 15, '7685436245486577358', hashIndex(79, '5360817113310990938'), optional),
  text('focusFilterBlob', 16, '9159705369464321762', optional),
  text('coverImageUri', 17, '406600602257500565', optional),
])
