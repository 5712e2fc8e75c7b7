/*
 * Keeps what an artist's page shows and decides which of its panes are offered. The constructor
 * sets up filters and lists and then asks the server; answers end up as payloads, found by list
 * and section key. The getters hold no copies but read those payloads anew, so they give
 * undefined, false or little until something has come. Whoever makes a state must dispose of it,
 * which also ends its filters.
 */
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import type { ArtistInfoData } from '#src/server_answers/sections/artist_sections.ts'
import {
  type AlbumsRecordingsBrowserPageState,
  BrowserGroupFilters,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import type {
  ArtistCompositionBrowserState,
  ArtistShowBrowserState,
} from '#src/ui/lists/object_browser_states.ts'
import type { ArtistPagePaneType } from '#src/ui/navigation/page_data.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import {
  type ArtistInfoGroupData,
  type ArtistPageFacts,
  artistSections,
  type PopularTracksData,
} from './artist_page_sections.tsx'

/** What others ask the page for. */
interface ArtistPayloads {
  header: ArtistInfoData
  popular_tracks: PopularTracksData
  artist_info: ArtistInfoGroupData
  discography: AlbumsRecordingsBrowserPageState
  shows: ArtistShowBrowserState
  compositions: ArtistCompositionBrowserState
}

/**
 * The little that hasItems reads, so that browsers of albums, recordings, shows and compositions
 * all fit.
 */
interface Listing {
  readonly data: { readonly groups: readonly { readonly items: readonly unknown[] }[] } | undefined
}

/**
 * One filled group is enough: groups of 0 and 2 items give true. A missing browser, missing data
 * or no groups give false.
 */
const hasItems = (browser: Listing | undefined) =>
  browser?.data?.groups.some(({ items }) => items.length > 0) ?? false

type ArtistPageCore = ObjectPageCore & Pick<Core, 'favoriteManager' | 'flags'>

/** What the server knows of an artist. It begins to load when it is made. */
export class ArtistPageState extends ObjectPageState<
  'header' | ArtistPagePaneType,
  ArtistPayloads,
  ArtistPageFacts
> {
  /**
   * Being a class field, this is set only after super() has returned, so the base constructor
   * can't read it.
   */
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
    // Made before artistSections, which is handed this whole state and may look for the filters.
    this.filters = new BrowserGroupFilters(core)
    this.addLists(artistSections(this, core.flags.enableNugs))
    // Comes last, when the lists are there to take an answer. The settings are read inside the
    // callback, so each run of it uses those of that moment.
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
    // Albums or recordings alone are enough for the discography pane.
    const discography = this.payload('discography', 'discography')
    const isThere: Record<ArtistPagePaneType, boolean> = {
      overview: true,
      info: true,
      discography: hasItems(discography?.albums) || hasItems(discography?.recordings),
      shows: initialPane === 'shows' || hasItems(this.payload('shows', 'shows')),
      compositions: hasItems(this.payload('compositions', 'compositions')),
    }
    // Keys come out in the order written above, which is thus the order of the panes. With albums
    // and compositions but no shows: overview, info, discography, compositions.
    return (Object.keys(isThere) as ArtistPagePaneType[]).filter(pane => isThere[pane])
  }

  get localizedBiographies(): LocalizedTextBlob[] {
    return this.localizedTexts('info', 'biography')
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    // The header alone isn't enough; the overview must have its primary sections too.
    return this.hasPrimarySections('header') && this.hasPrimarySections('overview') ? 'primarySet' : 'none'
  }

  override get isExternalContentLoading(): boolean {
    // Only shows count as external here, and a page without them isn't waiting.
    return this.payload('shows', 'shows')?.loading ?? false
  }

  override dispose(): void {
    super.dispose()
    this.filters.dispose()
  }
}
