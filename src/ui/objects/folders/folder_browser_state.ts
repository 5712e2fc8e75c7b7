import { ChangeNotifier } from '#common/change_notifier.ts'
import { TabController } from '#src/design_system/controls/tab_navigation_bar.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { type PlaylistBrowserCore, PlaylistBrowserState } from '#src/ui/lists/playlist_browser_state.ts'

interface Mode {
  /** One goes from folder to folder; otherwise all playlists are in one list. */
  browsesFolders: boolean
  showsPlaylists: boolean
  permitsPlaylistSelection: boolean
}

const modes = {
  browseAllWithFolderSelection: {
    browsesFolders: true,
    showsPlaylists: true,
    permitsPlaylistSelection: false,
  },
  browseAllWithPlaylistSelection: {
    browsesFolders: true,
    showsPlaylists: true,
    permitsPlaylistSelection: true,
  },
  browseFolders: { browsesFolders: true, showsPlaylists: false, permitsPlaylistSelection: false },
  browsePlaylists: { browsesFolders: false, showsPlaylists: true, permitsPlaylistSelection: true },
} satisfies Record<string, Mode>
export type EmbeddableFolderBrowserOperationMode = keyof typeof modes

const folderPermissions = {
  contentAdditionPermitted: 'canAddContent',
  subFolderAdditionPermitted: 'allowSubFolders',
  deletable: 'canDelete',
  editable: 'canEdit',
} as const
const playlistPermissions = { deletable: 'canDelete', editable: 'canEdit' } as const

export type EmbeddableFolderBrowserFolderAttribute =
  keyof typeof folderPermissions | 'smartPlaylistAdditionForbiddenIfStreamingType'
export type EmbeddableFolderBrowserPlaylistAttribute = keyof typeof playlistPermissions

/** What is listed, and what of it can be chosen. */
export interface FolderBrowserPaneOptions {
  /** 'browseAllWithFolderSelection' unless told otherwise. */
  operationMode?: EmbeddableFolderBrowserOperationMode
  /** Listed first; the root unless told otherwise. */
  initialFolderId?: string | undefined
  /** Folders with any of these are listed; without one, all but those of streaming services. */
  folderAttributeMask?: readonly EmbeddableFolderBrowserFolderAttribute[]
  /** Playlists with any of these are listed; without one, all. */
  playlistAttributeMask?: readonly EmbeddableFolderBrowserPlaylistAttribute[]
}

export interface EmbeddableFolderBrowserTabInfo extends FolderBrowserPaneOptions {
  title: string
}

export interface FolderBrowserCore extends PlaylistBrowserCore {
  readonly connectivity: PlaylistBrowserCore['connectivity'] & { readonly isOffline: boolean }
}

export interface FolderListing {
  folder: PlaylistFolder | undefined
  folders: readonly PlaylistFolder[]
  /** The folders of streaming services stand by themselves. */
  serviceFolders: readonly PlaylistFolder[]
  playlists: readonly Playlist[]
}

/** One list of the folder browser: which folder one is in, and what one has chosen there. */
export class FolderBrowserPane extends ChangeNotifier {
  readonly mode: Mode
  listing!: FolderListing
  /** Where each folder was scrolled to when one left it. */
  readonly scrollOffsets = new Map<PlaylistFolder | undefined, number>()
  readonly #core: FolderBrowserCore
  readonly #options: FolderBrowserPaneOptions
  readonly #browser: PlaylistBrowserState
  #playlist: Playlist | undefined

