import * as z from 'zod'
import { listOf } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { SortKey } from '#common/sort_key.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { filterTextOf } from '#common/text_filter.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import {
  FolderDetailsInfo,
  type FolderItem,
  FolderItemsData,
  TracksExtraInfo,
} from '#src/records/folder_records.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState } from '#src/ui/page_states/multipart_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

/** How the tracks in a folder are sorted, each with the name that the server has for it. */
export const folderTrackSorts = {
  name: 'name',
  length: 'length',
  albumArtist: 'album_artist',
  album: 'album',
  format: 'format',
  releaseDate: 'release_date',
  dateAdded: 'date_added',
  dateModified: 'date_modified',
  size: 'size',
  mostPlayed: 'most_played',
  lastPlayed: 'last_played',
} as const
export type FolderTrackSort = keyof typeof folderTrackSorts

/** As it is stored. */
export const identifierOfSort = (sort: FolderTrackSort) => `FolderDetailsTrackSort.${sort}`

const sortOf = (identifier: string): FolderTrackSort | undefined =>
  (Object.keys(folderTrackSorts) as FolderTrackSort[]).find(
    sort => identifierOfSort(sort).toLowerCase() === identifier.toLowerCase(),
  )

/** The server sorts: first what has the property, then what has none. */
const SortedTracks = z.object({
  primarySort: z.array(z.coerce.string()),
  fallbackSort: listOf(z.coerce.string()),
})

const ExtraInfos = z.record(z.string(), TracksExtraInfo)

const part = (name: string) => `page.folderdetails.${name}`
const sortedKey = (sort: FolderTrackSort) => `tracks.sorted.${folderTrackSorts[sort]}`

/** All but the sorted tracks must be fresh. */
const fresh = { acceptsCached: false }

const buildersOf = () => [
  onRecord(part('info'), 'info', FolderDetailsInfo, fresh),
  onRecord(part('folders'), 'folders', FolderItemsData, fresh),
  ...(Object.keys(folderTrackSorts) as FolderTrackSort[]).map(sort =>
    onRecord(part(sortedKey(sort)), sortedKey(sort), SortedTracks),
  ),
  onRecord(part('other'), 'other', FolderItemsData, fresh),
  onRecord(part('tracksExtraInfo'), 'tracksExtraInfo', ExtraInfos, fresh),
]

/** What is in one folder of the server's storage. The next folder opens with the same sort, direction and filter. */
export class FolderDetailsPageState extends MultipartPageState<ObjectPageCore> {
  readonly location: FolderContentLocation
  /** None until the server has told of it. */
  currentFolder: FolderItem | undefined
  folders: readonly FolderItem[] = []
  /** In the order that was chosen. */
  trackIds: readonly string[] = []
  /** What is neither a folder nor a track. */
  otherItems: readonly FolderItem[] = []
  /** By the ids of the tracks. */
  tracksExtraInfo: Readonly<Record<string, TracksExtraInfo>> = {}
  readonly #preferences = di.get(PreferencesManager).folderBrowserPreferences
  /** What this page lists, also when another folder has been filtered since. */
  #textFilter = this.#preferences.textFilter
  #loader: MultipartLoader | undefined

  /** It begins to load. */
  constructor(core: ObjectPageCore, { locationId, relativePath }: FolderContentLocation) {
    super(core, 'FolderDetails')
    this.location = { locationId, relativePath }
    this.#load()
    this.#preferences.addListener(this.rebuild)
  }

  get sort(): FolderTrackSort {
    return sortOf(this.#preferences.trackSort) ?? 'length'
  }
  set sort(sort: FolderTrackSort) {
    this.#preferences.trackSort = identifierOfSort(sort)
  }

  get sortIsAscending(): boolean {
    return this.#preferences.sortIsAscending
  }
  set sortIsAscending(isAscending: boolean) {
    if (isAscending === this.sortIsAscending) return
    this.#preferences.sortIsAscending = isAscending
    this.rebuild()
  }

  get textFilter(): string | undefined {
    return this.#textFilter
  }
  set textFilter(typed: string | undefined) {
    const before = this.#textFilter
    const text = filterTextOf(typed)
    if (text === before) return
    const canFindMore = this.hasFilterMatches || !before || !text?.includes(before)
    this.#textFilter = text
    this.#preferences.textFilter = text
    if (canFindMore) this.#load()
    else this.notifyListeners()
  }

  /** False once it has turned out that there is nothing in it. */
  get isNotEmpty(): boolean {
    return this.hasFilterMatches || this.#textFilter !== undefined
  }

  /** False once it has turned out that there is nothing to list. */
  get hasFilterMatches(): boolean {
    const { folders, trackIds, otherItems } = this
    return this.isLoading || this.loadFailed || folders.length + trackIds.length + otherItems.length > 0
  }

  /** Lists what the server has sent, as it is to be sorted now. */
  readonly rebuild = (): void => {
    const find = <T>(key: string) =>
      this.fragments.find(fragment => fragment.key === key)?.payload as T | undefined
    const entriesOf = (key: string) => this.#sorted(find<FolderItemsData>(key)?.folders ?? [])
    this.currentFolder = find<FolderDetailsInfo>('info')?.currentFolder ?? this.currentFolder
    this.folders = entriesOf('folders')
    const { primarySort = [], fallbackSort = [] } =
      find<z.infer<typeof SortedTracks>>(sortedKey(this.sort)) ?? {}
    const trackIds = [...primarySort, ...fallbackSort]
    this.trackIds = this.sortIsAscending ? trackIds : trackIds.reverse()
    this.otherItems = entriesOf('other')
    this.tracksExtraInfo = find('tracksExtraInfo') ?? {}
    this.notifyListeners()
  }

  override dispose(): void {
    this.#preferences.removeListener(this.rebuild)
    super.dispose()
  }

  /** With lists of its own: what another filter has left doesn't count any more. */
  #load(): void {
    this.#loader?.dispose()
    const loader = new MultipartLoader(buildersOf(), this)
    this.#loader = loader
    loader.addListener(() => {
      if (loader.isLoading) return
      this.fragments = loader.fragments
      this.rebuild()
    })
    this.load(() =>
      this.core.api.getFolderDetailsPage(
        di.get(PreferencesManager).browseSettings,
        this.location,
        this.#textFilter,
      ),
    )
  }

  /** Folders have names and sizes; by anything else they are sorted as by their names. */
  #sorted(entries: readonly FolderItem[]): FolderItem[] {
    const { sort } = this
    const isReversed = !this.sortIsAscending && (sort === 'name' || sort === 'size')
    return sortedBy(
      entries,
      ({ fileSizeBytes = 0, pathName = '' }) => (sort === 'size' ? fileSizeBytes : SortKey.get(pathName)),
      !isReversed,
    )
  }
}
