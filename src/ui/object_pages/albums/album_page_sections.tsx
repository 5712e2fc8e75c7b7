/*
 * Lists the sections of the album page and says how the server's parts become views. Each entry
 * names one or two parts, parses their data into a payload and wraps it in a PageFragment whose
 * view also receives the facts of the page. Fragments are kept under a tab and a key, and other
 * code here fetches payloads back by that pair: the tablet head and the menu both read the tracks
 * that way. Names of tabs and keys are thus a contract within the page. The discs take another
 * path, through a notifier that the caller owns.
 */
import { type ReactNode, useState } from 'react'
import type { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import type { Album } from '#src/library/objects/album.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'

import { AlbumCreditsSummary } from '#src/records/credit_summary.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { Review } from '#src/records/text_records.ts'
import {
  AlbumInfoData,
  AlbumVersions,
  ExploreAlbumsData,
  MoreFromCollaboratorsData,
  SelectedDiscographyData,
  SimilarAlbumsData,
} from '#src/server_answers/sections/album_sections.ts'
import {
  AlbumsData,
  AlbumsWithExtrasData,
  ArtistsWithExtrasData,
  TrackListingRowData,
} from '#src/server_answers/sections/object_lists.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { InListMargins } from '#src/ui/object_pages/object_page.tsx'
import { onLocalizedTexts } from '#src/ui/object_pages/object_page_state.ts'
import { ObjectTexts, type ObjectTextsProps } from '#src/ui/object_pages/object_texts.tsx'
import {
  AlbumCreditedOn,
  AlbumRecommendedAlbums,
  SimilarAlbums,
} from '#src/ui/objects/albums/album_carousels.tsx'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import { AlbumVersionsSection } from '#src/ui/objects/albums/album_versions.tsx'
import { CollaboratorsOneBox } from '#src/ui/objects/artists/artist_one_boxes.tsx'
import { SimilarArtists } from '#src/ui/objects/artists/similar_artists.tsx'
import { OnFragment, OnFragments, PageFragment, sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { AlbumCredits, AlbumReleaseInfo } from './album_credits.tsx'
import { AlbumExploreAlbums, AlbumSelectedDiscography } from './album_discography.tsx'
import { AlbumHeader, AlbumPlayNowSection, readVisibleTracks } from './album_header.tsx'
import { AlbumInfo } from './album_info.tsx'
import type { AlbumPageState } from './album_page_state.ts'
import { AlbumTabletHero } from './album_tablet_hero.tsx'
import { AlbumTabletInfo } from './album_tablet_info.tsx'
import { AlbumTracks, type AlbumTracksProps } from './album_tracks.tsx'

interface AlbumProps {
  readonly state: AlbumPageState
  readonly albumId: string
}

/** What the sections know of their page. */
export interface AlbumPageFacts extends AlbumProps {
  /**
   * Chooses between the phone's and the tablet's version of a section. It is handed in at drawing
   * time, so the same payload can serve both.
   */
  readonly isWideScreen: boolean
}

/**
 * Serves the provisional header, with info undefined, and the real one, so that the two cannot
 * drift apart in layout.
 */
const head = (info: AlbumInfoData | undefined, { state, albumId, isWideScreen }: AlbumPageFacts) =>
  isWideScreen ? (
    <TabletHead state={state} albumId={albumId} info={info} />
  ) : (
    <AlbumHeader albumId={albumId} info={info} />
  )

/**
 * Draws nothing on wide screens, but its fragment still matters there: TabletHead takes the rows
 * for its own buttons from the payload of "play_now".
 */
const playNow = (listing: TrackListingRowData | undefined, { albumId, isWideScreen }: AlbumPageFacts) =>
  !isWideScreen && <AlbumPlayNowSection albumId={albumId} rows={listing?.tracks} />

/** The phone may know the album already: its head has its place from the start. */
export const provisionalAlbumSections = [
  new PageFragment('header', undefined, (page: AlbumPageFacts) => head(undefined, page)),
  new PageFragment('play_now', undefined, (page: AlbumPageFacts) => playNow(undefined, page)),
]

const part = (name: string) => `page.album.${name}`
const section = sectionsOf<AlbumPageFacts>('page.album')

/**
 * For sections that need both parts. The payload joins info and track rows, and it is this joined
 * form that state.payload returns for the tab "tracks".
 */
const onInfoAndTracks = (key: string, view: (data: AlbumInfoAndTracks, page: AlbumPageFacts) => ReactNode) =>
  new OnFragments([part('info'), part('tracks')], ([info, tracks]) => {
    // The order of the destructured fragments follows the order of the part names above; changing
    // one without the other would parse the wrong data.
    const payload: AlbumInfoAndTracks = {
      info: AlbumInfoData.parse(info!.jsonData),
      tracks: TrackListingRowData.parse(tracks!.jsonData).tracks,
    }
    return new PageFragment(key, payload, (page: AlbumPageFacts) => view(payload, page))
  })

/** More albums of the album's artist. */
export interface SelectedDiscographyOneboxData {
  /**
   * Either list may be empty on its own, since an empty part is turned into an empty list before
   * the two are joined.
   */
  readonly selection: readonly AlbumId[]
  readonly library: readonly AlbumId[]
}

/**
 * Checks for emptiness before parsing, because an empty part has no list of albums to read.
 */
const discographyOf = ({ isEmpty, jsonData }: ResponseFragment) =>
  isEmpty ? [] : SelectedDiscographyData.parse(jsonData).albums

/**
 * Ignores its data: the view reads the localized reviews from the state. That lets the plain
 * review and the localized ones share it, both under the key "review".
 */
const reviews = (_: unknown, { state, albumId }: AlbumPageFacts) => (
  <Reviews state={state} albumId={albumId} />
)

/** All that the page of an album shows: above the tabs, and in each of them. `discs` are those that the server sends. */
export const albumSections = (discs: ValueNotifier<AlbumDiscs | undefined>) => ({
  header: [
    section('header', AlbumInfoData, head, { part: 'info' }),
    section('play_now', TrackListingRowData, playNow, { part: 'tracks' }),
  ],
  tracks: [
    onInfoAndTracks('tracks', (page, { state, albumId, isWideScreen }) => (
      <Tracks state={state} albumId={albumId} page={page} tabletRows={isWideScreen} />
    )),
    new OnFragment(
      part('discs'),
      ({ isEmpty, jsonData }) => {
        // Works by its side effect: the discs go into the notifier, and no fragment is returned,
        // so nothing is drawn for this part. An empty answer has to reach this line too, hence
        // buildWhenEmpty, as it clears discs from an earlier answer.
        discs.value = isEmpty ? undefined : AlbumDiscs.parse(jsonData)
        return undefined
      },
      { buildWhenEmpty: true, holdsLaterSections: false },
    ),
    new OnFragments(
      [part('selected_discography'), part('selected_discography_in_library')],
      ([selection, library]) => {
        // Built even from empty parts, so that an album with a selection but nothing in the
        // library, or the reverse, still gets its section.
        const data: SelectedDiscographyOneboxData = {
          selection: discographyOf(selection!),
          library: discographyOf(library!),
        }
        return new PageFragment('selected_discography', data, ({ albumId }: AlbumPageFacts) => (
          <AlbumSelectedDiscography albumId={albumId} data={data} />
        ))
      },
      { buildWhenEmpty: true },
    ),
    section('more_from_collaborators', MoreFromCollaboratorsData, data => (
      <CollaboratorsOneBox data={data} />
    )),
    new OnFragments(
      [part('recommended_new_releases'), part('recommended_for_you')],
      ([newReleases, forYou]) => {
        // Two parts with different shapes end in one section. Without buildWhenEmpty, unlike the
        // discography above, and without a check for emptiness before parsing.
        const data = {
          newReleases: AlbumsWithExtrasData.parse(newReleases!.jsonData).albums,
          forYou: AlbumsData.parse(forYou!.jsonData).albums,
        }
        return new PageFragment('recommended_albums', data, () => <AlbumRecommendedAlbums {...data} />)
      },
    ),
    section('similar_artists', ArtistsWithExtrasData, ({ artists }) => <SimilarArtists artists={artists} />),
    section('similar_albums', SimilarAlbumsData, ({ albums }) => <SimilarAlbums albums={albums} />),
    section('explore_albums', ExploreAlbumsData, data => <AlbumExploreAlbums {...data} />),
    section(
      'credited_on',
      AlbumCreditsSummary,
      (credits, { albumId }) => <AlbumCreditedOn albumId={albumId} credits={credits} />,
      { part: 'credits' },
    ),
  ],
  info: [
    onInfoAndTracks('album_info', (page, { albumId }) => <AlbumInfo albumId={albumId} page={page} />),
    section('review', Review, reviews),
    ...onLocalizedTexts(part('reviewv2'), 'review', reviews),
  ],
  credits: [
    section('credits', AlbumCreditsSummary, (credits, { albumId }) => (
      <AlbumCredits albumId={albumId} credits={credits} />
    )),
    section('release_info', AlbumInfoData, info => <AlbumReleaseInfo info={info} />, { part: 'info' }),
  ],
  versions: [
    section('versions', AlbumVersions, (versions, { albumId, isWideScreen }) => (
      <AlbumVersionsSection versions={versions} currentAlbumId={albumId} isTabletLayout={isWideScreen} />
    )),
  ],
})

/**
 * Takes the state out of the props and passes the rest on to the list. The discs come from the
 * state, and just when the flag for box sets is on; otherwise the list is given none.
 */
function Tracks({ state, ...list }: AlbumProps & Omit<AlbumTracksProps, 'discs'>) {
  const { flags } = useCore()
  return (
    <InListMargins>
      <AlbumTracks {...list} discs={flags.enableBoxSets ? state.discs : undefined} />
    </InListMargins>
  )
}

/** Follows the page: facts and review come after the head itself. */
function TabletHead({ state, albumId, info }: AlbumProps & { info: AlbumInfoData | undefined }) {
  // Used for the menu, which opens from the hero's button and needs the context of this view.
  const context = useViewContext()
  const core = useCore()
  // The chosen language is kept here, above AlbumTabletInfo, and handed down as the initial
  // choice. Reviews that are mounted anew thus begin with the language picked before.
  const [language, setLanguage] = useState<string>()
  useListenable(state)
  // Undefined until both info and tracks have come, as the payload is made from the two together.
  // Up to then the hero stands without facts and review. The key on AlbumTabletInfo gives it a
  // fresh start if the album's id changes.
  const page = state.payload('tracks', 'tracks')
  return (
    <AlbumTabletHero
      albumId={albumId}
      info={info}
      rows={state.payload('header', 'play_now')?.tracks}
      onMore={album => showAlbumMenu(context, core, state, album)}
    >
      {page && (
        <AlbumTabletInfo
          key={albumId}
          albumId={albumId}
          page={page}
          reviews={state.localizedReviews}
          review={
            <Reviews
              state={state}
              albumId={albumId}
              contentPadding={noPadding}
              languagePickerBelowText
              initialIdentifier={language}
              onChosen={setLanguage}
            />
          }
        />
      )}
    </AlbumTabletHero>
  )
}

/**
 * Defined once outside the component, so each render passes the same object. It takes away the
 * padding, since the text stands within the tablet's head here.
 */
const noPadding = { paddingStart: 0, paddingEnd: 0, paddingTop: 0, paddingBottom: 0 }

/** What has been written about the album, in the languages that the user reads. */
function Reviews({ state, albumId, ...text }: AlbumProps & Partial<ObjectTextsProps>) {
  // Follows the state itself, so reviews that come later appear even if the parent does not
  // redraw.
  useListenable(state)
  return <ObjectTexts {...text} type="album" objectId={albumId} blobs={state.localizedReviews} />
}

/** Needs the list of tracks: until that is there, nothing opens. */
export function showAlbumMenu(context: ViewContext, core: Core, state: AlbumPageState, album: Album): void {
  // The same tab and key under which onInfoAndTracks files its payload; renaming either there
  // would leave the menu closed.
  const page = state.payload('tracks', 'tracks')
  if (!page) return
  // The tracks are read before the menu is shown, so it opens a moment after the press, with the
  // visible tracks that were found. If reading fails, the menu does not open.
  const open = async () =>
    AlbumMenu.show(context, album, { tracks: await readVisibleTracks(core, page.tracks) })
  // The caller gets nothing to wait for; a failed read goes to unawaited along with this
  // description.
  unawaited(open(), 'the menu of an album')
}
