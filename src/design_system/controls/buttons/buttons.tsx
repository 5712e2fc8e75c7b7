import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import type { StateFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { ButtonStyle } from '#src/design_system/themes/theme_specs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { type AccessibilityState, Pressable, Text } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import type { ControlProps, TappableProps } from '../control_props.ts'
import { InteractionScaler } from '../interaction_scaler.tsx'
import {
  interactionMotions,
  looksOf,
  stateFlagsOf,
  type WidgetEnabledState,
  type WidgetSizeCategory,
} from '../interaction_state.ts'

/** It is as wide as its content unless its `style` says something else. */
export interface ButtonProps extends TappableProps {
  /** A text stands as it is; every other view takes the button's colour and text style where it has none of its own. */
  children?: ReactNode
  /** Laid over the theme's. */
  buttonStyle?: ButtonStyle
  enabledState?: WidgetEnabledState
  sizeCategory?: WidgetSizeCategory
}

export interface BaseButtonProps extends ButtonProps {
  /** Round buttons with an icon are as wide as they are high. */
  themeSpecType?: 'button' | 'iconButton'
  /** The identifier of its style. */
  themeUniqueIdentifier: string
}

/** The one push button; all others only choose their look. */
export function BaseButton({
  onTap,
  onLongPress,
  buttonStyle,
  themeSpecType = 'button',
  themeUniqueIdentifier,
  sizeCategory,
  ...props
}: BaseButtonProps) {
  const context = useViewContext()
  const spec = useThemeSpec(themeSpecType, themeUniqueIdentifier)
  return (
    <ButtonFrame
      {...props}
      buttonStyle={{ ...spec?.buttonStyle, ...buttonStyle }}
      height={spec?.height}
      isSquare={themeSpecType === 'iconButton'}
      onPress={reported(context, 'button', 'pressed', onTap)}
      // Also without a handler: a long press is no press.
      onLongPress={reported(context, 'button', 'long pressed', onLongPress)}
    />
  )
}

export interface ButtonFrameProps extends ControlProps {
  children?: ReactNode
  buttonStyle: ButtonStyle
  height: number | undefined
  isSquare: boolean
  enabledState?: WidgetEnabledState
  /** Whether it shrinks when it is pressed; as `enabledState` unless told otherwise. */
  scalingState?: WidgetEnabledState
  accessibilityState?: AccessibilityState
  onPress: () => void
  /** After two presses. */
  onDoublePress?: (() => void) | undefined
  onLongPress?: () => void
}

/** What push buttons and toggle buttons look like, and how they answer to a touch. */
export function ButtonFrame({
  children,
  buttonStyle,
  height,
  isSquare,
  enabledState = 'enabled',
  scalingState = enabledState,
  automationId,
  style,
  ...props
}: ButtonFrameProps) {
  const motions = interactionMotions(useTheme())
  const looks = looksOf(states => buttonLook(buttonStyle, states), stateFlagsOf({ enabledState }))
  const size: Style = {
    height: height || undefined,
    width: (isSquare && height) || 'fit-content',
    maxWidth: '100%',
  }
  return (
    <InteractionScaler enabledState={scalingState} followsEnclosingInteraction={false} style={[size, style]}>
      <Pressable
        {...props}
        {...motions}
        {...looks}
        testID={automationId}
        accessibilityRole="button"
        disabled={enabledState === 'disabled'}
        style={[{ flexGrow: 1, alignItems: 'center', justifyContent: 'center' }, looks.style]}
      >
        {typeof children === 'string' ? <ButtonLabel>{children}</ButtonLabel> : children}
      </Pressable>
    </InteractionScaler>
  )
}

export const ButtonLabel = ({ children }: { children: string }) => (
  <Text numberOfLines={1} style={{ maxWidth: '100%' }}>
    {children}
  </Text>
)

function buttonLook(
  { textStyle, backgroundColor, foregroundColor, padding, minimumSize, fixedSize, shape }: ButtonStyle,
  states: StateFlags,
): Style {
  return {
    ...textStyle,
    ...(backgroundColor && { backgroundColor: backgroundColor(states) }),
    ...(foregroundColor && { color: foregroundColor(states) }),
    ...padding,
    ...minimumSize,
    ...fixedSize,
    ...shape?.(states),
  }
}

// — Their looks —

const sizeNames = { large: 'Large', standard: 'Standard', small: 'Small', tiny: 'Tiny' } as const
type Ids = Readonly<Record<string, string>>

interface SizedButtonProps extends ButtonProps, Pick<BaseButtonProps, 'themeSpecType'> {
  /** What the names of its styles begin with. */
  look: string
  /** Stands in for sizes that it has no style for. */
  otherwise: WidgetSizeCategory
}

function SizedButton({ look, otherwise, themeSpecType = 'button', ...props }: SizedButtonProps) {
  const ids: Ids = styleIds[themeSpecType]
  const id = ids[look + sizeNames[props.sizeCategory ?? 'standard']] ?? ids[look + sizeNames[otherwise]]!
  return <BaseButton {...props} themeSpecType={themeSpecType} themeUniqueIdentifier={id} />
}

/** For what a person most likely wants here. */
export const PrimaryButton = (props: ButtonProps) => (
  <SizedButton {...props} look="primary" otherwise="large" />
)
export const SecondaryButton = (props: ButtonProps) => (
  <SizedButton {...props} look="secondary" otherwise="standard" />
)
/** Nothing but its text. */
export const TransparentButton = (props: ButtonProps) => (
  <SizedButton {...props} look="transparent" otherwise="large" />
)
/** For what can't be undone. */
export const ImperativeButton = (props: ButtonProps) => (
  <SizedButton {...props} look="alert" otherwise="standard" />
)
export const WhiteTextButton = (props: ButtonProps) => (
  <SizedButton {...props} look="whiteText" otherwise="large" />
)

// Round ones with an icon.

export const PrimaryIconButton = (props: ButtonProps) => (
  <SizedButton {...props} themeSpecType="iconButton" look="primary" otherwise="standard" />
)
export const PrimaryOutlinedIconButton = (props: ButtonProps) => (
  <SizedButton {...props} themeSpecType="iconButton" look="outlined" otherwise="small" />
)
export const SecondaryIconButton = (props: ButtonProps) => (
  <SizedButton {...props} themeSpecType="iconButton" look="secondary" otherwise="standard" />
)
/** On the panels at the head of pages. */
export const GreyOneBoxIconButton = (props: ButtonProps) => (
  <SizedButton {...props} themeSpecType="iconButton" look="greyOneBox" otherwise="standard" />
)
