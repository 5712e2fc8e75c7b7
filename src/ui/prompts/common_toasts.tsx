/*
 * Builds the toast that confirms an item was added to Listen Later. The item's class decides the
 * name shown and whether there is a page to open. A tap action is offered only when there is such
 * a page and navigation to it is allowed.
 */
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import { Album } from '#src/library/objects/album.ts'
import { Artist } from '#src/library/objects/artist.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import { Track } from '#src/library/objects/track.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { NavigationItemTargetType } from '#src/ui/app_body/navigation_item_target_type.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ToastBar } from './toasts.tsx'

/** Its name, and what opens its page. */
function shownOf(context: ViewContext, object: ModelObject): { name: string; open?: () => boolean } {
  const { objectId: id } = object
  if (object instanceof Album) {
    const open = object.isLiveShow ? Navigate.showPage : Navigate.albumPage
    return { name: object.state.title, open: () => open(context, id) }
  }
  if (object instanceof Artist)
    return { name: object.state.name, open: () => Navigate.artistPage(context, id) }
  // Without `open` the toast gets no tap action; what is neither album, artist nor track also has
  // an empty name.
  return { name: object instanceof Track ? object.state.title : '' }
}

/**
 * A component of its own because the theme colour comes from a hook, which can't be called in the
 * plain function that makes the toast.
 */
const OpenIcon = () => <Icon code={61751} style={{ color: useThemeColor(colorIds.action) }} />

/** Short messages that several screens show. */
export const CommonToasts = {
  /** A tap leads to what was added, unless the user is there. */
  listenLaterItemAdded(context: ViewContext, object: ModelObject): void {
    const { name, open } = shownOf(context, object)
    const target = NavigationItemTargetType.fromCoreObject(object)
    const isElsewhere = Navigate.allowedToNavigateToTargetForTypeAndItemId(target, object.objectId)
    // Spreading undefined or false adds nothing, so the tap action and its icon come together or
    // not at all.
    new ToastBar('info', {
      title: S.of(context).addedToListenLater,
      subTitle: name,
      isWrappingTitle: true,
      leadingIcon: <Icon code={61768} />,
      ...(open && isElsewhere && { onToastActionTap: open, actionIcon: <OpenIcon /> }),
    }).show(context, 'ListenLaterItemAddedToastBar')
  },
}
