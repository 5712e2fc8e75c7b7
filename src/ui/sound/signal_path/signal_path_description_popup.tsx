/*
 * Makes its children tappable and shows an explanation in a dialog placed over them. Two things
 * work together: an invisible route that catches the next tap, and the modeless dialog with the
 * text. The route decides how long the dialog lives, since the dialog is closed as soon as the
 * route has gone.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { unawaited } from '#common/failures.ts'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { ModelessDialog } from '#src/ui/overlays/modeless_dialog.tsx'
import { atOnce } from '#toolkit/transitions.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Route } from '#toolkit/views/route.ts'

export interface SignalPathDescriptionPopupProps {
  title: string
  description: string
  automationId: string
  children: ReactNode
}

/** A row that a tap explains, in a dialog over it which the next tap anywhere closes. */
export function SignalPathDescriptionPopup({
  title,
  description,
  automationId,
  children,
}: SignalPathDescriptionPopupProps) {
  const context = useViewContext()
  /** Takes that next tap; the dialog goes with it. */
  const absorber = useRef<Route>(undefined)
  // If the row goes away, its route is removed too, which lets the waiting `explain` run on and
  // close the dialog.
  useEffect(() => () => absorber.current?.navigator?.remove(absorber.current), [])

  const explain = async () => {
    // While an explanation is up, a further tap on the row starts no second one.
    if (absorber.current?.isActive) return
    const route = new Route({
      build: () => null,
      isOpaque: false,
      transition: atOnce,
      barrier: { isDismissible: true },
    })
    absorber.current = route
    // Pushed before the row is measured, so a tap during the measuring is already caught.
    const closed = context.navigator?.push(route)
    // If the row cannot be measured, the dialog goes 16 from the left at the top, and the width of
    // 0 becomes no width limit below.
    const { x, y, width, height } = (await context.rect()) ?? { x: 16, y: 0, width: 0, height: 0 }
    // The dialog starts at half the height of the row: one at y 100 with a height of 40 gives 120.
    const dialog = new ModelessDialog({
      build: () => <Explanation title={title} description={description} />,
      customPosition: { x, y: y + height / 2 },
      compactMaxWidth: width || undefined,
      showCloseButton: false,
    })
    // The route may have been closed while the row was measured, and then the dialog is not shown.
    if (route.isActive) dialog.show(context)
    await closed
    // If the row has been unmounted, the dialog closes without delay.
    await dialog.close({ immediately: !context.mounted })
  }

  return (
    <View ref={context.ref}>
      <InteractionHighlighter
        automationId={automationId}
        shape={{ borderRadius: 8 }}
        onTap={() => unawaited(explain(), 'explaining the signal path')}
      >
        {children}
      </InteractionHighlighter>
    </View>
  )
}

/**
 * An empty title is left out, so that no blank line and gap stand above the description.
 */
const Explanation = ({
  title,
  description,
}: Pick<SignalPathDescriptionPopupProps, 'title' | 'description'>) => (
  <View testID="signal_path_description" style={{ gap: 4 }}>
    {title !== '' && (
      <BodyText bodyTextType="bodyText2" highlightValue>
        {title}
      </BodyText>
    )}
    <BodyText bodyTextType="bodyText2">{description}</BodyText>
  </View>
)
