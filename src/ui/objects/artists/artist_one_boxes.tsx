/*
 * Feeds three boxes: an artist's collaborators, the performers of a composer's music, and an
 * artist's top performers. Each takes server data made of ids, has the ids turned into library
 * objects, and leaves the drawing to a structure component. Objects that aren't found are left
 * out, so pictures and names may cover less than the data does, while the list opened by a tap is
 * still built from all its ids. The first two boxes also have a button that plays tracks.
 */
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import {
  CollaboratorsOneBoxStructure,
  PerformingMusicOneBoxStructure,
  TopPerformersOneBoxStructure,
} from '#src/design_system/controls/tiles/one_boxes.tsx'
import { reportInput, UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { picturedPerformers } from '#src/library/display/pictured_performers.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { ArtistId } from '#src/records/object_id.ts'
import type { MoreFromCollaboratorsData } from '#src/server_answers/sections/album_sections.ts'
import type {
  CollaboratorsData,
  PerformingTheMusicOfData,
} from '#src/server_answers/sections/artist_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useSectionPadding } from '#src/ui/layout/section_parameters.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { uriImageAspectRatioKey } from '#src/ui/pictures/uri_image.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { AsyncRequestUtility } from '../albums/async_request_utility.ts'
import { CoreObjectsWidget, CoreObjectWidget } from '../core_object_widget.tsx'
import { OneBoxArtistImage } from './one_box_pictures.tsx'

/**
 * Taken off their owner, so both are called without a this and mustn't come to need one.
 * TopPerformers also hands splitTitleString straight to map, which passes the index and the array
 * as further arguments.
 */
const { grammaticallyDelimitedStringList, splitTitleString } = GeneralDisplayFormatters

const namesOf = (artists: readonly Artist[]) => artists.map(({ state }) => state.name)

/**
 * The id is the key, so a list drawn with this mustn't hold the same artist twice.
 */
const photoOf = (artist: Artist) => <OneBoxArtistImage key={artist.id} artist={artist} shape="rectangular" />

/** Those that are there. */
async function playTracks(core: Core, trackIds: readonly string[]): Promise<void> {
  const read = (id: string) => core.objects.readObject('track', id, { fetchOnDemand: true })
  // The reads run side by side, and Promise.all keeps the order of the ids whichever ends first. A
  // track that comes back undefined is dropped, but one rejected read rejects the whole call.
  const tracks = (await Promise.all(trackIds.map(read))).filter(track => track !== undefined)
  // For ids a, b and c with b missing, a is played and given the list of a and c. With none found,
  // nothing is played.
  tracks[0]?.play('playNow', tracks)
}

// — Whom an artist works with —

export interface CollaboratorsOneBoxProps {
  /** With tracks of theirs, or, on the page of an album, with albums. */
  data: CollaboratorsData | MoreFromCollaboratorsData
}

/**
 * When none of the artists is found the builder returns false, and no box is drawn.
 */
export const CollaboratorsOneBox = ({ data }: CollaboratorsOneBoxProps) => (
  <UiLogPoint sectionName="'Collaborators' One Box">
    <CoreObjectsWidget
      type="artist"
      objectIds={data.artists.map(({ artistId }) => artistId)}
      leavesOutMissing
      builder={artists => artists.length > 0 && <Collaborators data={data} artists={artists} />}
    />
  </UiLogPoint>
)

function Collaborators({ data, artists }: CollaboratorsOneBoxProps & { artists: readonly Artist[] }) {
  const context = useViewContext()
  const padding = useSectionPadding()
  const core = useCore()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const names = grammaticallyDelimitedStringList(namesOf(artists))
  const albumIds = 'albums' in data ? data.albums.map(({ albumId }) => albumId) : []
  // Albums need a request for their tracks, while the other kind of data has track ids at hand. A
  // failure isn't caught here but goes to unawaited, unlike in showAll.
  const play = async () => {
    if ('albums' in data) await AsyncRequestUtility.playAllTracksForAlbumsById(context, core, albumIds)
    else await playTracks(core, idsOf(data.tracks))
  }
  const showAll = async () => {
    try {
      // The await has to stay inside the try: a promise passed on without it would reject past the
      // catch, and no toast would be shown.
      const trackIds =
        'albums' in data
          ? (await AsyncRequestUtility.requestAllTracksForAlbumsById(core, albumIds)).map(({ id }) => id)
          : idsOf(data.tracks)
      Navigate.viewAllTracks(context, { trackIds, title: names, overline: s.collaborators })
    } catch {
      CommonToasts.trackRequestForPlaybackFailure(context)
    }
  }
  return (
    <View style={padding}>
      <CollaboratorsOneBoxStructure
        title={splitTitleString(names)}
        preHeader={inCapitals(s.collaborators)}
        images={artists.map(artist =>
          isWideScreen ? <BoxFittedPhoto key={artist.id} artist={artist} /> : photoOf(artist),
        )}
        wideScreen={isWideScreen}
        actionLabel={inCapitals(s.playTracks)}
        onAction={() => unawaited(play(), 'playing collaborators')}
        onTap={() => unawaited(showAll(), 'opening the tracks of collaborators')}
      />
    </View>
  )
}

/**
 * A const, so it can't be called until the module has run this far. The components above it call
 * it only when they render or are tapped, which is later.
 */
const idsOf = (tracks: CollaboratorsData['tracks']) => tracks.map(({ trackId }) => trackId)

/** In the shape that loses least in its place. */
const BoxFittedPhoto = ({ artist }: { artist: Artist }) => (
  <Measured style={{ flex: 1 }}>
    {({ width, height }) => {
      const ratio = width / height
      // The bounds lie about midway between the ratios 1, 4/3 and 16/7. A place of 300 by 200
      // gives 1.5 and so 4by3; 400 by 200 gives 2 and so 16by7. With no width and no height the
      // ratio is NaN, which fails both tests and ends as 1by1.
      const shape = ratio >= 1.8 ? '16by7' : ratio >= 1.15 ? '4by3' : '1by1'
      return (
        <Inherited of={uriImageAspectRatioKey} value={shape}>
          <OneBoxArtistImage artist={artist} shape="rectangular" alignment="top" />
        </Inherited>
      )
    }}
  </Measured>
)

// — Who plays a composer's music —

export const PerformingTheMusicOfOneBox = ({ data }: { data: PerformingTheMusicOfData }) => (
  <UiLogPoint sectionName="'Performing the Music of' One Box">
    <CoreObjectWidget
      type="artist"
      objectId={data.artist.artistId}
      builder={composer => (
        <CoreObjectsWidget
          type="track"
          objectIds={idsOf(data.tracks)}
          leavesOutMissing
          builder={tracks => (
            <PerformingMusic composer={composer} tracks={tracks} trackIds={idsOf(data.tracks)} />
          )}
        />
      )}
    />
  </UiLogPoint>
)

interface PerformingMusicProps {
  composer: Artist
  /** Those that the phone knows, and all that there are. */
  tracks: readonly Track[]
  /**
   * For the list that a tap on the box opens; the button plays just the tracks above.
   */
  trackIds: readonly string[]
}

function PerformingMusic({ composer, tracks, trackIds }: PerformingMusicProps) {
  const context = useViewContext()
  const padding = useSectionPadding()
  const s = useS()
  // Drawn from the tracks that were found, so a missing track can take its performer's picture and
  // name with it.
  const performers = picturedPerformers(tracks.map(({ state }) => state))
  const { name } = composer.state
  const preHeader = inCapitals(s.performingTheMusicOf)
  const play = () => {
    // The tap is reported even when there is nothing to play; the optional call after it then does
    // nothing. Unlike playTracks, this reads no further tracks.
    reportInput(context, 'PlayButton', tracks.length > 0 ? 'tap - playing' : 'tap - no tracks to play')
    tracks[0]?.play('playNow', tracks)
  }
  return (
    <View style={padding}>
      <PerformingMusicOneBoxStructure
        title={splitTitleString(name)}
        preHeader={preHeader}
        images={performers.map(({ artistId }) => (
          <OneBoxArtistImage key={artistId} artistId={artistId} shape="rectangular" />
        ))}
        performerNames={performers.map(performer => performer.name)}
        actionLabel={inCapitals(s.playTracks)}
        onAction={play}
        onTap={() =>
          Navigate.viewAllTracks(context, {
            trackIds,
            title: name,
            overline: preHeader,
          })
        }
      />
    </View>
  )
}

// — Who plays an artist's works most —

export interface TopPerformersOneBoxProps {
  artistId: string
  performers: readonly ArtistId[]
}

/**
 * One lookup serves the artist and the performers. A missing object shifts the places of the rest,
 * so they are told apart by id. For artist A with performers B and C, where B is missing, A and C
 * are found: performers holds C alone, performerIds still B and C, in the order of the data.
 */
export const TopPerformersOneBox = ({ artistId, performers }: TopPerformersOneBoxProps) => (
  <UiLogPoint sectionName="'Top Performers' One Box">
    <CoreObjectsWidget
      type="artist"
      objectIds={[artistId, ...performers.map(performer => performer.artistId)]}
      leavesOutMissing
      builder={found => (
        <TopPerformers
          artist={found.find(({ id }) => id === artistId)}
          performers={performers.flatMap(
            performer => found.find(({ id }) => id === performer.artistId) ?? [],
          )}
          performerIds={performers.map(performer => performer.artistId)}
        />
      )}
    />
  </UiLogPoint>
)

interface TopPerformersProps {
  artist: Artist | undefined
  /** Those that the phone knows, and all that there are. */
  performers: readonly Artist[]
  performerIds: readonly string[]
}

function TopPerformers({ artist, performers, performerIds }: TopPerformersProps) {
  const context = useViewContext()
  const padding = useSectionPadding()
  const s = useS()
  // The artist may be missing while performers are found. The name is then empty, both above the
  // box and as the title of the list it opens, and the performers are still shown.
  const name = artist?.state.name ?? ''
  return (
    <View style={padding}>
      <TopPerformersOneBoxStructure
        colorSchemeIndex={0}
        title={s.topPerformers}
        preHeader={name.toLocaleUpperCase()}
        images={performers.map(photoOf)}
        captions={namesOf(performers).map(splitTitleString)}
        onTap={() =>
          Navigate.viewAllArtists(context, {
            artistIds: performerIds,
            title: name,
            overline: s.topPerformers,
          })
        }
      />
    </View>
  )
}
