import { di } from '#common/service_locator.ts'
import { Bits } from '#src/bits/bits.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import { GenreFull } from '#src/records/genre_records.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import { CompositionsByFormData } from '#src/server_answers/sections/composition_sections.ts'
import {
  AlbumsData,
  AlbumsWithExtrasData,
  ArtistsWithExtrasData,
} from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import { OnFragments, onRecord, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

export interface RecommendedAlbumsAndArtistsData {
  readonly albums: readonly AlbumId[]
  readonly artists: readonly ArtistWithExtras[]
}

export interface GenreSections {
  header: GenreFull
  your_albums: AlbumsWithExtrasData
  your_artists: ArtistsWithExtrasData
  new_releases: AlbumsWithExtrasData
  recommended_albums_and_artists: RecommendedAlbumsAndArtistsData
  top_composers: ArtistsWithExtrasData
  notable_compositions: CompositionsByFormData
  popular_stations: StationsData
  local_stations: StationsData
  subgenres: GenreFull
}

const part = (name: string) => `page.genre.${name}`

const classical = 'Classical'

/** What the server knows of a genre. It begins to load when it is made. */
export class GenrePageState extends ObjectPageState<'sections', GenreSections> {
  protected override readonly primarySections = { sections: ['header', 'your_albums'] }

  /** The server knows a genre by its name. */
  constructor(core: ObjectPageCore, genreId: string) {
    super(core, 'GenreDetails')
    const hasRadio = Bits.get('tarnmobile.live_radio.enabled').getBool(false)
    this.addList('sections', [
      onRecord(part('info'), 'header', GenreFull),
      onRecord(part('your_albums'), 'your_albums', AlbumsWithExtrasData),
      onRecord(part('your_artists'), 'your_artists', ArtistsWithExtrasData),
      onRecord(part('new_releases_for_fans_of'), 'new_releases', AlbumsWithExtrasData),
      new OnFragments(
        [part('recommended_albums'), part('recommended_artists')],
        ([albums, artists]) => {
          const payload: RecommendedAlbumsAndArtistsData = {
            albums: albums!.isEmpty ? [] : AlbumsData.parse(albums!.jsonData).albums,
            artists: artists!.isEmpty ? [] : ArtistsWithExtrasData.parse(artists!.jsonData).artists,
          }
          return new PageFragment('recommended_albums_and_artists', payload)
        },
        { buildWhenEmpty: true },
      ),
      onRecord(part('top_composers'), 'top_composers', ArtistsWithExtrasData),
      onRecord(part('notable_compositions'), 'notable_compositions', CompositionsByFormData),
      ...(hasRadio
        ? [
            onRecord(part('popular_stations'), 'popular_stations', StationsData),
            onRecord(part('local_stations'), 'local_stations', StationsData),
          ]
        : []),
      onRecord(part('info'), 'subgenres', GenreFull),
    ])
    this.load(() => core.api.getGenrePage(genreId, di.get(PreferencesManager).browseSettings))
  }

  get genre(): GenreFull | undefined {
    return this.payload('sections', 'header')
  }

  get isClassical(): boolean {
    const { name, parent } = this.genre ?? {}
    return name === classical || parent === classical
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.hasPrimarySections('sections') ? 'primarySet' : 'none'
  }
}