  constructor(core: FolderBrowserCore, options: FolderBrowserPaneOptions) {
    super()
    this.#core = core
    this.#options = options
    this.mode = modes[options.operationMode ?? 'browseAllWithFolderSelection']
    const isByDate = this.mode.permitsPlaylistSelection
    this.#browser = new PlaylistBrowserState(core, options.initialFolderId, {
      useAllPlaylists: !this.mode.browsesFolders,
      debounceRebuild: false,
      // Not those of the playlist browser, which stays as the user has left it.
      settings: {
        sort: isByDate ? 'PlaylistBrowserSort.dateModified' : 'PlaylistBrowserSort.name',
        sortIsAscending: !isByDate,
        textFilter: undefined,
      },
    })
    this.#browser.addListener(this.#list)
    this.#list()
  }

  /** What would be taken now: a playlist, or else the folder that one is in. */
  get choice(): ObjectId | undefined {
    const chosen = this.#playlist ?? this.listing.folder
    return chosen && { objectId: chosen.objectId, objectType: chosen.objectType }
  }

  /** The first synchronisation may still bring everything. */
  get isWaiting(): boolean {
    const { folders, serviceFolders, playlists } = this.listing
    return this.#browser.isLoading && folders.length + serviceFolders.length + playlists.length === 0
  }

  set textFilter(text: string) {
    this.#browser.textFilter = text
  }

  /** False for a streaming service's folder while one is offline: nobody could change anything there. */
  open(folder: PlaylistFolder): boolean {
    if (folder.isStreamingFolder && this.#core.connectivity.isOffline) return false
    this.#playlist = undefined
    this.#browser.folderId = folder.objectId
    return true
  }

  isSelectable(playlist: Playlist): boolean {
    return this.mode.permitsPlaylistSelection && !this.#isOutOfReach(playlist)
  }

  /** Answers whether it is chosen now. */
  choose(playlist: Playlist): boolean {
    if (!this.isSelectable(playlist)) return false
    this.#playlist = playlist
    this.notifyListeners()
    return true
  }

  override dispose(): void {
    this.#browser.removeListener(this.#list)
    this.#browser.dispose()
    super.dispose()
  }

  #isOutOfReach({ parentId }: Playlist): boolean {
    if (!this.#core.connectivity.isOffline || parentId === undefined) return false
    return this.#core.playlistManager.getPlaylistFolder(parentId)?.isStreamingFolder ?? false
  }

  readonly #list = (): void => {
    const { currentFolder, folderId, folders, playlists } = this.#browser
    // One that another phone has deleted would have no way out.
    if (currentFolder?.isDeleted !== false && folderId !== PlaylistFolder.findRootFolderId(this.#core)) {
      this.#browser.folderId = undefined
      return
    }
    const listed = folders.filter(folder => this.#isListed(folder))
    const mask = this.#options.playlistAttributeMask ?? []
    this.listing = {
      folder: currentFolder,
      folders: listed.filter(({ isStreamingFolder }) => !isStreamingFolder),
      serviceFolders: listed.filter(({ isStreamingFolder }) => isStreamingFolder),
      playlists: playlists.filter(
        ({ data }) => mask.length === 0 || mask.some(attribute => data[playlistPermissions[attribute]]),
      ),
    }
    this.notifyListeners()
  }

  #isListed({ data, isStreamingFolder }: PlaylistFolder): boolean {
    const { folderAttributeMask: mask = [] } = this.#options
    const permissions = mask.filter(attribute => attribute in folderPermissions)
    const isForbidden =
      isStreamingFolder &&
      (mask.length === 0 || mask.includes('smartPlaylistAdditionForbiddenIfStreamingType'))
    return (
      !isForbidden &&
      (permissions.length === 0 ||
        permissions.some(attribute => data[folderPermissions[attribute as keyof typeof folderPermissions]]))
    )
  }
}

/** The panes of a folder browser, of which one is seen. It tells when the choice may be another one. */
export class FolderBrowserState extends ChangeNotifier {
  readonly panes: readonly FolderBrowserPane[]
  readonly tabController = new TabController(0)

  constructor(core: FolderBrowserCore, panes: readonly FolderBrowserPaneOptions[]) {
    super()
    this.panes = panes.map(options => new FolderBrowserPane(core, options))
    for (const source of [this.tabController, ...this.panes]) source.addListener(() => this.notifyListeners())
  }

  get choice(): ObjectId | undefined {
    return this.panes[this.tabController.value]?.choice
  }

  get chosenFolderId(): string | undefined {
    const { choice } = this
    return choice?.objectType === 'playlistFolder' ? choice.objectId : undefined
  }

  filter(text: string): void {
    for (const pane of this.panes) pane.textFilter = text
  }

  override dispose(): void {
    for (const pane of this.panes) pane.dispose()
    this.tabController.dispose()
    super.dispose()
  }
}
