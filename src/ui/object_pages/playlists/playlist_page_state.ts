import { isEqual } from '#common/equality.ts'
import { di } from '#common/service_locator.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import {
  TarnEditorialPlaylistInfo,
  TarnEditorialPlaylistItems,
} from '#src/server_answers/sections/home_sections.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import { OnFragment, onRecord, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

/** The tracks of a playlist that isn't in the library, and what is written about it. It begins to load when it is made. */
export class EditorialPlaylistPageState extends ListedPageState<
  'items' | 'info',
  { items: readonly PlaylistItem[]; info: TarnEditorialPlaylistInfo },
  ObjectPageCore
> {
  readonly #playlist: Playlist
  /** The latest that were known. */
  #knownItems: readonly PlaylistItem[] = []
  #latestNews: PlaylistData | undefined
  readonly #followPlaylist = () => this.#keepItems()

  /** The playlist is given the tracks that the server sends. */
  constructor(core: ObjectPageCore, playlist: Playlist) {
    super(core, 'EditorialPlaylistPage')
    this.#playlist = playlist
    playlist.addListener(this.#followPlaylist)
    this.addLists({
      items: [
        new OnFragment('page.playlist.items', ({ jsonData }) => {
          const { items } = TarnEditorialPlaylistItems.parse(jsonData)
          playlist.reload(new PlaylistData({ ...playlist.data, items }))
          return new PageFragment('items', items)
        }),
      ],
      info: [onRecord('page.playlist.info', 'info', TarnEditorialPlaylistInfo)],
    })
    this.load(() =>
      core.api.getTarnEditorialPlaylistPage(playlist.objectId, di.get(PreferencesManager).browseSettings),
    )
  }

  get items(): readonly PlaylistItem[] {
    return this.payload('items', 'items') ?? []
  }

  get info(): TarnEditorialPlaylistInfo | undefined {
    return this.payload('info', 'info')
  }

  /** Whether there is something to read besides its genres. An empty address counts as well. */
  get hasInfo(): boolean {
    return Boolean(this.info?.description?.trim()) || this.info?.externalLink !== undefined
  }

  override dispose(): void {
    this.#playlist.removeListener(this.#followPlaylist)
    super.dispose()
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    const hasAll = (['items', 'info'] as const).every(list =>
      this.containsRecentFragmentsWithKeys(this.lists[list], [list]),
    )
    return hasAll ? 'primarySet' : 'none'
  }
  /**
   * The library hears that a playlist of a service has changed, but not of its tracks: those that were there stay until
   * the server has sent the new ones.
   */
  #keepItems(): void {
    const { items, data } = this.#playlist
    if (items.length > 0 || data.itemCount === 0) this.#knownItems = items
    if (items.length > 0 || this.#knownItems.length === 0) return
    // A server that sends the same playlist each time must not be asked for ever.
    const isNew = !isEqual({ ...data }, { ...this.#latestNews })
    this.#latestNews = data
    this.#playlist.reload(new PlaylistData({ ...data, items: [...this.#knownItems] }))
    if (isNew) this.reload()
  }
}
