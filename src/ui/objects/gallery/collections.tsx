/*
 * Builds the gallery pages for playlists, tags and storage folders from invented data. Each page
 * is wrapped in Sample, which on mounting fills a fresh core through givenCollections, hands it
 * with its tags to a render function, and disposes of it on unmounting. Playlists finds its
 * objects again by the ids they were stored under, so the keys of the constants and the contents
 * of the store have to agree. The storage locations and entries are not in that core: they are
 * parsed once when the module loads and passed straight to the rows.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { FolderItem, FolderLocation } from '#src/records/folder_records.ts'
import { PlaylistFolderTile } from '#src/ui/browsers/playlist_folder_views.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import {
  FolderFavoritesRowCard,
  FolderItemTile,
  FolderLocationRow,
  FolderRow,
} from '../folders/folder_rows.tsx'
import { PlaylistRow } from '../playlists/playlist_row.tsx'
import { PlaylistTile, type PlaylistTileStyle } from '../playlists/playlist_tile.tsx'
import { TagRow, TagSection, TagTile } from '../tag_views.tsx'
import { LibrarySampleCore } from '../testing/library_sample_core.ts'
import { SampleCoreScope } from '../testing/sample_core.tsx'

const longName = 'Everything that has ever been played in the kitchen on a Sunday before noon'
const imageUris = ['api:a', 'api:b', 'api:c', 'api:d']

/**
 * The keys double as playlist ids. Their order counts too, since Playlists picks props by index:
 * the first shows its type, the first two have the inline indicator, and the fourth shows the type
 * of its parent folder.
 */
const playlists = {
  plain: { name: 'Sunday Breakfast', imageUris, itemCount: 14, lengthSeconds: 2460 },
  long: { name: longName, coverImageUri: 'api:cover', type: 'smart', itemCount: 1, lengthSeconds: 190_000 },
  empty: { name: 'Nothing yet' },
  tidal: { name: 'مساء هادئ', type: 'tidal', itemCount: 30, lengthSeconds: 7200, imageUris: ['api:a'] },
}
/**
 * Each type doubles as the id of a folder. 'tidal' has to stay, because every playlist names it as
 * its parent.
 */
const folderTypes = ['custom', 'profile', 'imported', 'itunes', 'tidal', 'qobuz', 'kkbox'] as const
/**
 * Matched to the playlists by index, so 'long' is drawn as 'kkboxDailyPicks' and 'empty' as
 * 'qobuz'. A fifth playlist would get an undefined captionStyle.
 */
const styles: readonly PlaylistTileStyle[] = ['standard', 'kkboxDailyPicks', 'qobuz', 'tidal']

function givenCollections() {
  const core = new LibrarySampleCore()
  // The given fields are spread last and so win over the defaults. That is how the root gets rid
  // of its parent: it passes parentId as undefined, where leaving it out would make it its own
  // parent.
  const folder = (playlistFolderId: string, fields: Partial<PlaylistFolderData> = {}) =>
    new PlaylistFolderData({ playlistFolderId, name: playlistFolderId, parentId: 'root', ...fields })
  core.store
    .box(PlaylistFolderData)
    .putMany([
      folder('root', { parentId: undefined }),
      ...folderTypes.map(folderType => folder(folderType, { folderType, name: `Ada's ${folderType}` })),
    ])
  core.store
    .box(PlaylistData)
    .putMany(
      Object.entries(playlists).map(
        ([playlistId, fields]) => new PlaylistData({ playlistId, parentId: 'tidal', ...fields }),
      ),
    )
  // Four images, one image and none, to cover the ways a tag's picture can be filled. The views
  // get what the tag manager returns, not the raw data.
  const tags = [
    new TagData({ tagId: 'a', name: 'On the vinyl shelf', imageUris, itemCount: 3 }),
    new TagData({ tagId: 'b', name: longName, imageUris: ['api:a'], itemCount: 1 }),
    new TagData({ tagId: 'c', name: 'Winter' }),
  ].map(data => core.tagManager.getOrCreateTag(data))
  return { core, tags }
}
type Collections = ReturnType<typeof givenCollections>

