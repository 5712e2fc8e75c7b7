import { ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { AlbumDiscs } from '#src/records/album_discs.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import type { AlbumInfoData, AlbumVersions } from '#src/server_answers/sections/album_sections.ts'
import type { TrackListingRowData } from '#src/server_answers/sections/object_lists.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import { type AlbumPageFacts, albumSections } from './album_page_sections.tsx'

export type AlbumPageTab = 'tracks' | 'info' | 'credits' | 'versions'

/** What others ask the page for. */
interface AlbumPayloads {
  header: AlbumInfoData
  play_now: TrackListingRowData
  tracks: AlbumInfoAndTracks
  versions: AlbumVersions
}

/** What the server knows of an album. It begins to load when it is made. */
export class AlbumPageState extends ObjectPageState<'header' | AlbumPageTab, AlbumPayloads, AlbumPageFacts> {
  /** Of an album that is shown disc by disc. */
  readonly discs = new ValueNotifier<AlbumDiscs | undefined>(undefined)
  protected override readonly primarySections = {
    header: ['header'],
    tracks: ['tracks'],
    info: ['album_info', 'review'],
    credits: ['credits', 'release_info'],
    versions: ['versions'],
  }

  constructor(core: ObjectPageCore & Pick<Core, 'objects'>, albumId: string) {
    super(core, 'AlbumDetails')
    this.addLists(albumSections(this.discs))
    this.load(() => {
      const { browseSettings } = di.get(PreferencesManager)
      // Without a server, a page that the phone has kept for somebody else will do.
      const isAway = core.connectivity.serverAnswering === 'no'
      const album = isAway ? core.objects.cached('album', albumId) : undefined
      return core.api.getAlbumPage(albumId, browseSettings, album?.profileWithStoredPage)
    })
  }

  /** As the server names it, which may know the album by another id by now. */
  get albumId(): string | undefined {
    return this.payload('header', 'header')?.albumId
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
