/*
 * Carries out what a user asks of playlists and folders, from the first question to the final
 * toast. A behaviour looks up its folder or playlist, asks for a name or a place in a modal or
 * drawer, passes the answer to the playlist manager and reports the outcome. Operations that may
 * need tracks matched elsewhere go through one helper, which shows a cancellable wait. In their
 * results undefined stands for nothing done and nothing left to say, while failures are caught
 * close to the operation, logged and turned into a toast. Names and places are awaited, so
 * folders, permissions and the selected profile can change in between; several checks are
 * therefore made after the answer.
 */
import { unawaited } from '#common/failures.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { analyseDuplicateTracks } from '#src/library/playlists/duplicate_tracks.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import type { TrackMatching, TrackMatchingResult } from '#src/library/playlists/playlist_manager.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import { MatchingWait, showModalWaitIndication } from '#src/ui/drawers/modal_wait_indication.tsx'
import { StringInputModal, type StringInputModalOptions } from '#src/ui/drawers/string_input_modal.tsx'
import { FolderBrowserDrawer } from '#src/ui/objects/folders/folder_browser_drawer.tsx'
import { PlaylistFolderFullPathDetail } from '#src/ui/objects/folders/folder_path.tsx'
import { resolveDuplicateTracks } from '#src/ui/prompts/duplicate_track_warning.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

const logger = Logger.named('CommonPlaylistManagementBehaviors')

const PlusIcon = () => <Icon name="add" style={{ transform: [{ translateY: 2 }] }} />
const PlaylistIcon = () => <Icon name="playlist" style={{ transform: [{ translateY: 1 }] }} />
const FolderIcon = () => (
  <TarnImage
    image="folderIcon"
    style={{ width: 22, height: 22, color: useThemeColor(colorIds.objectIcon) }}
  />
)

/**
 * Gives undefined both for a missing id and for one that the manager doesn't know, so callers
 * handle a dismissed drawer and a vanished folder alike.
 */
const folderOf = ({ playlistManager }: ObjectCore, folderId: string | undefined) =>
  folderId === undefined ? undefined : playlistManager.getPlaylistFolder(folderId)

/** What can't be found is no obstacle: there is another place for it. */
const takesContent = (folder: PlaylistFolder | undefined) => folder?.data.canAddContent !== false

/** The name that the user gives; none without one, or when nobody would own what it is for. */
async function askForName(
  context: ViewContext,
  core: ObjectCore,
  title: string,
  options: StringInputModalOptions,
): Promise<string | undefined> {
  const name = await new StringInputModal(title, options).show(context)
  // The profile is looked at after the modal has closed, since it may have changed while the user
  // was typing. An empty name becomes undefined, so callers need only one test.
  return core.profileManager.selectedProfile ? name || undefined : undefined
}

/**
 * Settles with what has gone into the playlist. The user waits where the server must first find the tracks elsewhere; none
 * when they don't want to.
 */
async function matched(
  context: ViewContext,
  folder: PlaylistFolder | undefined,
  trackCount: number,
  start: (signal: AbortSignal) => TrackMatching,
): Promise<TrackMatchingResult | undefined> {
  // One signal does two things: it reaches the operation through start, and it ends the wait
  // below. An operation that is slow to react to it therefore can't hold the user up.
  const cancelling = new AbortController()
  const { matchingRequired, result } = start(cancelling.signal)
  // Without matching there is no wait to show. The caller gets the bare result, and a rejection
  // reaches its catch just as it does from the race below.
  if (!matchingRequired) return result
  // Resolves only on cancelling and otherwise stays pending, which leaves the race to result.
  // Cancelling gives undefined, which callers take as the user's wish and answer with no toast.
  const cancelled = new Promise<undefined>(resolve => {
    cancelling.signal.addEventListener('abort', () => resolve(undefined))
  })
  return showModalWaitIndication(context, Promise.race([result, cancelled]), () => (
    <MatchingWait folder={folder} trackCount={trackCount} cancel={() => cancelling.abort()} />
  ))
}

