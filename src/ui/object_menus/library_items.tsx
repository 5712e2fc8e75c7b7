/*
 * Makes the menu entries that mark, ban, keep for later, add or remove a thing. The state of the
 * thing is read while the menu is built and decides both the wording and the act, so the two
 * belong together; the change itself waits for the tap. Removing an album has two ways that meet
 * in one function: at once where the album is not local, and after a warning where it is. The
 * warning counts the tracks while it is already on the screen.
 */
import { unawaited } from '#common/failures.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { ListenLaterObject } from '#src/library/listen_later/listen_later_object.ts'
import { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import { contentSourceFromName, contentSourceLabels } from '#src/records/content_source.ts'
import type { MarkerObjectType } from '#src/records/markers.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { askForReviewAfter } from '#src/reviews/review_prompter.ts'
import { LoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { actionRow, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import type { MarkedObject as Marked } from '#src/ui/menus/library_management_toggle.tsx'
import type { ListId } from '#src/ui/menus/list_id.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { ArtDirectorHelper } from '#src/ui/objects/artists/art_director_helper.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

// How a thing stands in the library: its marks, its tags, and whether it is there at all. Each of these entries is none
// where it has nothing to do.

type Item = ListMenuItem | undefined
/**
 * An intersection, so whatever has these members fits without having to say so.
 */
export type MarkedObject = Marked & { readonly source?: string | undefined; toObjectId(): ObjectId }

// — Marks —

export function favoriteItem(context: ViewContext, object: MarkedObject): Item {
  // A thing that cannot be a favorite gets no entry at all, not even one to take the mark off.
  if (!object.core.favoriteManager.canFavorite(object)) return undefined
  // Looked up once for both branches, before the tap.
  const s = S.of(context)
  // Decided while the menu is built. The tap then sets or removes the mark as the label says, and
  // doesn't flip whatever the state is by then.
  if (object.isFavorite) {
    return actionRow(context, 'removeFromFavorites', () => {
      object.unMarkAsFavorite()
      ToastBar.showInfoToast(context, s.removedFromFavorites, 'close')
    })
  }
  return actionRow(context, 'favorite', () => {
    object.markAsFavorite()
    // Only adding leads to this, never removing; adding to the library passes the same reason.
    askForReviewAfter('libraryAdd')
    ToastBar.showInfoToast(context, s.addedToFavorites, 'favorite')
  })
}

/**
 * Banning comes first and unbanning second, which the lookup by 0 or 1 relies on. The mapped type
 * demands a pair for each marker type, so a new type doesn't compile until it has one.
 */
const banIds: { readonly [Type in MarkerObjectType]: readonly [ban: ListId, unban: ListId] } = {
  album: ['banAlbum', 'unbanAlbum'],
  track: ['banTrack', 'unbanTrack'],
  artist: ['banArtist', 'unbanArtist'],
  composition: ['banComposition', 'unbanComposition'],
}

export function banItem(context: ViewContext, object: MarkedObject): ListMenuItem {
  // A live show is an Album too, so it has to be told apart here; by its object type alone it
  // would get the words for whatever that type is.
  const isShow = object instanceof Album && object.isLiveShow
  const ids = isShow ? (['banShow', 'unbanShow'] as const) : banIds[object.objectType]
  // Another phone may change it while the menu is open: what the entry says, holds.
  const { isBanned } = object
  // For a track that isn't banned the index is 0 and gives 'banTrack'; for a banned one it is 1
  // and gives 'unbanTrack'.
  return actionRow(context, ids[isBanned ? 1 : 0], () => {
    if (isBanned) {
      object.unMarkAsBanned()
      CommonToasts.unbannedItemType(context, object)
    } else {
      object.markAsBanned()
      CommonToasts.bannedItemType(context, object)
    }
  })
}

export function listenLaterItem(context: ViewContext, object: ListenLaterObject): ListMenuItem {
  // Only this one status offers the removal. With any other, the entry adds.
  if (object.getStatus() === 'listenLater')
    return actionRow(context, 'listenLaterRemove', () => object.removeFromListenLater())
  return actionRow(context, 'listenLaterAdd', () => {
    // Read at the tap. Without a route both are undefined, and the object is added without a place
    // that it came from.
    const { name, data } = context.route ?? {}
    // The data of a route can be of other kinds; only a NavTargetInfo has the item id that is
    // wanted here.
    object.addToListenLater(name, data instanceof NavTargetInfo ? data.itemId : undefined)
  })
}

// — The library —

export const addToLibraryItem = (context: ViewContext, object: MarkedObject): Item =>
  object.isInLibrary
    ? undefined
    : actionRow(context, 'addToLibrary', () => {
        object.addToLibrary()
        askForReviewAfter('libraryAdd')
        CommonToasts.addedToLibrary(context, object)
      })

/**
 * Three outcomes: none for an album outside the library, a row that opens the warning for a local
 * one, and a row that removes at once for the others.
 */
export function removeOrDeleteAlbumFromLibraryItem(context: ViewContext, album: Album): Item {
  if (!album.isInLibrary) return undefined
  if (album.isLocal)
    return leadingRow(context, 'permanentlyDeleteFromLibrary', () =>
      RemoveAlbumFromLibraryContextMenu.show(context, album),
    )
  return actionRow(context, 'removeFromLibrary', () => removeFromLibrary(context, album))
}

/**
 * Shared by the direct way and by the confirmed warning. The download is dropped first, while the
 * album still belongs to the library, and the notice comes last.
 */
function removeFromLibrary(context: ViewContext, album: Album): void {
  album.removeDownload()
  album.removeFromLibrary()
  CommonToasts.albumRemovedFromLibrary(context, album)
}

/** Asks before an album leaves the library, above all when its files go with it. */
const RemoveAlbumFromLibraryContextMenu = {
  show(context: ViewContext, album: Album): void {
    const s = S.of(context)
    // Whether the album is local decides both the word on the button and the body: a count of
    // files, or a sentence that names the service.
    const prompt = showWarningPrompt(context, {
      type: 'alert',
      title: s.permanentlyDeleteFromLibrary,
      confirmText: album.isLocal ? s.permanentlyDelete : s.remove,
      body: album.isLocal ? (
        <FilesToBeDeleted tracks={album.getTracks()} />
      ) : (
        <BodyText bodyTextType="bodyText2">{removalFromService(s, album)}</BodyText>
      ),
      // Nothing has been removed until this runs, so dismissing the prompt leaves the album as it
      // was.
      onConfirm: () => removeFromLibrary(context, album),
    })
    unawaited(prompt, 'removing an album')
  },
}

/**
 * Where the content source has no label, the sentence does without the name of a service.
 */
function removalFromService(s: S, { title, contentSource }: Album): string {
  const service = contentSourceLabels[contentSourceFromName(contentSource)]
  return service
    ? s.itemWillBeRemovedFromYourServiceFavorites(title, service)
    : s.itemWillBeRemovedFromYourFavorites(title)
}

/**
 * The promise is made once, when the prompt is shown, and passed in, so drawing this again doesn't
 * ask for the tracks again.
 */
function FilesToBeDeleted({ tracks }: { tracks: Promise<Track[]> }) {
  const s = useS()
  // Undefined until the tracks have been answered for; the loading sign shows for that long.
  const text = usePromised(async () => {
    // Without the server nobody can count them.
    const { length } = await tracks.catch(() => [])
    const warning = s.xFilesWillBePermanentlyDeletedFromYourHardDriveYouCannotUndoThis(length)
    // With 12 tracks this is the warning about 12 files, an empty line and the question. With
    // none, or after a failed request, which also counts as 0, only the question is left.
    return length > 0 ? `${warning}\n\n${s.areYouSure}` : s.areYouSure
  }, tracks)
  // The keys tell the loading sign and each text apart, so React replaces one with the other and
  // doesn't change it in place.
  return (
    <CrossFadeSwitcher rate="slow" alignment="topStart">
      {text === undefined ? (
        <LoadingIndicator key="loading" indicatorType="shortInline" isVisible />
      ) : (
        <BodyText key={text} bodyTextType="bodyText2">
          {text}
        </BodyText>
      )}
    </CrossFadeSwitcher>
  )
}

// — Pictures —

export const addOrImproveArtistImageItem = (context: ViewContext, tarnArtistId: string | undefined): Item =>
  tarnArtistId === undefined
    ? undefined
    : actionRow(context, 'improveArtistImage', () => ArtDirectorHelper.linkAction(tarnArtistId))
