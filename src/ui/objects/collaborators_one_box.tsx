/*
 * Shows a panel about the artists who have worked together: its action plays what they share and a
 * tap elsewhere lists it. The data holds either tracks or albums, and Panel settles which at each
 * render, so that both handlers take the same branch. Album ids are turned into tracks through
 * AsyncRequestUtility, while track ids are read from the library or passed on as they are. With no
 * artists nothing is rendered.
 */
import { unawaited } from '#common/failures.ts'
import { CollaboratorsOneBoxStructure } from '#src/design_system/controls/one_boxes.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { MoreFromCollaboratorsData } from '#src/server_answers/sections/album_sections.ts'
import type { CollaboratorsData } from '#src/server_answers/sections/artist_sections.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { CommonToasts } from '#src/ui/prompts/common_toasts.tsx'
import { useAppUiConfiguration } from '#src/ui/scaffold/app_ui_configuration.ts'
import { useSectionPadding } from '#src/ui/scaffold/section_parameters.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CoreObjectsWidget } from './core_object_widget.tsx'
import { OneBoxArtistImage } from './one_box_pictures.tsx'
import { AsyncRequestUtility } from './requested_tracks.ts'

export interface CollaboratorsOneBoxProps {
  /** Recordings, or albums where a page is about one. */
  data: CollaboratorsData | MoreFromCollaboratorsData
}

/** With whom an artist has played, and what. */
export const CollaboratorsOneBox = ({ data }: CollaboratorsOneBoxProps) =>
  data.artists.length > 0 && (
    <UiLogPointBuilder
      sectionName="'Collaborators' One Box"
      builder={context => (
        <CoreObjectsWidget
          type="artist"
          objectIds={data.artists.map(({ artistId }) => artistId)}
          builder={artists => <Panel context={context} artists={artists} data={data} />}
        />
      )}
    />
  )

interface PanelProps extends CollaboratorsOneBoxProps {
  context: ViewContext
  artists: readonly Artist[]
}

function Panel({ context, artists, data }: PanelProps) {
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  // Serves as the panel's title and as the title of the page of tracks. Panel reads the names as
  // it renders and doesn't itself follow later changes of them.
  const names = GeneralDisplayFormatters.grammaticallyDelimitedStringList(
    artists.map(({ state }) => state.name),
  )
  // Undefined means that the data has tracks, which the casts below rely on. An empty list of
  // albums is still truthy and stays on the album branch.
  const albumIds = 'albums' in data ? data.albums.map(({ albumId }) => albumId) : undefined

  async function play(): Promise<void> {
    if (albumIds) return AsyncRequestUtility.playAllTracksForAlbumsById(context, core, albumIds)
    const { tracks } = data as CollaboratorsData
    // Reads run side by side, yet Promise.all keeps the order of the ids. One rejected read
    // rejects play as a whole before anything starts.
    const found = await Promise.all(
      tracks.map(async ({ trackId }) => core.objects.readObject('track', trackId)),
    )
    // Tracks that couldn't be found drop out: for ids a, b, c with b missing, first is a and the
    // queue becomes a, c. With none found, first is undefined and nothing plays.
    const [first, ...others] = found.filter((track): track is Track => track !== undefined)
    first?.play('playNow', [first, ...others])
  }
  async function showTracks(): Promise<void> {
    try {
      // Only albums need a request here; the ids of tracks are already in the data.
      const trackIds = albumIds
        ? (await AsyncRequestUtility.requestAllTracksForAlbumsById(core, albumIds)).map(({ id }) => id)
        : (data as CollaboratorsData).tracks.map(({ trackId }) => trackId)
      // The view may have gone while the albums' tracks were requested, and then no page should
      // open from it.
      if (context.mounted)
        Navigate.viewAllTracks(context, { trackIds, title: names, overline: s.collaborators })
    } catch {
      CommonToasts.trackRequestForPlaybackFailure(context)
    }
  }
  return (
    <View style={useSectionPadding()}>
      <CollaboratorsOneBoxStructure
        automationId="collaborators_one_box"
        preHeader={s.collaborators.toLocaleUpperCase()}
        title={GeneralDisplayFormatters.splitTitleString(names)}
        wideScreen={isWideScreen}
        images={artists.map(artist => (
          <OneBoxArtistImage key={artist.id} artist={artist} shape="rectangular" />
        ))}
        actionLabel={s.playTracks.toLocaleUpperCase()}
        onAction={() => unawaited(play(), 'playing what artists have recorded together')}
        onTap={() => unawaited(showTracks(), 'showing what artists have recorded together')}
      />
    </View>
  )
}