/** A service's playlist is only known by its tracks, which the server has. None when there are none. */
async function resolvePlaylistForCopy(core: ObjectCore, playlistId: string): Promise<Playlist | undefined> {
  const playlist = core.playlistManager.getPlaylist(playlistId)
  // Handed back as it is when it is unknown, has items, or is an ordinary playlist that happens to
  // be empty. Only an empty streaming playlist is worth a question to the server.
  if (!playlist || playlist.items.length > 0 || !playlist.isStreamingPlaylist) return playlist
  // Tracks without an id can't be copied, as the id is all that an item records of its track. If
  // none are left, the result is the same as for a playlist that doesn't exist.
  const tracks = (await playlist.getTracks()).filter(({ id }) => id !== '')
  if (tracks.length === 0) return undefined
  // Fills the existing object instead of making another, so that items is filled in when
  // copyPlaylistTo counts it and passes the playlist to the manager. The count and the length are
  // worked out from the tracks that were kept, and a track without a length counts as 0: lengths
  // of 200, none and 100 give 300.
  playlist.reload(
    new PlaylistData({
      ...playlist.data,
      items: tracks.map(({ id }) => ({ trackId: id, playlistItemId: undefined })),
      itemCount: tracks.length,
      lengthSeconds: tracks.reduce((sum, { lengthSeconds = 0 }) => sum + lengthSeconds, 0),
      parentId: playlist.parentId,
    }),
  )
  return playlist
}

/** Gives what was copied; none when nothing was, which the user has then been told or has wanted. */
async function copyPlaylistTo(
  context: ViewContext,
  core: ObjectCore,
  playlistId: string,
  folderId: string,
): Promise<TrackMatchingResult | undefined> {
  const folder = folderOf(core, folderId)
  // Declared outside the try so that the catch can read it. It is still 0 if loading the playlist
  // was what failed, and the message then speaks of one track.
  let trackCount = 0
  try {
    const playlist = await resolvePlaylistForCopy(core, playlistId)
    if (playlist) {
      trackCount = playlist.items.length
      // The folder given here is only for the wait indication. The manager gets the id, along with
      // the signal that cancels the copy.
      const result = await matched(context, folder, trackCount, signal =>
        core.playlistManager.copyPlaylistTo(playlist, folderId, signal),
      )
      // Undefined means that the user cancelled, and a playlist id means that there is a copy;
      // both go to the caller without a toast from here. A missing playlist or a result without an
      // id falls through to the general error.
      if (!result || result.playlistId !== undefined) return result
    }
    ToastBar.showErrorToast(context, S.of(context).somethingWentWrong)
  } catch (error) {
    logger.warning(`couldn't copy ${playlistId} to ${folderId}`, error)
    CommonToasts.couldNotMatchTrackToFolderOfType(context, folder, trackCount || 1)
  }
  return undefined
}

/**
 * What a user does with playlists and their folders: each asks what is needed, has it done and says how it went. Their
 * contexts may go meanwhile.
 */
