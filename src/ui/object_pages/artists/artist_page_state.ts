import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AroundTheWeb } from '#src/records/artist_records.ts'
import type { ArtistId, TrackId } from '#src/records/object_id.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { type LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import {
  ArtistInfoData,
  ArtistRelationshipsData,
  ArtistsBornInData,
  CollaboratorsData,
  InTheirPrimeData,
  LibraryAlbumsData,
  LibraryCompositionsData,
  PerformingTheMusicOfData,
  RecommendedAlbumsForArtistData,
} from '#src/server_answers/sections/artist_sections.ts'
import { CompositionsByFormData } from '#src/server_answers/sections/composition_sections.ts'
import {
  AlbumsWithExtrasData,
  ArtistsData,
  ArtistsWithExtrasData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import type { LatestAndPopularShowsData } from '#src/server_answers/sections/show_sections.ts'
import {
  AlbumsRecordingsBrowserPageState,
  BrowserGroupFilters,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import {
  ArtistAlbumBrowserState,
  ArtistCompositionBrowserState,
  ArtistRecordingBrowserState,
  ArtistShowBrowserState,
} from '#src/ui/lists/object_browser_states.ts'
import type { ArtistPagePaneType } from '#src/ui/navigation/page_data.ts'
import {
  type ObjectPageCore,
  ObjectPageState,
  onLatestAndPopularShows,
  onLocalizedTexts,
} from '#src/ui/object_pages/object_page_state.ts'
import { OnFragments, onRecord, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

export interface PopularTracksData {
  readonly popular: readonly TrackId[]
  readonly inLibrary: readonly TrackId[]
}

export interface ArtistInfoGroupData {
  readonly info: ArtistInfoData
  readonly alsoKnownAs: readonly ArtistId[]
  readonly aroundTheWeb: AroundTheWeb['refs']
}

export interface ArtistSections {
  // Above the tabs
  header: ArtistInfoData
  // Overview
  popular_tracks: PopularTracksData
  library_albums: { albums: LibraryAlbumsData; info: ArtistInfoData }
  library_compositions: LibraryCompositionsData
  recommended_albums: RecommendedAlbumsForArtistData
  notable_compositions: CompositionsByFormData
  similar_composers: ArtistsWithExtrasData
  key_members_of: ArtistsData
  similar_artists: ArtistsWithExtrasData
  live_shows: LatestAndPopularShowsData
  new_releases: AlbumsWithExtrasData
  top_conductors: ArtistsData
  performing_the_music_of: PerformingTheMusicOfData
  top_performers: ArtistsData
  relationships: ArtistRelationshipsData
  collaborators: CollaboratorsData
  artists_born_in: ArtistsBornInData
  in_their_prime: InTheirPrimeData
  // Info
  artist_info: ArtistInfoGroupData
  member_of: ArtistsData
  relative_of: ArtistsData
  biography: Review | LocalizedTextBlob
  // All that there is of one kind
  discography: AlbumsRecordingsBrowserPageState
  shows: ArtistShowBrowserState
  compositions: ArtistCompositionBrowserState
}

const part = (name: string) => `page.artist.${name}`

const tracksOf = ({ isEmpty, jsonData }: ResponseFragment) =>
  isEmpty ? [] : TracksData.parse(jsonData).tracks

/** The first ones stay, whatever the server would choose next. */
const once = { acceptsUpdates: false }

interface Listing {
  readonly data: { readonly groups: readonly { readonly items: readonly unknown[] }[] } | undefined
}

const hasItems = (browser: Listing | undefined) =>
  browser?.data?.groups.some(({ items }) => items.length > 0) ?? false

type ArtistPageCore = ObjectPageCore & Pick<Core, 'favoriteManager' | 'flags'>

/** What the server knows of an artist. It begins to load when it is made. */
export class ArtistPageState extends ObjectPageState<'header' | ArtistPagePaneType, ArtistSections> {
  protected override readonly primarySections = {
    header: ['header'],
    overview: ['popular_tracks', 'library_albums'],
    info: ['artist_info', 'member_of', 'relative_of', 'biography'],
    discography: ['discography'],
    compositions: ['compositions'],
  }
  /** Of all that the artist has made. */
  readonly filters: BrowserGroupFilters

  constructor(core: ArtistPageCore, artistId: string) {
    super(core, 'ArtistDetails')
    const { enableNugs: offersShows } = core.flags
    this.addList('header', [onRecord(part('info'), 'header', ArtistInfoData)])
    this.addList('overview', [
      new OnFragments(
        [part('popular_tracks'), part('popular_tracks_in_library')],
        ([popular, inLibrary]) => {
          const payload: PopularTracksData = { popular: tracksOf(popular!), inLibrary: tracksOf(inLibrary!) }
          return new PageFragment('popular_tracks', payload)
        },
        { buildWhenEmpty: true },
      ),
      new OnFragments([part('library_albums'), part('info')], ([albums, info]) => {
        const payload: ArtistSections['library_albums'] = {
          albums: LibraryAlbumsData.parse(albums!.jsonData),
          info: ArtistInfoData.parse(info!.jsonData),
        }
        return new PageFragment('library_albums', payload)
      }),
      onRecord(part('library_compositions'), 'library_compositions', LibraryCompositionsData),
      onRecord(part('recommended_albums'), 'recommended_albums', RecommendedAlbumsForArtistData),
      onRecord(part('notable_compositions'), 'notable_compositions', CompositionsByFormData),
      onRecord(part('similar_composers'), 'similar_composers', ArtistsWithExtrasData),
      onRecord(part('key_members_of'), 'key_members_of', ArtistsData),
      onRecord(part('similar_artists'), 'similar_artists', ArtistsWithExtrasData),
      ...(offersShows ? [onLatestAndPopularShows('page.artist')] : []),
      onRecord(part('new_releases_for_fans_of'), 'new_releases', AlbumsWithExtrasData),
      onRecord(part('top_conductors_of'), 'top_conductors', ArtistsData),
      onRecord(part('performing_the_music_of'), 'performing_the_music_of', PerformingTheMusicOfData, once),
      onRecord(part('top_performers'), 'top_performers', ArtistsData),
      onRecord(part('relationships'), 'relationships', ArtistRelationshipsData),
      onRecord(part('collaborators'), 'collaborators', CollaboratorsData, once),
      onRecord(part('artists_born_in'), 'artists_born_in', ArtistsBornInData),
      onRecord(part('in_their_prime'), 'in_their_prime', InTheirPrimeData),
    ])
    this.addList('info', [
      new OnFragments(
        [part('info'), part('also_known_as'), part('around_the_web')],
        ([info, alsoKnownAs, aroundTheWeb]) => {
          const payload: ArtistInfoGroupData = {
            info: ArtistInfoData.parse(info!.jsonData),
            alsoKnownAs: alsoKnownAs!.isEmpty ? [] : ArtistsData.parse(alsoKnownAs!.jsonData).artists,
            aroundTheWeb: aroundTheWeb!.isEmpty ? [] : AroundTheWeb.parse(aroundTheWeb!.jsonData).refs,
          }
          return new PageFragment('artist_info', payload)
        },
        { buildWhenEmpty: true },
      ),
      onRecord(part('member_of'), 'member_of', ArtistsData),
      onRecord(part('relative_of'), 'relative_of', ArtistsData),
      onRecord(part('biography'), 'biography', Review),
      ...onLocalizedTexts(part('biographyv2'), 'biography'),
    ])
    const filters = new BrowserGroupFilters(core)
    this.filters = filters
    const onBrowser = <Key extends 'discography' | 'compositions' | 'shows'>(
      key: Key,
      create: (id: string) => ArtistSections[Key],
    ) => this.onBrowser(part('info'), key, ({ jsonData }) => create(ArtistInfoData.parse(jsonData).artistId))
    this.addList('discography', [
      onBrowser(
        'discography',
        id =>
          new AlbumsRecordingsBrowserPageState({
            albums: new ArtistAlbumBrowserState(id),
            recordings: new ArtistRecordingBrowserState(id),
            filters,
            selectedBrowser: 'albums',
          }),
      ),
    ])
    this.addList('compositions', [onBrowser('compositions', id => new ArtistCompositionBrowserState(id))])
    this.addList('shows', offersShows ? [onBrowser('shows', id => new ArtistShowBrowserState(id))] : [])
    this.load(() => core.api.getArtistPage(artistId, di.get(PreferencesManager).browseSettings))
  }

  /** None until the server has said who it is. */
  get info(): ArtistInfoData | undefined {
    return this.payload('header', 'header')
  }

  /** As the server names the artist, who may have another id by now. */
  get artistId(): string | undefined {
    return this.info?.artistId
  }

  /** Those that have something to show, and the one with shows also when the page was opened for it. */
  panes(initialPane?: ArtistPagePaneType): ArtistPagePaneType[] {
    const discography = this.payload('discography', 'discography')
    const isThere: Record<ArtistPagePaneType, boolean> = {
      overview: true,
      info: true,
      discography: hasItems(discography?.albums) || hasItems(discography?.recordings),
      shows: initialPane === 'shows' || hasItems(this.payload('shows', 'shows')),
      compositions: hasItems(this.payload('compositions', 'compositions')),
    }
    return (Object.keys(isThere) as ArtistPagePaneType[]).filter(pane => isThere[pane])
  }

  get localizedBiographies(): LocalizedTextBlob[] {
    return this.localizedTexts('info', 'biography')
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.hasPrimarySections('header') && this.hasPrimarySections('overview') ? 'primarySet' : 'none'
  }

  override get isExternalContentLoading(): boolean {
    return this.payload('shows', 'shows')?.loading ?? false
  }

  override dispose(): void {
    super.dispose()
    this.filters.dispose()
  }
}
