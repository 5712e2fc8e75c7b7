/*
 * Offers to disconnect from the bound server, and asks before it does. The name of the server
 * comes from the connectivity state and goes into both the button and the question. On
 * confirmation only an event goes out on the bus, so the disconnecting itself is up to whatever
 * listens for it.
 */
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { bus, Event } from '#src/events/event_bus.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { useConnectivity } from '../connectivity_app_providers.tsx'

/** Leaves the server, so that another one can be chosen. */
export function ResetApp() {
  const context = useViewContext()
  const s = useS()
  const name = useConnectivity(({ connection }) => connection.binding?.name)
  const color = useThemeColor(colorIds.title)
  // Without a binding there is nothing to leave. This has to stay below the hooks, since React
  // needs them called in the same order at each render.
  if (name === undefined) return null
  // `void` drops the promise of the prompt, as nothing here depends on how it was closed.
  const reset = () =>
    void showWarningPrompt(context, {
      type: 'alert',
      icon: 'alert',
      title: s.disconnectFromX(name),
      body: (
        <BodyText bodyTextType="bodyText2" colorId={colorIds.title}>
          {s.thisWillDisconnectYouFromServerXContinue(name)}
        </BodyText>
      ),
      confirmText: s.disconnect,
      height: [0.63, 0.33],
      // The event name is the link to the listeners, so it has to change on both sides together.
      onConfirm: () => bus.emit(new Event('onboarding.reset_app')),
    })
  return (
    <UiLogPoint itemDescription={s.resetTarnLumo}>
      <View ref={context.ref} style={{ alignItems: 'center' }}>
        <TransparentButton sizeCategory="standard" automationId="reset_app" onTap={reset}>
          <View
            style={{ position: 'relative', start: -10, flexDirection: 'row', alignItems: 'center', color }}
          >
            <Icon name="close" size={37} />
            <BodyText bodyTextType="bodyText2" colorId={colorIds.title}>
              {s.disconnectFromX(name)}
            </BodyText>
          </View>
        </TransparentButton>
      </View>
    </UiLogPoint>
  )
}
