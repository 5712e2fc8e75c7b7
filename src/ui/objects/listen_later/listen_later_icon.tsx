/*
 * Puts an object on the listen-later list or takes it off, with an icon that shows which of the
 * two a tap will do. The icon reads the status while rendering and the toggle reads it again at
 * the tap, so the tap goes by the status of that moment.
 */
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { ListenLaterObject } from '#src/library/listen_later/listen_later_object.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

export type ListedForLater = ModelObject & ListenLaterObject

/** Puts something on the listen-later list, or takes it off again. */
export function toggleListenLater({ route }: ViewContext, object: ListedForLater): void {
  // Any other status, 'played' included, counts as not listed, so a tap puts the object on the
  // list again.
  if (object.getStatus() === 'listenLater') return object.removeFromListenLater()
  // Route data of another class gives no target; the object is added all the same, with the
  // route's name if there is a route.
  const targetId = route?.data instanceof NavTargetInfo ? route.data.itemId : undefined
  object.addToListenLater(route?.name, targetId)
}

export interface ListenLaterIconProps {
  object: ListedForLater
  automationId?: string
}

/** Whether something is on the listen-later list; a tap changes that. */
export function ListenLaterIcon({ object, automationId }: ListenLaterIconProps) {
  const s = useS()
  const context = useViewContext()
  const isListed = useAnswerOf(object, () => object.getStatus() === 'listenLater')
  // The name also serves as the key of the picture, so a changed status gives the switcher a new
  // child to fade to.
  const image = isListed ? 'listenLaterRemove' : 'listenLaterAdd'
  return (
    <View ref={context.ref}>
      <InteractiveIcon
        automationId={automationId}
        accessibilityLabel={isListed ? s.removeFromListenLater : s.listenLater}
        defaultColorId={isListed ? colorIds.accent : colorIds.dimmedIcon}
        hitAreaPadding={{ padding: 4 }}
        iconWidget={
          <CrossFadeSwitcher rate="slow">
            <TarnImage key={image} image={image} style={{ width: 16, height: 16 }} />
          </CrossFadeSwitcher>
        }
        onTap={() => toggleListenLater(context, object)}
      />
    </View>
  )
}
