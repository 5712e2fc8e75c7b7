import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

// For what has a name of the user's own.

export async function renameWithPrompt(
  context: ViewContext,
  object: Pick<Tag | Playlist, 'name' | 'changeName'>,
  title: string,
  hintText: string,
): Promise<void> {
  const options = { confirmationString: S.of(context).save, hintText }
  const name = await new StringInputModal(title, options).show(context)
  if (name !== undefined) object.changeName(name)
}

/** Settles with whether it was deleted. */
export function deleteWithPrompt(
  context: ViewContext,
  { title, name, remove, isBold }: { title: string; name: string; remove: () => void; isBold?: boolean },
): Promise<boolean> {
  const s = S.of(context)
  return showWarningPrompt(context, {
    type: 'alert',
    title,
    body: (
      <BodyText bodyTextType="bodyText2" highlightValue={isBold}>
        {s.areYouSureYouWantToDeleteX(name)}
      </BodyText>
    ),
    confirmText: s.delete,
    onConfirm: remove,
  })
}

/** Tells when it is gone: its page or its place in a list may have been left by then. */
export async function deleteFromLibraryWithPrompt(
  context: ViewContext,
  object: Pick<Tag | Playlist, 'name' | 'delete'>,
  title: string,
): Promise<void> {
  const { name } = object
  const isDeleted = await deleteWithPrompt(context, { title, name, remove: () => object.delete() })
  if (!isDeleted) return
  const toast = { title: S.of(context).xWasDeleted(name), leadingIcon: <Icon name="remove" /> }
  // Behind a long name, the rest would be cut.
  new ToastBar('info', { ...toast, isWrappingTitle: true }).show(context)
}