export const CommonPlaylistManagementBehaviors = {
  // — Folders —

  async createNewFolderWithModal(context: ViewContext, core: ObjectCore, parentId?: string): Promise<void> {
    const s = S.of(context)
    // Without a parent, or with one that isn't found, the modal has no path header and a name can
    // be accepted, since takesContent lets an unknown folder pass.
    const parent = folderOf(core, parentId)
    const name = await askForName(context, core, s.createFolder, {
      confirmationString: s.create,
      hintText: s.folderNameHint,
      layout: 'widerOnWideScreen',
      acceptanceEnabledCallback: () => takesContent(parent),
      textEntryFieldHeader: parent && (
        <PlaylistFolderFullPathDetail folder={parent} extraComponents={[s.newFolder]} />
      ),
    })
    // The root stands in only when no parent id was given. An id whose folder wasn't found is
    // still passed on as it is.
    if (name)
      core.playlistManager.createPlaylistFolder(name, parentId ?? PlaylistFolder.getRootFolderId(core))
  },

  async renameFolderWithModal(context: ViewContext, core: ObjectCore, folderId: string): Promise<void> {
    const s = S.of(context)
    const folder = folderOf(core, folderId)
    if (!folder) return
    const name = await askForName(context, core, s.renameFolder, {
      confirmationString: s.save,
      hintText: s.folderNameHint,
      initialText: folder.getName(s),
      // It is the folder's own canAddContent that decides here, not that of its parent.
      acceptanceEnabledCallback: () => takesContent(folder),
    })
    if (name) folder.changeName(name)
  },

  async moveFolderWithFolderBrowser(context: ViewContext, core: ObjectCore, folderId: string): Promise<void> {
    const s = S.of(context)
    const folder = folderOf(core, folderId)
    if (!folder) return
    const { parentId } = folder
    // The folder and everything beneath it. Moving it into any of these would cut the branch off
    // from the root: with Inner inside Old, neither Old nor Inner can be the target for Old.
    const below = new Set([folderId, ...folder.descendants.map(({ objectId }) => objectId)])
    const target = await new FolderBrowserDrawer({
      title: s.moveFolder,
      titleIcon: <FolderIcon />,
      initialFolderId: parentId,
      confirmationLabel: s.moveHere,
      onCreateFolder: createFolderFor(core),
      folderAttributeMask: ['subFolderAdditionPermitted'],
      // The current parent is refused because the move would change nothing, the ids in below
      // because the folder would end up inside itself.
      isConfirmationEnabled: id => id !== parentId && !below.has(id),
    }).show(context)
    // The same conditions again on the answer, so that the move doesn't rest on the drawer alone.
    // A dismissed drawer gives no target and ends here too.
    if (target && target.objectId !== parentId && !below.has(target.objectId))
      folder.moveToFolder(target.objectId)
  },

  // — Playlists —

  /** Gives the new playlist's id; none when the user has thought better of it. */
  async createNewPlaylistWithModal(
    context: ViewContext,
    core: ObjectCore,
    folderId: string,
    { trackIds = [], source = 'unknown' }: { trackIds?: readonly string[]; source?: ContentSource } = {},
  ): Promise<string | undefined> {
    const s = S.of(context)
    const { playlistManager } = core
    const folder = folderOf(core, folderId)
    const name = await askForName(context, core, s.createPlaylist, {
      confirmationString: s.create,
      hintText: s.newPlaylistNameHint,
      layout: 'widerOnWideScreen',
      acceptanceEnabledCallback: () => takesContent(folder),
    })
    if (!name) return undefined
    // Fitted to the names in the target folder before anything is made, so the name that is stored
    // can differ from the one typed.
    const uniqueName = playlistManager.resolvePlaylistNameForCopy(name, folderId)
    try {
      // Used for an empty playlist as well: trackIds is then empty, and the same call creates the
      // playlist with nothing in it.
      const result = await matched(context, folder, trackIds.length, signal =>
        playlistManager.createPlaylistWithTrackMatching(source, trackIds, uniqueName, folderId, signal),
      )
      // Stays undefined when the wait was cancelled. No branch below then shows a toast, and the
      // caller gets no id.
      const playlistId = result?.playlistId
      const playlist = playlistId === undefined ? undefined : playlistManager.getPlaylist(playlistId)
      // Matching comes first because its message depends on how many tracks were found. After
      // that, a playlist made for given tracks is reported as an addition, and only one made empty
      // as newly created.
      if (result?.matchingRequired) indicateMatchingResult(context, core, result, folder)
      else if (playlist && trackIds.length > 0) CommonToasts.tracksAddedToPlaylist(context, playlist)
      else if (playlist) CommonToasts.createdPlaylist(context, playlist)
      return playlistId
    } catch (error) {
      logger.warning(`couldn't make a playlist in ${folderId}`, error)
      // With no tracks there was nothing to match, so a message about matching would mislead, and
      // the general one is shown instead.
      if (trackIds.length === 0) ToastBar.showErrorToast(context, s.somethingWentWrong)
      else CommonToasts.couldNotMatchTrackToFolderOfType(context, folder, trackIds.length)
      return undefined
    }
  },

  async addToPlaylistWithFolderBrowser(
    source: ContentSource,
    context: ViewContext,
    core: ObjectCore,
    trackIds: readonly string[],
  ): Promise<void> {
    const s = S.of(context)
    const root = PlaylistFolder.findRootFolderId(core)
    const target = await new FolderBrowserDrawer({
      title: s.addToPlaylist,
      titleIcon: <PlaylistIcon />,
      tabs: [
        {
          title: s.recent,
          initialFolderId: root,
          operationMode: 'browsePlaylists',
          playlistAttributeMask: ['editable'],
        },
        {
          title: s.all,
          initialFolderId: root,
          operationMode: 'browseAllWithPlaylistSelection',
          folderAttributeMask: ['contentAdditionPermitted', 'editable'],
          playlistAttributeMask: ['editable'],
        },
      ],
      actionItems: [
        {
          title: s.newPlaylistTitle,
          icon: <PlusIcon />,
          // The folder being browsed becomes the home of the new playlist, with the root as the
          // default when the action passes none. This flow asks for its own name and shows its own
          // toast, apart from the drawer's result.
          onActivated: (folderId = root ?? '') =>
            CommonPlaylistManagementBehaviors.createNewPlaylistWithModal(context, core, folderId, {
              trackIds,
              source,
            }),
        },
      ],
    }).show(context)
    // Goes on only for a playlist that was picked and that the manager still knows. A dismissed
    // drawer or any other kind of target ends the behaviour quietly.
    const playlist =
      target?.objectType === 'playlist' ? core.playlistManager.getPlaylist(target.objectId) : undefined
    if (playlist) await addItemsToPlaylist(source, context, core, playlist, trackIds)
  },

  /** Asks where tracks would be in the playlist twice. Gives those to add, or none. */
  resolveTracksWithDuplicateCheck: (
    context: ViewContext,
    playlist: Playlist,
    trackIds: readonly string[],
  ): Promise<readonly string[] | undefined> =>
    resolveDuplicateTracks(context, analyseDuplicateTracks(playlist, trackIds)),

  async copyPlaylistWithFolderBrowser(
    context: ViewContext,
    core: ObjectCore,
    playlistId: string,
  ): Promise<void> {
    const s = S.of(context)
    // Loaded before the drawer opens, so that the user isn't asked for a place when there is
    // nothing to copy. copyPlaylistTo looks the playlist up again by its id once a folder has been
    // chosen.
    const playlist = await resolvePlaylistForCopy(core, playlistId)
    if (!playlist) return ToastBar.showErrorToast(context, s.somethingWentWrong)
    const target = await new FolderBrowserDrawer({
      title: s.copyPlaylist,
      titleIcon: <PlusIcon />,
      confirmationLabel: s.copyHere,
      onCreateFolder: createFolderFor(core),
      operationMode: 'browseAllWithFolderSelection',
      folderAttributeMask: ['contentAdditionPermitted', 'editable', ...forbiddenFor(playlist)],
    }).show(context)
    const folder = folderOf(core, target?.objectId)
    // Stays undefined when no folder was chosen, and also when copyPlaylistTo gave up, in which
    // case it has shown any message that was due.
    const result = folder && (await copyPlaylistTo(context, core, playlistId, folder.objectId))
    if (!result) return
    if (result.matchingRequired) indicateMatchingResult(context, core, result, folder)
    else CommonToasts.copiedToPlaylistFolder(context, folder)
  },

  /** Into a service's folder it goes as a copy. The original stays if the service lacks any of its tracks. */
  async movePlaylistWithFolderBrowser(
    context: ViewContext,
    core: ObjectCore,
    initialFolderId: string | undefined,
    playlistId: string,
  ): Promise<void> {
    const s = S.of(context)
    const playlist = core.playlistManager.getPlaylist(playlistId)
    if (!playlist) return
    // Remembered from before the drawer opens, so that the drawer's check and the one on the
    // answer compare with the same folder.
    const { parentId } = playlist
    const target = await new FolderBrowserDrawer({
      title: s.movePlaylist,
      titleIcon: <FolderIcon />,
      initialFolderId,
      confirmationLabel: s.moveHere,
      onCreateFolder: createFolderFor(core),
      operationMode: 'browseAllWithFolderSelection',
      folderAttributeMask: ['contentAdditionPermitted', ...forbiddenFor(playlist)],
      isConfirmationEnabled: id => id !== parentId,
    }).show(context)
    const folder = folderOf(core, target?.objectId)
    // Checked again because the answer comes later than the drawer's own checks. A folder that has
    // disappeared, is the present one or takes no content ends the move without a toast.
    if (!folder || folder.objectId === parentId || !takesContent(folder)) return
    // A service's folder can't simply take the playlist over, because its tracks must first be
    // matched. The move is a copy followed by deleting the original, and each return before the
    // delete keeps the original.
    if (folder.isStreamingFolder) {
      const result = await copyPlaylistTo(context, core, playlistId, folder.objectId)
      if (!result) return
      const { trackCount, tracksMatched } = result
      // With 2 tracks of which 1 was matched, the toast speaks of 2 - 1 = 1 track and the original
      // stays, so the unmatched track is not lost.
      if (tracksMatched < trackCount)
        return CommonToasts.tracksCouldNotBeMatched(context, trackCount - tracksMatched)
      // Zero of zero would pass for a complete match. An empty playlist is therefore reported as
      // copied, and the original is kept.
      if (trackCount === 0) return CommonToasts.copiedToPlaylistFolder(context, folder)
      // Reached only when there was at least one track and all were matched. No toast of its own
      // follows.
      return playlist.delete()
    }
    // Between ordinary places the playlist itself moves and keeps its id, so there is no copy and
    // nothing to match.
    playlist.moveToFolder(folder.objectId)
    CommonToasts.movedToPlaylistFolder(context, folder)
  },
}

