/*
 * Builds one text about the stored recents, meant for the clipboard: a head with context and
 * counts, then a row for each recent from the newest on, then an end mark. Two limits apply one
 * after the other, first on the rows read from the store and then on the bytes of the text. The
 * head is made first because its size decides how much room the rows have. Each row also says
 * whether the list of what was played would have it, which is worked out from the stored recent,
 * the pending deletes and what the phone knows of the album.
 */
import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import type { Core } from '#src/core/core.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { EnvConfig } from '#src/environment/env_config.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import { played } from '#src/library/recents/recent_manager.ts'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { Logger } from '#src/logging/logger.ts'
import { countEach, type RecentEntry, recentEntryOf } from './recent_entry.ts'

const logger = Logger.named('RecentsDebugInfo')

const mostRows = 1000
const mostKilobytes = 600
/** For the lines after the rows. */
const endBytes = 64

type SnapshotCore = Pick<
  Core,
  'connectivity' | 'isSyncInProgress' | 'objects' | 'profile' | 'recentManager' | 'store'
>

/**
 * Gives for example `{play: 10, search: 1}`, and `{}` when there is nothing to count.
 */
const textOf = (counts: ReadonlyMap<string, number>) =>
  `{${[...counts].map(([name, count]) => `${name}: ${count}`).join(', ')}}`

/** All that is known of what was played, searched for and added, to be pasted into a report. */
export async function recentsSnapshot(core: SnapshotCore): Promise<string> {
  const { connectivity, profile, recentManager, store } = core
  const stored = store.box(RecentData)
  const total = stored.count()
  const entries = stored
    .query({}, { orderBy: { time: 'descending' }, limit: mostRows })
    .find()
    .map(recentEntryOf)
  // These stay among the entries and get their rows, marked `parse=FAIL`. Here they are only
  // counted and logged.
  const unreadable = entries.filter(({ recent }) => !recent)
  for (const { recentId } of unreadable)
    logger.warning(`recents_debug_info: failed to parse recent JSON for ${recentId}`)
  const mutations = store.box(PendingMutation).query().values('dbMutationType')
  // `truncated` is about the limit on rows alone: 1100 stored and 1000 read gives true. Rows
  // dropped for want of bytes are told of in a line after the rows instead.
  const head = [
    'RECENTS SNAPSHOT BEGIN',
    `timestamp: ${localDateText(new Date(clock.now()))}`,
    '',
    'Context',
    `  appName: ${EnvConfig.appName}`,
    `  displayVersion: ${EnvConfig.displayVersion}`,
    `  branch: ${EnvConfig.branch}`,
    '  platform: android',
    `  userId: ${connectivity.account?.userId ?? '<null>'}`,
    `  activeProfileId: ${profile?.profileId ?? '<null>'}`,
    `  connectionState: ${connectivity.isOnline ? 'online' : 'offline'}`,
    `  isSyncInProgress: ${core.isSyncInProgress}`,
    '',
    'RecentManager (in-memory)',
    `  pendingRecentsCount: ${recentManager.pendingRecentsCountForDebug}`,
    `  pendingDeletesCount: ${recentManager.pendingDeletesCountForDebug}`,
    '  pendingTypeBreakdown:',
    ...[...recentManager.pendingTypeBreakdownForDebug].map(([type, count]) => `    ${type}: ${count}`),
    '',
    'RecentData DB',
    `  totalRows: ${total}`,
    `  rowsShown: ${entries.length}`,
    `  softCap: ${mostRows}`,
    `  truncated: ${entries.length < total}`,
    `  parseFailures: ${unreadable.length}`,
    `  typeBreakdown: ${textOf(countEach(entries.map(({ type }) => type)))}`,
    `  objectTypeBreakdown: ${textOf(countEach(entries.map(({ objectType = '<unknown>' }) => objectType)))}`,
    `  profileBreakdown: ${textOf(countEach(entries.map(({ profileId = '<null>' }) => profileId)))}`,
    '',
    'Mutation queue',
    `  pendingMutationBoxCount: ${mutations.length}`,
    `  pendingMutationBoxTypeBreakdown: ${textOf(countEach(mutations))}`,
    '',
    'Rows (newest-first):',
    '  played= mirrors `_getRecents` Played-tab filter chain (profile, type, pending-delete, object-type, album-availability, single-track). Dedupe is not mirrored — an `included` row may still be suppressed by dedupe in the live stream.',
  ]
  // 600 KB are 614400 bytes, from which the reserve for the end and the whole head are taken off.
  const rows = await rowsWithin(mostKilobytes * 1024 - endBytes - bytesOf(head), entries, core)
  const left = entries.length - rows.length
  const end = [
    ...(left > 0
      ? [`  ... (${left} more rows truncated to fit clipboard size limit ~${mostKilobytes} KB UTF-8)`]
      : []),
    '',
    'RECENTS SNAPSHOT END',
  ]
  // Every line ends with a line break, the last one too. The byte count relies on this, as it adds
  // one for each line.
  return [...head, ...rows, ...end].map(line => `${line}\n`).join('')
}

