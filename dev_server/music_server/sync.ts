/*
 * Answers `/sync`, through which phones send their edits and learn what has changed. A request is
 * checked for its version, its edits are applied, and its token is turned into a span of
 * revisions; every section is then cut to that same span. The answer ends with a new token, which
 * the phone has to bring along next time. Large spans are told in several partial answers.
 */
import { z } from 'zod'
import { json } from '../http/answers.ts'
import { applyEdit, Mutation } from './edits.ts'
import { openTo } from './guards.ts'
import { imageUri } from './metadata.ts'
import type { MusicServer } from './music_server.ts'
import type { UserData } from './user_data.ts'

/** Of what the profile has put on its listen-later list last. */
function picturesForLater({ library, userData }: MusicServer, profileId: string): string[] {
  const items = [...userData.all.listenLaterItems.values].filter(item => item.profileId === profileId)
  return items
    .sort((a, b) => b.timestamp.localeCompare(a.timestamp))
    .slice(0, 4)
    .flatMap(({ objectType, objectId }) => {
      // Artists have pictures of their own; a track is shown by its album, and one that the
      // library doesn't know gives no picture.
      if (objectType === 'artist') return imageUri.artist(objectId)
      const albumId = objectType === 'album' ? objectId : library.tracks.get(objectId)?.albumId
      return albumId ? imageUri.album(albumId) : []
    })
}

/** A token says which library it is of, what the phone knows, and how far a partial answer has come. */
function readToken(token: string | null, { epoch, revision }: UserData) {
  const [ownEpoch, known, told] = (token ?? '').split('/')
  // Missing or garbled parts become NaN here and are caught by the comparison below.
  const span = { known: Number(known), told: Number(told) }
  if (token === null) return { known: 0, told: 0, isForeign: false }
  // A token of a library that is no more, as after the server has lost its memory.
  if (ownEpoch !== epoch || !(span.known <= span.told && span.told <= revision)) {
    return { known: 0, told: 0, isForeign: true }
  }
  return { ...span, isForeign: false }
}

const request = z.object({
  syncApiVersion: z.number(),
  token: z.string().nullable(),
  // All or none: an edit that can't be read must not be lost behind those that can.
  mutations: z.array(Mutation),
})

export const syncRoutes = [
  openTo.phones.post('/sync', request, ({ home, body }) => {
    const { userData } = home
    const { currentSyncApiVersion, minSyncApiVersion } = home.entry.clientData
    // Both version checks come before the edits, so a refused phone has changed nothing and can
    // send them again.
    if (body.syncApiVersion > currentSyncApiVersion) return json({ status: 'coreUpdateRequired' })
    if (body.syncApiVersion < minSyncApiVersion) return json({ status: 'clientUpdateRequired' })

    // Edits go first so that the revision read below includes them and the phone gets its own
    // changes back in their final form.
    for (const edit of body.mutations) applyEdit(home, edit)

    const { isForeign, known, told } = readToken(body.token, userData)
    // With revision 50, nothing known and at most 20 changes, the answers reach 20, 40 and 50.
    // Their tokens end in `0/20`, `0/40` and `50/50`: `known` stays put until the last piece, so
    // that later pieces still count as new to the phone.
    const until = Math.min(userData.revision, told + home.mostChanges)
    const isPartial = until < userData.revision
    const span = { known, told, until }
    const idsOf = <T>(removed: T[], idOf: (value: T) => string) => removed.map(idOf)
    // For sections whose removed entries are named by id alone; the other two lists go out
    // unchanged.
    const section = <T>(changes: { added: T[]; updated: T[]; removed: T[] }, idOf: (value: T) => string) => ({
      ...changes,
      removed: idsOf(changes.removed, idOf),
    })
    // Markers, ratings, recents and metadata objects have no separate lists for new and changed
    // entries in the answer, so the two are joined below.
    const markers = userData.within('markers', span)
    const later = userData.within('listenLaterItems', span)
    const ratings = userData.within('albumRatings', span)
    const recents = userData.within('recents', span)
    const objects = userData.within('metadataObjects', span)
    return json({
      status: 'ok',
      token: `${userData.epoch}/${isPartial ? known : until}/${until}`,
      reset: isForeign,
      isPartial,
      profiles: section(userData.within('profiles', span), profile => profile.profileId),
      metadataObjects: { updated: [...objects.added, ...objects.updated] },
      markers: { added: [...markers.added, ...markers.updated], removed: markers.removed },
      listenLaterItems: later,
      tags: section(userData.within('tags', span), tag => tag.tagId),
      playlists: section(userData.within('playlists', span), playlist => playlist.playlistId),
      playlistFolders: section(userData.within('playlistFolders', span), folder => folder.playlistFolderId),
      albumRatings: { updated: [...ratings.added, ...ratings.updated] },
      recents: {
        added: [...recents.added, ...recents.updated],
        removed: idsOf(recents.removed, recent => recent.recentId),
      },
      locations: section(userData.within('locations', span), location => location.locationId),
      hasDownloadableAlbums: true,
      profileSettings: userData.all.profiles.values.map(({ profileId }) => ({
        profileId,
        hasUsedListenLater: userData.all.listenLaterItems.values.some(item => item.profileId === profileId),
        listenLaterImageUris: picturesForLater(home, profileId),
      })),
    })
  }),
]