/**
 * An extra restriction for the folder browser, spread into its mask. Other types add nothing, so
 * their mask stays as the caller wrote it.
 */
const forbiddenFor = ({ type }: Playlist) =>
  type === 'smart' ? (['smartPlaylistAdditionForbiddenIfStreamingType'] as const) : []

/** For who looks for a folder and finds that there is none yet. */
const createFolderFor = (core: ObjectCore) => (context: ViewContext, parentId: string) =>
  unawaited(
    CommonPlaylistManagementBehaviors.createNewFolderWithModal(context, core, parentId),
    'making a folder',
  )

async function addItemsToPlaylist(
  source: ContentSource,
  context: ViewContext,
  core: ObjectCore,
  playlist: Playlist,
  trackIds: readonly string[],
): Promise<void> {
  // Asked before any matching starts, and on the ids as the playlist knows them. From here on ids
  // replaces trackIds, so that the counts in the messages leave out what the user decided against.
  const ids = await CommonPlaylistManagementBehaviors.resolveTracksWithDuplicateCheck(
    context,
    playlist,
    trackIds,
  )
  // Covers both a cancelled question and an answer that leaves nothing to add.
  if (!ids?.length) return
  // The playlist's own folder, which tells the wait and the messages which service is concerned.
  // It may be undefined, and the toasts below allow for that.
  const folder = folderOf(core, playlist.parentId)
  try {
    const result = await matched(context, folder, ids.length, signal =>
      core.playlistManager.addToPlaylist(source, playlist, ids, signal),
    )
    // A cancelled wait has no result and so passes both branches without a toast.
    if (result?.matchingRequired) indicateMatchingResult(context, core, result, folder)
    else if (result) CommonToasts.tracksAddedToPlaylist(context, playlist)
  } catch (error) {
    logger.warning(`couldn't add to ${playlist.objectId}`, error)
    // The same error can come from matching or from the addition itself. Whether the folder needs
    // matching for this source decides which message fits; without a folder it is the one about
    // adding.
    if (folder?.needsMatchingFor(source))
      CommonToasts.couldNotMatchTrackToFolderOfType(context, folder, ids.length)
    else CommonToasts.couldNotAddToPlaylistOfType(context, playlist, ids.length)
  }
}

/**
 * Reports an operation that needed matching. Success takes at least one matched track, a known
 * folder and a playlist that can still be found, and the message then gets both counts, so that 1
 * of 2 can be told from 2 of 2. If any of these is missing, the tracks are reported as not
 * matched.
 */
function indicateMatchingResult(
  context: ViewContext,
  core: ObjectCore,
  { playlistId, tracksMatched, trackCount }: TrackMatchingResult,
  folder: PlaylistFolder | undefined,
): void {
  const playlist = playlistId === undefined ? undefined : core.playlistManager.getPlaylist(playlistId)
  if (tracksMatched > 0 && folder && playlist)
    CommonToasts.tracksAddedToPlaylistOfType(context, tracksMatched, folder, playlist, trackCount)
  else CommonToasts.couldNotMatchTrackToFolderOfType(context, folder, trackCount)
}