/**
 * Counts UTF-8 bytes and not characters: a line with just `ü` comes to 3, two for the letter and
 * one for the line break.
 */
const bytesOf = (lines: readonly string[]) =>
  lines.reduce((sum, line) => sum + Buffer.byteLength(line) + 1, 0)

/** Those that have room in so many bytes. */
async function rowsWithin(
  budget: number,
  entries: readonly RecentEntry[],
  core: SnapshotCore,
): Promise<string[]> {
  const deletedIds = core.recentManager.pendingDeleteIdsForDebug
  const rows: string[] = []
  let left = budget
  for (const entry of entries) {
    // Secrets are hidden before the row is measured, since that can change its length. The rows
    // are made one by one, so no objects are read for those after the limit.
    const row = hideSecrets(await rowOf(entry, core, deletedIds))
    left -= bytesOf([row])
    // Stops at the first row that doesn't fit, even if a shorter one further on would. So the rows
    // are the newest without a gap, and the caller can tell how many are left out from the lengths
    // alone.
    if (left < 0) break
    rows.push(row)
  }
  return rows
}

async function rowOf(
  entry: RecentEntry,
  core: SnapshotCore,
  deletedIds: ReadonlySet<string>,
): Promise<string> {
  const { recentId, time, type, objectType, objectId, profileId, recent, bytes } = entry
  const albumId = recent?.album?.albumId
  // Undefined both when the recent has no album and when the album isn't known. The verdict tells
  // these apart by looking at the recent itself.
  const album = albumId === undefined ? undefined : await knownObject(core, 'album', albumId)
  // An empty text counts as none, and then the title of the object is looked up.
  const label = recent?.text || (await titleOf(entry, core))
  const verdict = playedVerdict(entry, {
    profileId: core.profile?.profileId,
    deletedIds,
    isAlbumAvailable: album?.isAvailableForPlayback,
  })
  return [
    `  ${localDateText(new Date(time))}`,
    recentId,
    type,
    `objectType=${objectType ?? '<unknown>'}`,
    `objectId=${objectId ?? '<null>'}`,
    `profile=${profileId ?? '<null>'}`,
    `parse=${recent ? 'ok' : 'FAIL'}`,
    `jsonBytes=${bytes}`,
    `played=${verdict}`,
    ...(label ? [`label="${label}"`] : []),
  ].join(' · ')
}

interface PlayedFilter {
  readonly profileId: string | undefined
  readonly deletedIds: ReadonlySet<string>
  /** None when nothing is known of the album, or when it is about none. */
  readonly isAlbumAvailable: boolean | undefined
}

/** Whether the list of what was played has it, and else why not. */
function playedVerdict(entry: RecentEntry, filter: PlayedFilter): string {
  // The first check that fails gives the reason, so the order decides what a row says when several
  // apply. A search from another profile is reported as a profile mismatch.
  const { recentId, type, objectType, profileId, recent } = entry
  // A recent without a profile passes whichever is active. One with a profile is excluded when
  // none is active.
  if (profileId !== undefined && profileId !== filter.profileId) return 'excluded:profile_mismatch'
  if (!played.types.includes(type)) return 'excluded:type_not_played'
  if (filter.deletedIds.has(recentId)) return 'excluded:pending_delete'
  // Recents that couldn't be parsed end here, as they have no object type.
  if (!objectType || !played.objectTypes.includes(objectType)) return 'excluded:object_type_unsupported'
  // Must come before the next check, for which an unknown album would look like an unavailable
  // one.
  if (recent?.album && filter.isAlbumAvailable === undefined) return 'unknown:album_metadata_uncached'
  if (recent?.album && !filter.isAlbumAvailable) return 'excluded:album_unavailable'
  // A track is listed only by way of its album or playlist. With neither, `{ track: { trackId: 't'
  // } }` is a single track.
  return recent?.track && !recent.album && !recent.playlist ? 'excluded:single_track' : 'included'
}

const titledTypes = ['album', 'track', 'artist', 'composition'] as const

async function titleOf(
  { objectType, objectId }: RecentEntry,
  core: SnapshotCore,
): Promise<string | undefined> {
  // Narrows the free text to one of the titled types. Others, such as a genre, get undefined and
  // so no title.
  const type = titledTypes.find(other => other === objectType)
  const object = type && objectId !== undefined && (await knownObject(core, type, objectId))
  // The compiler can't tell that the object belongs to the same type as the title function, hence
  // the cast. Both come from the same `type`.
  return object ? libraryKinds[type].title(object as never) : undefined
}

/** Without asking the server. */
async function knownObject<T extends (typeof titledTypes)[number]>(
  { objects }: SnapshotCore,
  type: T,
  id: string,
) {
  try {
    return await objects.readObject(type, id)
  } catch (error) {
    // One object that can't be read must not cost the whole snapshot. Its row goes on as if the
    // object were unknown.
    logger.warning(`_resolveRowInfo failed for ${type}:${id}`, error)
    return undefined
  }
}
