/*
 * Makes the menu rows that put objects into tags, take them out, and rename or delete a tag. The
 * makers that depend on a condition return undefined where the row has no place, so a caller can
 * put the result straight into its list of items. Nothing is changed while a menu is being built:
 * the work sits in the callbacks and starts with a tap.
 */
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { localContentSource } from '#src/records/content_source.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { actionRow, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { deleteFromLibraryWithPrompt, renameWithPrompt } from '#src/ui/prompts/rename_and_delete.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { AddToTagMenu } from './add_to_tag_menu.tsx'
import type { MarkedObject } from './library_items.tsx'

// Tags, and the things that have them.

type Item = ListMenuItem | undefined

/** One tag selection for all of the objects. */
const addToTag = (
  context: ViewContext,
  core: ObjectCore,
  objects: readonly { toObjectId(): ObjectId }[],
): ListMenuItem => leadingRow(context, 'addToTag', () => AddToTagMenu.show(context, core, objects))

export const addToTagItem = (context: ViewContext, object: MarkedObject): Item =>
  object.isInLibrary ? addToTag(context, object.core, [object]) : undefined

/**
 * A single track from another source withholds the row for the whole selection. The length is
 * checked first because `every` is true of an empty list, and tracks[0] must exist: its core
 * serves for all the tracks.
 */
export const addToTagItemForTracks = (context: ViewContext, tracks: readonly Track[]): Item =>
  tracks.length > 0 && tracks.every(({ source }) => source === localContentSource)
    ? addToTag(context, tracks[0]!.core, tracks)
    : undefined

/**
 * The keys are the object types that removeFromTagItem accepts, and the values are names of texts
 * in S. An 'album' thus leads to S.albumRemovedFromTag. A new type needs an entry here before it
 * can be passed.
 */
const removalTexts = {
  album: 'albumRemovedFromTag',
  artist: 'artistRemovedFromTag',
  track: 'trackRemovedFromTag',
  playlist: 'playlistRemovedFromTag',
  tag: 'tagRemovedFromTag',
} as const

/** For what stands on the page of a tag. */
export const removeFromTagItem = (
  context: ViewContext,
  { objectId, objectType }: { objectId: string; objectType: keyof typeof removalTexts },
  withinTag: Tag | undefined,
): Item =>
  withinTag &&
  actionRow(context, 'removeFromTag', () => {
    withinTag.removeItem(objectId)
    ToastBar.showInfoToast(context, S.of(context)[removalTexts[objectType]])
  })

export const renameTagItem = (context: ViewContext, tag: Tag): ListMenuItem =>
  leadingRow(context, 'renameTag', () => {
    // The texts are looked up at the tap, not when the row is made.
    const s = S.of(context)
    unawaited(renameWithPrompt(context, tag, s.renameTag, s.newTagNameHint), 'renaming a tag')
  })

export const deleteTagItem = (context: ViewContext, tag: Tag): ListMenuItem =>
  leadingRow(context, 'deleteTag', () =>
    unawaited(deleteFromLibraryWithPrompt(context, tag, S.of(context).deleteTag), 'deleting a tag'),
  )
