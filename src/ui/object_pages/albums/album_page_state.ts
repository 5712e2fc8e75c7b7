import { ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import type { AlbumWithExtras } from '#src/records/album_records.ts'
import { AlbumCreditsSummary } from '#src/records/credit_summary.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { type LocalizedTextBlob, Review } from '#src/records/text_records.ts'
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
import {
  type ObjectPageCore,
  ObjectPageState,
  onLocalizedTexts,
} from '#src/ui/object_pages/object_page_state.ts'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import { OnFragment, OnFragments, onRecord, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

export type AlbumPageTab = 'tracks' | 'info' | 'credits' | 'versions'

/** More albums of the album's artist. */
export interface SelectedDiscographyOneboxData {
  readonly selection: readonly AlbumId[]
  readonly library: readonly AlbumId[]
}

export interface RecommendedAlbumsData {
  readonly newReleases: readonly AlbumWithExtras[]
  readonly forYou: readonly AlbumId[]
}

export interface AlbumSections {
  // Above the tabs
  header: AlbumInfoData
  play_now: TrackListingRowData
  // Tracks
  tracks: AlbumInfoAndTracks
  selected_discography: SelectedDiscographyOneboxData
  more_from_collaborators: MoreFromCollaboratorsData
  recommended_albums: RecommendedAlbumsData
  similar_artists: ArtistsWithExtrasData
  similar_albums: SimilarAlbumsData
  explore_albums: ExploreAlbumsData
  credited_on: AlbumCreditsSummary
  // Info
  album_info: AlbumInfoAndTracks
  review: Review | LocalizedTextBlob
  // Credits
  credits: AlbumCreditsSummary
  release_info: AlbumInfoData
  // Versions
  versions: AlbumVersions
}

const part = (name: string) => `page.album.${name}`

const onInfoAndTracks = (key: string) =>
  new OnFragments([part('info'), part('tracks')], ([info, tracks]) => {
    const payload: AlbumInfoAndTracks = {
      info: AlbumInfoData.parse(info!.jsonData),
      tracks: TrackListingRowData.parse(tracks!.jsonData).tracks,
    }
    return new PageFragment(key, payload)
  })

const discographyOf = ({ isEmpty, jsonData }: ResponseFragment) =>
  isEmpty ? [] : SelectedDiscographyData.parse(jsonData).albums

/** What the server knows of an album. It begins to load when it is made. */
export class AlbumPageState extends ObjectPageState<'header' | AlbumPageTab, AlbumSections> {
  /** Of an album that is shown disc by disc. */
  readonly discs = new ValueNotifier<AlbumDiscs | undefined>(undefined)
  protected override readonly primarySections = {
    header: ['header'],
    tracks: ['tracks'],
    info: ['album_info', 'review'],
    credits: ['credits', 'release_info'],
    versions: ['versions'],
  }
  #albumId: string | undefined

  constructor(core: ObjectPageCore, albumId: string) {
    super(core, 'AlbumDetails')
    this.addList('header', [
      new OnFragment(part('info'), ({ jsonData }) => {
        const info = AlbumInfoData.parse(jsonData)
        this.#albumId = info.albumId
        return new PageFragment('header', info)
      }),
      onRecord(part('tracks'), 'play_now', TrackListingRowData),
    ])
    this.addList('tracks', [
      onInfoAndTracks('tracks'),
      new OnFragment(
        part('discs'),
        ({ isEmpty, jsonData }) => {
          this.discs.value = isEmpty ? undefined : AlbumDiscs.parse(jsonData)
          return undefined
        },
        { buildWhenEmpty: true, holdsLaterSections: false },
      ),
      new OnFragments(
        [part('selected_discography'), part('selected_discography_in_library')],
        ([selection, library]) => {
          const payload: SelectedDiscographyOneboxData = {
            selection: discographyOf(selection!),
            library: discographyOf(library!),
          }
          return new PageFragment('selected_discography', payload)
        },
        { buildWhenEmpty: true },
      ),
      onRecord(part('more_from_collaborators'), 'more_from_collaborators', MoreFromCollaboratorsData),
      new OnFragments(
        [part('recommended_new_releases'), part('recommended_for_you')],
        ([newReleases, forYou]) => {
          const payload: RecommendedAlbumsData = {
            newReleases: AlbumsWithExtrasData.parse(newReleases!.jsonData).albums,
            forYou: AlbumsData.parse(forYou!.jsonData).albums,
          }
          return new PageFragment('recommended_albums', payload)
        },
      ),
      onRecord(part('similar_artists'), 'similar_artists', ArtistsWithExtrasData),
      onRecord(part('similar_albums'), 'similar_albums', SimilarAlbumsData),
      onRecord(part('explore_albums'), 'explore_albums', ExploreAlbumsData),
      onRecord(part('credits'), 'credited_on', AlbumCreditsSummary),
    ])
    this.addList('info', [
      onInfoAndTracks('album_info'),
      onRecord(part('review'), 'review', Review),
      ...onLocalizedTexts(part('reviewv2'), 'review'),
    ])
    this.addList('credits', [
      onRecord(part('credits'), 'credits', AlbumCreditsSummary),
      onRecord(part('info'), 'release_info', AlbumInfoData),
    ])
    this.addList('versions', [onRecord(part('versions'), 'versions', AlbumVersions)])
    this.load(() => core.api.getAlbumPage(albumId, di.get(PreferencesManager).browseSettings))
  }

  /** As the server names it, which may know the album by another id by now. */
  get albumId(): string | undefined {
    return this.#albumId
  }

  override get isMissing(): boolean {
    return this.isGone
  }

  get albumVersions(): AlbumVersions | undefined {
    return this.payload('versions', 'versions')
  }

  /** Whether there is another one to choose. */
  get hasVersions(): boolean {
    return Object.values(this.albumVersions ?? {}).flat().length > 1
  }

  /** Also those that are hidden. */
  get trackIds(): string[] {
    return (this.payload('tracks', 'tracks')?.tracks ?? []).map(({ trackId }) => trackId)
  }

  get localizedReviews(): LocalizedTextBlob[] {
    return this.localizedTexts('info', 'review')
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.hasPrimarySections('header') && this.hasPrimarySections('tracks') ? 'primarySet' : 'none'
  }

  override dispose(): void {
    super.dispose()
    this.discs.dispose()
  }
}
