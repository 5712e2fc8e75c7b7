import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TrackMetadata } from '#src/records/metadata.ts'

const isDownloadable = (metadata: unknown) =>
  TrackMetadata.safeParse(metadata).data?.isDownloadSupported === true

/** Those of a playlist's tracks that can be downloaded, and those of which a synchronisation is still to tell. */
export function knownPlaylistTracks(
  playlistId: string,
  store: Store,
): { readonly downloadable: string[]; readonly unknown: string[] } {
  const playlist = store.box(PlaylistData).query({ playlistId }).findFirst()
  const trackIds = [...new Set(playlist?.items.map(({ trackId }) => trackId))]
  const found = store.box(CoreObjectState).query({ objectId: oneOf(trackIds) })
  const states = new Map(found.find().map(state => [state.objectId, state]))
  return {
    downloadable: trackIds.filter(id => isDownloadable(states.get(id)?.metadata)),
    unknown: trackIds.filter(id => !(states.get(id)?.metadata || states.get(id)?.notFoundTimestamp)),
  }
}

const askedTogether = 500

/** The tracks that can be downloaded. The server is asked about those that aren't known yet. */
export async function playlistTrackIds(
  playlistId: string,
  store: Store,
  browseSettings: object,
  { pages }: Pick<IsolateConnectivityReader, 'pages'>,
): Promise<string[]> {
  const { downloadable, unknown } = knownPlaylistTracks(playlistId, store)
  for (let start = 0; start < unknown.length; start += askedTogether) {
    const objectIds = unknown.slice(start, start + askedTogether)
    await pages.post('/metadata', HttpContent.fromJson({ objectIds, browseSettings })).forEach(part => {
      if (part.isFailure) throw new Error('The server has no metadata now')
      if (part.id !== undefined && part.type === 'object.track' && isDownloadable(part.jsonData))
        downloadable.push(part.id)
    })
  }
  return downloadable
}
