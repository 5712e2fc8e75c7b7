import { type ReactNode, useEffect, useMemo } from 'react'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { useStateOf, useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { Movable } from '#toolkit/views/touch_area.ts'
import { DevButtonCubit } from './dev_button_cubit.ts'
import { showDeveloperPanel } from './developer_panel.ts'

/** None while the maker doesn't want this user to have the button. The settings show and hide it. */
export const devButtonKey = inheritedKey<DevButtonCubit | undefined>('developer button')

/** Floats the developer button over the application, where there is one. */
export function DevButtonProviderStack({ children }: { children?: ReactNode }) {
  const isOffered = useBit('tarnmobile.dev_modal.enabled').value === true
  const cubit = useMemo(() => (isOffered ? new DevButtonCubit(di.get(Preferences)) : undefined), [isOffered])
  useEffect(() => () => cubit?.close(), [cubit])
  return (
    <Inherited of={devButtonKey} value={cubit}>
      <View style={{ flex: 1 }}>
        {children}
        {cubit && <AppBodyFloatingActionButton cubit={cubit} />}
      </View>
    </Inherited>
  )
}

const size = 56

function AppBodyFloatingActionButton({ cubit }: { cubit: DevButtonCubit }) {
  const context = useViewContext()
  const { position, isVisible } = useStateOf(cubit)
  const { width = 0, height = 0 } = useWindow() ?? {}
  // Behind the player's bar nobody would find it again.
  const margins = { ...useInsets(), bottom: useAppUiConfiguration().nowPlayingBarTotalHeight }
  const isAside = useValue(drellLumoAutomationActive)
  const look = { backgroundColor: useThemeColor(colorIds.action), color: useThemeColor(colorIds.white) }
  if (!isVisible) return null
  return (
    <Movable
      ref={context.ref}
      place={position ?? { x: 0.8 * width, y: 0.25 * height }}
      margins={margins}
      pointerEvents={isAside ? 'none' : 'auto'}
      onMoved={place => cubit.updatePosition(place)}
    >
      <InteractionScaler
        automationId="dev_fab"
        accessibilityLabel="Developer panel"
        onTap={() => showDeveloperPanel(context)}
        style={[
          look,
          { width: size, height: size, borderRadius: size / 2, opacity: 0.9, boxShadow: '0 3px 10px #0005' },
          { alignItems: 'center', justifyContent: 'center' },
        ]}
      >
        <Svg source="assets/images/image_icons/vector/bug_icon.svg" style={{ width: 28, height: 28 }} />
      </InteractionScaler>
    </Movable>
  )
}
