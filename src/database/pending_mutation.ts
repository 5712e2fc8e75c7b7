/*
 * Records library edits until they are delivered, with one flat class for every kind of edit: the
 * common fields say who changed which object and how, and the optional groups apply to recents,
 * play history or downloads. Structured values reach the store as JSON text through the `db`
 * accessors, which check them against their schemas when they are read back. The item lists have
 * no schema of their own: `objectType` selects it, so that field has to be right before they are
 * converted in either direction.
 */
import * as z from 'zod'
import { fromJsonText, type JsonObject, jsonObject, toJsonText } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import { type CollectionItem, PlaylistItem, TagItem } from '#src/records/collection_items.ts'
import { MutationType } from '#src/records/edits/mutation_type.ts'
import { RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'
import { FolderContentLocation } from '#src/records/folder_content_location.ts'
import { SyncMetadataObject } from '#src/records/sync_metadata_object.ts'
import { entity, fill, type Given, hashIndex, integer, optional, queried, text } from './entity.ts'

/**
 * Both schemas are widened to the common item type, so that `itemsOf` can return either and its
 * callers needn't tell them apart.
 */
const playlistItems: z.ZodType<CollectionItem[]> = z.array(PlaylistItem)
const tagItems: z.ZodType<CollectionItem[]> = z.array(TagItem)
/**
 * Only `playlist` selects playlist items; any other object type, even an empty one, gets tag
 * items. Lists written under one type and read under the other would go through the wrong schema.
 */
const itemsOf = ({ objectType }: PendingMutation) => (objectType === 'playlist' ? playlistItems : tagItems)
/**
 * Each entry maps strings to numbers, so a nested object or a text as a value fails the check.
 */
const ranges = z.array(z.record(z.string(), z.number()))

/** A library edit made on the phone that no synchronisation has delivered yet. Stored ones never change. */
export class PendingMutation {
  id = 0
  profileId = ''
  /** When it was made, in UTC. */
  timestamp = ''
  objectId = ''
  objectType = ''
  /**
   * Without a starting value, so an edit made without fields has none until `dbMutationType` or
   * the caller sets it.
   */
  mutationType!: MutationType
  rating: number | undefined
  name: string | undefined
  newProfileId: string | undefined
  focusFilterBlob: string | undefined
  parentId: string | undefined
  /** Of a playlist when that is the object's type, else of a tag. */
  items: CollectionItem[] | undefined
  /** The list that the user changed into `items`: what others have done to it since is not this edit's doing. */
  itemsBefore: CollectionItem[] | undefined
  /** The folder that a mark is on. */
  contentLocation: FolderContentLocation | undefined

  // Of recents
  type: RecentMutationType | undefined
  text: string | undefined
  localizedName: string | undefined
  /** Stays on the phone. */
  extraData: JsonObject | undefined

  // Of the play history
  playedSeconds: number | undefined
  lengthSeconds: number | undefined
  contextType: string | undefined
  contextId: string | undefined
  playedHow: string | undefined
  format: string | undefined
  startedAt: string | undefined
  endedAt: string | undefined
  ranges: Record<string, number>[] | undefined

  // Of downloads
  item: SyncMetadataObject | undefined
  downloadMode: string | undefined
  downloadQuality: string | undefined
  downloadSizeBytes: number | undefined
  removalReason: string | undefined

  constructor(fields?: Given<PendingMutation, 'objectId' | 'objectType' | 'profileId' | 'mutationType'>) {
    // Stamped only when fields are given: a bare instance keeps the empty text and isn't passed
    // off as an edit made now. It comes before `fill`, so the fields have the last word.
    if (fields) this.timestamp = utcNow()
    fill(this, fields)
  }

  get dbMutationType(): string {
    return this.mutationType
  }
  set dbMutationType(name: string) {
    // Uses `safeParse` so that the error can name the refused text. The field is assigned only
    // after the check, so a failure leaves it as it was.
    const type = MutationType.safeParse(name)
    if (!type.success) throw new Error(`Unsupported type type: ${name}`)
    this.mutationType = type.data
  }

  get dbType(): string | undefined {
    // Unlike `mutationType`, this value is encoded, since its stored text may differ from its form
    // in memory. The setter decodes it with the same schema.
    return this.type && RecentMutationType.encode(this.type)
  }
  set dbType(text: string | undefined) {
    // Returns without clearing, so a type that is already set survives an undefined text. The
    // setters for the lists do clear theirs.
    if (text === undefined) return
    const type = RecentMutationType.safeParse(text)
    if (!type.success) throw new Error(`unsupported recent mutation type, received: ${text}`)
    this.type = type.data
  }

  get dbItems(): string | undefined {
    // An empty list is truthy and is written as `[]`, so an edit that emptied a list stays
    // distinct from one that didn't touch it, which is stored as none.
    return this.items && toJsonText(itemsOf(this), this.items)
  }
  set dbItems(text: string | undefined) {
    this.items = text === undefined ? undefined : fromJsonText(itemsOf(this), text)
  }

  get dbItemsBefore(): string | undefined {
    // Goes through the same schema as `items`, so the two lists can be compared entry by entry
    // after loading.
    return this.itemsBefore && toJsonText(itemsOf(this), this.itemsBefore)
  }
  set dbItemsBefore(text: string | undefined) {
    this.itemsBefore = text === undefined ? undefined : fromJsonText(itemsOf(this), text)
  }

  get dbItem(): string | undefined {
    return this.item && toJsonText(SyncMetadataObject, this.item)
  }
  /** An object without its names counts as none. */
  set dbItem(text: string | undefined) {
    // Parsed without a schema first, because an incomplete object is to be skipped and not
    // refused. For example, `{"objectId":"a"}` has no type and leaves `item` untouched, as does
    // the text `null`, which the optional chaining covers. With both names present, the schema
    // decides and may throw; so does text that isn't JSON.
    const item = text === undefined ? undefined : JSON.parse(text)
    if (item?.objectId == null || item.objectType == null) return
    this.item = SyncMetadataObject.parse(item)
  }

  /** Queries compare the whole text. */
  get dbContentLocation(): string | undefined {
    // A query has to build its text in just this way. If the order of the properties or the
    // schema's output changed, records stored earlier would no longer match the same location.
    return this.contentLocation && toJsonText(FolderContentLocation, this.contentLocation)
  }
  set dbContentLocation(text: string | undefined) {
    this.contentLocation = text === undefined ? undefined : fromJsonText(FolderContentLocation, text)
  }

  get dbRanges(): string | undefined {
    // As with the items, an empty list is stored as `[]` and only undefined as none.
    return this.ranges && toJsonText(ranges, this.ranges)
  }
  set dbRanges(text: string | undefined) {
    this.ranges = text === undefined ? undefined : fromJsonText(ranges, text)
  }

  get dbExtraData(): string | undefined {
    return this.extraData && JSON.stringify(this.extraData)
  }
  set dbExtraData(text: string | undefined) {
    // Any JSON object will do here, as no narrower schema applies to it.
    this.extraData = text === undefined ? undefined : fromJsonText(jsonObject, text)
  }
}

/**
 * The names must be those of the class's fields and accessors: for structured values the `db`
 * accessor is listed and not the field behind it. `dbContentLocation` is marked as queried but has
 * no index, while the ids, the types and the timestamp have one.
 */
export const pendingMutationEntity = entity(import.meta.url, PendingMutation, 55, '3411998340123291934', [
  integer('id', 1, '7129892426360056168'),
  text('profileId', 2, '8444415572356544743', hashIndex(99, '6854231021690603609')),
  text('timestamp', 3, '407213256419764696', hashIndex(100, '34316377737302448')),
  text('objectId', 4, '1446639076219452196', hashIndex(101, '6472988829758476826')),
  text('objectType', 5, '7834055572916094093', hashIndex(102, '2837255724403015684')),
  integer('rating', 6, '6505300804428156030', optional),
  text('name', 7, '9046123675928609736', optional),
  text('newProfileId', 8, '6446341570147082879', optional),
  text('focusFilterBlob', 9, '5602136409889649265', optional),
  text('parentId', 10, '3885263294438367801', hashIndex(103, '8192118223306544002'), optional),
  text('text', 11, '5977130216660108189', optional),
  text('localizedName', 12, '3113982423338180196', optional),
  integer('playedSeconds', 13, '8235971225657494550', optional),
  integer('lengthSeconds', 14, '6624320858017306405', optional),
  text('contextType', 15, '8008281972848825037', optional),
  text('contextId', 16, '4649246718070063503', optional),
  text('playedHow', 17, '7967465544371278722', optional),
  text('downloadMode', 18, '2630180617534621058', optional),
  text('downloadQuality', 19, '325222490899364425', optional),
  integer('downloadSizeBytes', 20, '3409487705327807347', optional),
  text('removalReason', 21, '5726787567966245102', optional),
  text('dbExtraData', 22, '4283926742630273848', optional),
  text('dbMutationType', 23, '7209129100404584119', hashIndex(104, '4642919239349109022')),
  text('dbType', 24, '2072140197985158334', optional),
  text('dbItems', 25, '3235577350308874702', optional),
  text('dbItem', 26, '1705846013474478667', optional),
  text('dbContentLocation', 27, '6387912042343619805', optional, queried),
  text('format', 28, '1691065804608586693', optional),
  text('startedAt', 29, '2183976656587972138', optional),
  text('endedAt', 30, '967106268475114966', optional),
  text('dbRanges', 31, '8700053633861832220', optional),
  text('dbItemsBefore', 32, '4133556285353855872', optional),
])