/** Among playlists, folders and tags of all kinds. */
export function Sample({ children }: { children: (collections: Collections) => ReactNode }) {
  // The function itself is passed, not its result, so that the store is filled on the first render
  // and kept. Calling it here would build another core on every render, with nobody to dispose of
  // it.
  const [collections] = useState(givenCollections)
  // The effect does nothing but return its cleanup. As collections keeps its identity, that runs
  // when the page goes. React does not wait for a promise from a cleanup, hence unawaited.
  useEffect(
    () => () => unawaited(collections.core[Symbol.asyncDispose](), 'the end of a sample'),
    [collections],
  )
  // As much of one as these views need.
  const core = collections.core as unknown as Parameters<typeof SampleCoreScope>[0]['core']
  // The render function is called while Sample itself renders, above the scope. Hooks that need
  // the core from the scope therefore belong in components inside it, not in the function.
  return <SampleCoreScope core={core}>{children(collections)}</SampleCoreScope>
}

const Playlists = () => (
  <Sample>
    {({ core: { playlistManager } }) => {
      // The cast relies on givenCollections having stored a playlist under each of these keys.
      const all = Object.keys(playlists).map(id => playlistManager.getPlaylist(id) as Playlist)
      return (
        <>
          <Section title="Rows">
            {all.map((playlist, index) => (
              <PlaylistRow
                key={playlist.objectId}
                playlist={playlist}
                showType={index === 0}
                parentFolderIndicator={index < 2 ? 'inlineWithSummary' : 'standalone'}
                showParentFolderTypeIndicator={index === 3}
              />
            ))}
          </Section>
          <Section title="Tiles">
            <View style={wrapped}>
              {all.map((playlist, index) => (
                <PlaylistTile key={playlist.objectId} playlist={playlist} captionStyle={styles[index]} />
              ))}
            </View>
          </Section>
          <Section title="Folders">
            <View style={wrapped}>
              {folderTypes.map(type => (
                <View key={type} style={{ width: 80 }}>
                  <PlaylistFolderTile folder={playlistManager.getPlaylistFolder(type)!} />
                </View>
              ))}
            </View>
          </Section>
        </>
      )
    }}
  </Sample>
)

const Tags = () => (
  <Sample>
    {({ tags }) => (
      <>
        <Section title="Buttons">
          <TagSection tags={tags} genres={[{ name: 'Jazz', localizedName: 'Jazz' }] as never} />
        </Section>
        <Section title="Rows">
          {tags.map(tag => (
            <TagRow key={tag.objectId} tag={tag} />
          ))}
        </Section>
        <Section title="Tiles">
          <View style={wrapped}>
            {tags.map(tag => (
              <TagTile key={tag.objectId} tag={tag} size={150} />
            ))}
          </View>
        </Section>
      </>
    )}
  </Sample>
)

/**
 * The length of the name serves as the track count, which gives each entry a different number: 12
 * for 'Tilda Marrow', 4 for 'Live'.
 */
const entry = (pathName: string, imageUri?: string) =>
  FolderItem.parse({
    contentLocation: { locationId: '1', relativePath: pathName },
    pathName,
    type: 'folder',
    trackCount: pathName.length,
    item: { imageUri },
  })
const entries = [entry('Tilda Marrow', 'api:a'), entry(longName), entry('Live')]
/**
 * Ids come from the index, so 'Music' is '0' and 'Attic' is '1', the location that the entries
 * above name as theirs. Reordering the two moves the entries to the other one.
 */
const locations = [
  { name: 'Music', locationType: 'defaultMusicFolder', pathComponents: ['Music'] },
  { name: 'Attic', locationType: 'CIFSShare', pathComponents: ['//attic', 'Records', longName] },
].map((location, index) => FolderLocation.parse({ ...location, locationId: `${index}`, relativePath: '' }))

/**
 * Takes nothing from the collections, but still needs Sample for the core scope around the rows.
 */
const Folders = () => (
  <Sample>
    {() => (
      <>
        <Section title="Storage locations">
          {locations.map(location => (
            <FolderLocationRow key={location.locationId} location={location} />
          ))}
        </Section>
        <Section title="Folders">
          {entries.map(folder => (
            <FolderRow key={folder.pathName} entry={folder} />
          ))}
        </Section>
        <Section title="Favourites">
          <View style={wrapped}>
            {entries.map(folder => (
              <View key={folder.pathName} style={{ width: 80 }}>
                <FolderItemTile entry={folder} />
              </View>
            ))}
          </View>
          <FolderFavoritesRowCard />
        </Section>
      </>
    )}
  </Sample>
)

/** Playlists, tags and folders in lists. */
export const collectionPages: GalleryPage[] = [
  ...routedPages('playlists and their folders', Playlists),
  ...routedPages('tags', Tags),
  ...routedPages('storage folders', Folders),
]
