/*
 * Shows two playlists with fixed names side by side, each with a button that creates it or, once
 * it exists, with controls to delete, open, copy and fill it. The tracks on offer are picked once
 * from the user's playlists and shared by both sides. Changes go straight to the playlist or its
 * manager, and the listeners on these draw the panel anew, so no copy of the contents is kept
 * here.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { CommonPlaylistManagementBehaviors } from '#src/ui/object_menus/playlist_management.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { openerKey } from '../dev_panel_section.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'

type PlaylistCore = Pick<Core, 'playlistManager'>

const testNames = ['DevPlaylist1', 'DevPlaylist2'] as const
const mostTracks = 5

/** Tracks to try things with: those of the test playlists first, then any that some playlist has. */
function tracksToTry({ playlistManager }: PlaylistCore): string[] {
  // Gives 0 or 1 for a test playlist and -1 for all others, which are the group keys read below.
  const placeOf = ({ name }: Playlist) => (testNames as readonly string[]).indexOf(name)
  const playlists = Object.groupBy(playlistManager.browsePlaylists(), playlist => placeOf(playlist))
  const trackIds = new Set<string>()
  for (const { items } of [...(playlists[0] ?? []), ...(playlists[1] ?? []), ...(playlists[-1] ?? [])]) {
    // The limit is checked for each track, since one long playlist could pass it by itself. A
    // track that comes again leaves the set as it is, so a, b, a counts as two.
    for (const { trackId } of items) if (trackIds.size < mostTracks) trackIds.add(trackId)
    if (trackIds.size === mostTracks) break
  }
  return [...trackIds]
}

/** Two playlists to try with what becomes of tracks that are in a playlist twice. They are the user's, as all others. */
export function PlaylistDuplicatesInfo({ core }: { core: PlaylistCore }) {
  const { playlistManager } = core
  // Picked once, when the panel is first drawn. Picking again after each change would reorder the
  // tracks, and "Track 2" could become another track between two taps.
  const [trackIds] = useState(() => tracksToTry(core))
  // Creating or deleting a playlist has to draw both sides again, as each also depends on whether
  // the other exists.
  useListenable(playlistManager)
  const playlists = playlistManager.browsePlaylists()
  // Looked up by name at each drawing, so a playlist of the user's with such a name is taken for
  // the test playlist. Of several with the same name the first is used.
  const [first, second] = testNames.map(wanted => playlists.find(({ name }) => name === wanted))
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: 12 }}>
      {[
        { name: testNames[0], playlist: first, other: second },
        { name: testNames[1], playlist: second, other: first },
      ].map(({ name, playlist, other }) => (
        <View key={name} style={{ flex: 1, minWidth: 240, gap: 8 }}>
          {playlist ? (
            <TestPlaylist playlist={playlist} other={other} trackIds={trackIds} />
          ) : (
            <PanelButton onTap={() => playlistManager.createPlaylist(name)} style={{ width: '100%' }}>
              {`${name}  (tap to create)`}
            </PanelButton>
          )}
        </View>
      ))}
    </View>
  )
}

interface TestPlaylistProps {
  playlist: Playlist
  /** The other test playlist, where there is one. */
  other: Playlist | undefined
  trackIds: readonly string[]
}

function TestPlaylist({ playlist, other, trackIds }: TestPlaylistProps) {
  // The manager is followed further up, and this follows the playlist itself, whose items the
  // counts below are taken from.
  useListenable(playlist)
  return (
    <>
      <PrimaryButton sizeCategory="small" onTap={() => playlist.delete()} style={{ width: '100%' }}>
        {`${playlist.name}  ✓ (tap to delete)`}
      </PrimaryButton>
      <Actions playlist={playlist} other={other} />
      <Tracks playlist={playlist} trackIds={trackIds} />
    </>
  )
}

function Actions({ playlist, other }: Omit<TestPlaylistProps, 'trackIds'>) {
  const context = useViewContext()
  // The view context from which the panel was opened. It is needed for what must outlast the
  // panel's own.
  const opener = useInherited(openerKey)
  const goTo = () => {
    // Taken before the panel closes, so that the page opens in the navigator that was current at
    // the tap.
    const navigator = NavigationConfig.currentNavigatorState
    context.route?.close()
    if (navigator) Navigate.playlistDetailsPage(context, playlist, { navigator })
  }
  const showMenu = () => {
    context.route?.close()
    // What the menu does goes on after the panel has gone.
    if (opener) PlaylistMenu.show(opener, playlist)
  }
  // Resolves duplicates against the target before anything is added. If the target holds f and the
  // source f, d, a, choosing only the new ones adds d and a.
  const copyTo = async (target: Playlist) => {
    const trackIds = await CommonPlaylistManagementBehaviors.resolveTracksWithDuplicateCheck(
      context,
      target,
      playlist.items.map(({ trackId }) => trackId),
    )
    // The user may have closed the panel while the question was open, and then nothing is added.
    // The same holds when the answer gives no tracks.
    if (context.mounted && trackIds?.length) target.addItems(trackIds)
  }
  return (
    <ButtonRow ref={context.ref}>
      <PanelButton onTap={goTo}>GoTo</PanelButton>
      <PanelButton onTap={showMenu}>Menu</PanelButton>
      {other ? (
        <PanelButton onTap={() => unawaited(copyTo(other), 'copying a playlist')}>CopyTo →</PanelButton>
      ) : (
        <PanelButton enabledState="disabled">CopyTo (create other first)</PanelButton>
      )}
    </ButtonRow>
  )
}

function Tracks({ playlist, trackIds }: Omit<TestPlaylistProps, 'other'>) {
  const { items } = playlist
  // Empty when no playlist had a track as the panel was first drawn. Tracks that are in no
  // playlist aren't looked for.
  if (trackIds.length === 0)
    return <Text style={{ fontStyle: 'italic' }}>No tracks found in your library to use here.</Text>
  const removeOne = (trackId: string) => {
    // Takes the first occurrence that has an item id, because removal goes by that id and not by
    // the track. Items still without one are passed over, and if none has one the long press does
    // nothing.
    const item = items.find(other => other.trackId === trackId && other.playlistItemId !== undefined)
    if (item) playlist.removeItem(item.playlistItemId!)
  }
  return (
    <>
      <Text style={{ fontStyle: 'italic' }}>{'Tracks  (tap +1, long-press -1)'}</Text>
      <ButtonRow>
        {trackIds.map((trackId, index) => {
          const count = items.filter(item => item.trackId === trackId).length
          // A track that is in the playlist stands out by its button. As the component changes
          // when the count goes between 0 and 1, React mounts the button anew there.
          const Chip = count > 0 ? PrimaryButton : PanelButton
          return (
            <Chip
              key={trackId}
              sizeCategory="small"
              onTap={() => playlist.addItems([trackId])}
              onLongPress={() => removeOne(trackId)}
            >
              {`Track ${index + 1}${count > 0 ? ` · ×${count}` : ''}`}
            </Chip>
          )
        })}
      </ButtonRow>
    </>
  )
}
