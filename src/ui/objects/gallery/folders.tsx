/*
 * Shows the questions asked when playlists and folders are added or moved, and the rows for files
 * in the server's storage. WithLibrary makes a core with a filled store after mounting, passes it
 * down once it exists and disposes of it on unmounting. Questions then calls the playlist
 * management behaviors with that core and its own view context, using ids that makeCore has
 * stored. Files and Tiles draw from constants and need the core through the scope alone.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { FolderData, FolderItem } from '#src/records/folder_records.ts'
import { CommonPlaylistManagementBehaviors as does } from '#src/ui/object_menus/playlist_management.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { FolderDetailsPlayStateControls } from '../folders/folder_details_play_state_controls.tsx'
import { FolderItemRow } from '../folders/folder_rows.tsx'
import { SelectionIconTile } from '../selection_icon_tile.tsx'
import { LibrarySampleCore } from '../testing/library_sample_core.ts'
import { SampleCoreScope } from '../testing/sample_core.tsx'

const longName = 'Songs for the long way home, over the hills and through all of the small towns'

function makeCore(): LibrarySampleCore {
  const core = new LibrarySampleCore()
  // The name is also the id, so parents are given by name: 'Rainy ones' lies inside the folder
  // called longName. Two folders of one name would share an id. The root overrides the default
  // parent with undefined.
  const folder = (name: string, fields: Partial<PlaylistFolderData> = {}) =>
    new PlaylistFolderData({
      playlistFolderId: name,
      name,
      parentId: 'root',
      canEdit: true,
      canAddContent: true,
      allowSubFolders: true,
      ...fields,
    })
  core.store
    .box(PlaylistFolderData)
    .putMany([
      folder('root', { parentId: undefined }),
      folder('Evenings'),
      folder(longName),
      folder('Rainy ones', { parentId: longName }),
      folder('TIDAL', { folderType: 'tidal' }),
      folder('Qobuz', { folderType: 'qobuz' }),
    ])
  // Four names worth a look, then 'Mix 1' to 'Mix 40': 44 playlists in one folder, for a long list
  // to scroll.
  const names = [
    'Jazz',
    'Kitchen',
    longName,
    'قائمة المساء',
    ...Array.from({ length: 40 }, (_, i) => `Mix ${i + 1}`),
  ]
  // The prefix keeps playlist ids apart from folder ids, as longName names one of each. Questions
  // depends on it when it moves 'list Jazz'. 'Kitchen' is the one smart playlist among them.
  core.store.box(PlaylistData).putMany(
    names.map(
      name =>
        new PlaylistData({
          playlistId: `list ${name}`,
          name,
          parentId: 'root',
          canEdit: true,
          type: name === 'Kitchen' ? 'smart' : 'tarn',
        }),
    ),
  )
  // The id that Questions adds to a playlist and that the track entry below refers to.
  void core.objects.storeObject('track', trackMetadata('river', { trackNumber: 7, mediaNumber: 2 }))
  return core
}

/** With a store of its own for as long as the page is open. */
function WithLibrary({ children }: { children: (core: LibrarySampleCore) => ReactNode }) {
  const [core, setCore] = useState<LibrarySampleCore>()
  // Making the core in the effect pairs each one with its own cleanup, even if React runs the
  // effect twice. The cleanup uses the local made, because the core of that render's closure is
  // still undefined.
  useEffect(() => {
    const made = makeCore()
    setCore(made)
    return () => void made[Symbol.asyncDispose]()
  }, [])
  // On the first render there is no core yet, and undefined renders nothing. The children can thus
  // count on getting a filled one.
  return core && <SampleCoreScope core={core}>{children(core)}</SampleCoreScope>
}

function Questions({ core }: { core: LibrarySampleCore }) {
  const context = useViewContext()
  // The name is both the label and the automation id, so rewording a button also changes how
  // automation finds it. The promise is dropped, as a tap has nothing to wait for.
  const show = (name: string, ask: () => Promise<void>) => (
    <PrimaryButton automationId={name} onTap={() => void ask()}>
      {name}
    </PrimaryButton>
  )
  // The ref ties the context handed to the behaviors to this view. The ids must match makeCore:
  // track 'river', playlist 'list Jazz' in 'root', and folder 'Evenings'.
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start', gap: 16 }}>
      {show('add', () => does.addToPlaylistWithFolderBrowser('unknown', context, core, ['river']))}
      {show('move', () => does.movePlaylistWithFolderBrowser(context, core, 'root', 'list Jazz'))}
      {show('move folder', () => does.moveFolderWithFolderBrowser(context, core, 'Evenings'))}
    </View>
  )
}

/**
 * One entry of each type. The type also serves as the relative path and as the React key in Files,
 * so a second entry of the same type would need another key.
 */
const entries = [
  { type: 'folder', pathName: 'Live at the Old Granary', trackCount: 12, item: {} },
  { type: 'track', item: { trackId: 'river' } },
  { type: 'auxFile', pathName: 'booklet.pdf', item: { fileKey: 'booklet', type: 'document' } },
  { type: 'skippedFile', pathName: `${longName}.wav`, item: { reason: 'failed_to_extract_tags' } },
].map(entry => FolderItem.parse({ contentLocation: { locationId: 'l', relativePath: entry.type }, ...entry }))

const Files = () => (
  <>
    <Section title="A folder">
      <FolderDetailsPlayStateControls
        folder={FolderData.parse({})}
        contentLocation={{ locationId: 'l', relativePath: 'Jazz' }}
        textFilter={undefined}
        sortKey="name"
        sortOrder="asc"
        onChanged={() => {}}
      />
    </Section>
    <Section title="What is in it">
      {entries.map(entry => (
        <View key={entry.type} style={{ paddingVertical: 8 }}>
          <FolderItemRow entry={entry} />
        </View>
      ))}
    </Section>
  </>
)

/**
 * Two rows of four tiles, which covers all eight combinations of highlight, enabled and activation
 * state. The activation state comes from the loop, so the prop stays as it is after a tap.
 */
const Tiles = () => (
  <Section title="One of several">
    {[false, true].map(useBackgroundHighlight => (
      <View key={`${useBackgroundHighlight}`} style={{ flexDirection: 'row', gap: 16, marginBottom: 16 }}>
        {(['enabled', 'disabled'] as const).flatMap(enabledState =>
          (['activated', 'deactivated'] as const).map(activationState => (
            <SelectionIconTile
              key={`${enabledState} ${activationState}`}
              accessibilityLabel="A choice"
              enabledState={enabledState}
              activationState={activationState}
              useBackgroundHighlight={useBackgroundHighlight}
              onActivationChange={isActive => isActive}
              icon={<Icon name="dynamicRange" size={32} />}
            />
          )),
        )}
      </View>
    ))}
  </Section>
)

/** Folders for playlists, and those of the server's storage. */
export const folderPages: GalleryPage[] = [
  ...routedPages('folders for playlists', () => (
    <ModelessDialogToastManagerProvider>
      <WithLibrary>{core => <Questions core={core} />}</WithLibrary>
    </ModelessDialogToastManagerProvider>
  )),
  ...routedPages('files in folders', () => (
    <WithLibrary>
      {() => (
        <>
          <Files />
          <Tiles />
        </>
      )}
    </WithLibrary>
  )),
]
