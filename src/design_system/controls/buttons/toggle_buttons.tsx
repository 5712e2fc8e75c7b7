/*
 * Gives buttons that switch between activated and deactivated, in several looks that share one
 * base. A press asks the owner's validator for the opposite state, takes whatever it answers and
 * then reports that answer. The state picks one of up to three style identifiers, whose spec sets
 * the button's style and height. The exported buttons differ in which identifiers they hand over,
 * whether these belong to a button or an icon button, and which props they let through. The
 * owner's initial state takes over again when the owner renders.
 */
import type { ReactNode } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import type { StateProperty } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { ControlProps } from '../control_props.ts'
import {
  stateFlagsOf,
  useGivenValue,
  type WidgetActivationState,
  type WidgetEnabledState,
  type WidgetSizeCategory,
} from '../interaction_state.ts'
import { ButtonFrame } from './buttons.tsx'

/**
 * The owner has to follow the answers it gives: if it renders again with an old
 * `initialActivationState`, the button goes back to that.
 */
interface ToggleButtonProps extends ControlProps {
  children?: ReactNode
  /** Holds again whenever the owner renders the button anew. */
  initialActivationState: WidgetActivationState
  /** Told the state that is asked for; its answer is the one that the button takes. */
  stateChangeValidator: (requested: WidgetActivationState) => WidgetActivationState
}

interface BaseToggleButtonProps extends ToggleButtonProps {
  /**
   * Must fit `ids`, as the identifiers are looked up under this type. It also decides whether the
   * frame is square.
   */
  themeSpecType?: 'button' | 'iconButton'
  ids: ToggleIds
  deactivatedChild?: ReactNode
  enabledState?: WidgetEnabledState
  onDoubleTap?: () => void
  onLongPress?: () => void
  /** Identifiers of background colours by the button's own state; without one it is the theme's. */
  backgroundColorResolver?: StateProperty<string | undefined>
  padding?: Partial<Insets>
}

/** The identifiers of its styles. */
interface ToggleIds {
  activated: string
  deactivated: string
  /**
   * Without it a disabled button keeps the look of its on or off state.
   */
  disabled?: string
}

/**
 * Gives just the state to ask for; the validator has the last word.
 */
const next = (state: WidgetActivationState): WidgetActivationState =>
  state === 'activated' ? 'deactivated' : 'activated'

/** A button that stays pressed until it is pressed again. */
function BaseToggleButton(props: BaseToggleButtonProps) {
  // The default applies to undefined alone, so a `deactivatedChild` of null shows nothing while
  // the button is off.
  const { children, deactivatedChild = children, enabledState = 'enabled', padding } = props
  const { ids, themeSpecType = 'button' } = props
  const context = useViewContext()
  const theme = useTheme()
  // `props` is passed along as the sign of a new render by the owner: React makes a new props
  // object then, but keeps the same one when only the button's own state changes. Passing a copy
  // made here would lose that difference.
  const [activationState, setActivationState] = useGivenValue(props.initialActivationState, props)
  const isOn = activationState === 'activated'
  // Disabled goes before on and off. An icon button that is on and disabled takes its `disabled`
  // identifier; a primary toggle has none and keeps, for example, `primaryStandard`.
  const id = (enabledState === 'disabled' && ids.disabled) || (isOn ? ids.activated : ids.deactivated)
  const spec = theme?.themeSpecWithIdentifier(themeSpecType, id)
  // The resolver sees both the enabled and the activation state. If it gives no identifier, or one
  // that the colour map lacks, the background of the spec stays.
  const colorId = props.backgroundColorResolver?.(stateFlagsOf({ enabledState, activationState }))
  const background = colorId === undefined ? undefined : theme?.themeColorsMap.get(colorId)
  // While off, a press asks for "activated". If the validator answers "deactivated", the button
  // stays off, and the report names "deactivated" too, since it tells the answer and not the
  // request. The validator runs for each press, so it is also where the owner learns of a change.
  const press = () => {
    const answer = props.stateChangeValidator(next(activationState))
    setActivationState(answer)
    reportInput(context, 'BaseToggleButton', `handlePress: WidgetActivationState.${answer}`)
  }
  // Chosen by the activation state alone; being disabled changes the style but not the content.
  const content = activationState === 'deactivated' ? deactivatedChild : children
  // The background is spread in last so that it replaces the one of the spec, and adds no key
  // where there is none. An undefined `backgroundColor` would wipe out the spec's own. It is
  // wrapped in a function because styles here hold functions of the state.
  return (
    <ButtonFrame
      buttonStyle={{ ...spec?.buttonStyle, ...(background && { backgroundColor: () => background }) }}
      height={spec?.height}
      isSquare={themeSpecType === 'iconButton'}
      enabledState={enabledState}
      scalingState="enabled"
      accessibilityState={{ selected: isOn }}
      accessibilityLabel={props.accessibilityLabel}
      automationId={props.automationId}
      style={props.style}
      onPress={press}
      onDoublePress={props.onDoubleTap}
      onLongPress={props.onLongPress}
    >
      {padding ? <View style={padding}>{content}</View> : content}
    </ButtonFrame>
  )
}

const { button, iconButton } = styleIds

/**
 * Neither this nor the marginless pair has a disabled identifier, so the on and off looks serve
 * for that as well.
 */
const transparent: ToggleIds = {
  activated: button.transparentActivatedToggleStandard,
  deactivated: button.transparentDeactivatedToggleStandard,
}
const marginlessTransparent: ToggleIds = {
  activated: button.transparentActivatedToggleMarginless,
  deactivated: button.transparentDeactivatedToggleMarginless,
}

export interface TransparentToggleButtonProps extends ToggleButtonProps {
  marginless?: boolean
  padding?: Partial<Insets>
}

/**
 * `marginless` is taken out of the props, as the base has no such prop; it just picks the pair of
 * identifiers.
 */
export const TransparentToggleButton = ({ marginless, ...props }: TransparentToggleButtonProps) => (
  <BaseToggleButton {...props} ids={marginless ? marginlessTransparent : transparent} />
)

/** Looks like a primary button while it is on, else like a secondary one. */
const primary: Record<WidgetSizeCategory, ToggleIds> = {
  large: { activated: button.primaryLarge, deactivated: button.secondaryLarge },
  standard: { activated: button.primaryStandard, deactivated: button.secondaryStandard },
  small: { activated: button.primarySmall, deactivated: button.secondarySmall },
  tiny: { activated: button.primarySmall, deactivated: button.secondarySmall },
}

/**
 * Lets through only these three props of the base, so its identifiers and spec type are not open
 * to the owner.
 */
export interface PrimaryToggleButtonProps
  extends ToggleButtonProps,
    Pick<BaseToggleButtonProps, 'onDoubleTap' | 'onLongPress' | 'backgroundColorResolver'> {
  sizeCategory?: WidgetSizeCategory
}

/**
 * The size is used up here to find the identifiers; the height then comes from their spec. Tiny
 * and small share one entry's worth of styles, so both come out in the same size.
 */
export const PrimaryToggleButton = ({ sizeCategory = 'standard', ...props }: PrimaryToggleButtonProps) => (
  <BaseToggleButton {...props} ids={primary[sizeCategory]} />
)

/** An item of a group of push buttons is one of these, or a view of its own. */
export type PushButtonGroupItemType = 'button' | 'custom'

/**
 * Shared by small and tiny below, so a change here reaches both sizes.
 */
const smallIcon: ToggleIds = {
  activated: iconButton.primaryActivatedToggleSmall,
  deactivated: iconButton.primaryDeactivatedToggleSmall,
  disabled: iconButton.primaryDisabledDeactivatedToggleSmall,
}
/**
 * There is one disabled identifier for a size, so a disabled icon button looks the same whether it
 * is on or off. A different `deactivatedChild` can still tell the two apart.
 */
const primaryIcon: Record<WidgetSizeCategory, ToggleIds> = {
  large: {
    activated: iconButton.primaryActivatedToggleLarge,
    deactivated: iconButton.primaryDeactivatedToggleLarge,
    disabled: iconButton.primaryDisabledDeactivatedToggleLarge,
  },
  standard: {
    activated: iconButton.primaryActivatedToggleStandard,
    deactivated: iconButton.primaryDeactivatedToggleStandard,
    disabled: iconButton.primaryDisabledDeactivatedToggleStandard,
  },
  small: smallIcon,
  tiny: smallIcon,
}

export interface ToggleIconButtonProps extends Omit<ToggleButtonProps, 'initialActivationState'> {
  /**
   * Left out, it counts as "deactivated", and that holds for later renders too: an owner that
   * wants the button to stay on has to pass the state it has accepted.
   */
  initialActivationState?: WidgetActivationState
  /** Takes the place of the content while it is off. */
  deactivatedChild?: ReactNode
  enabledState?: WidgetEnabledState
}

/**
 * The spec type is set together with the identifiers, because these come from `iconButton` and the
 * base would otherwise look them up as plain buttons.
 */
export const PrimaryToggleIconButton = ({
  sizeCategory = 'standard',
  initialActivationState = 'deactivated',
  ...props
}: ToggleIconButtonProps & { sizeCategory?: WidgetSizeCategory }) => (
  <BaseToggleButton
    {...props}
    initialActivationState={initialActivationState}
    themeSpecType="iconButton"
    ids={primaryIcon[sizeCategory]}
  />
)

/**
 * These are the large identifiers, and the light button below takes no size category to choose
 * another by.
 */
const lightIcon: ToggleIds = {
  activated: iconButton.primaryLightActivatedToggleLarge,
  deactivated: iconButton.primaryLightDeactivatedToggleLarge,
  disabled: iconButton.primaryLightDisabledDeactivatedToggleLarge,
}

/**
 * Works as the primary icon button does, with the same default of off. The fixed props stand after
 * the spread so that the owner's can't replace them.
 */
export const PrimaryLightToggleIconButton = ({
  initialActivationState = 'deactivated',
  ...props
}: ToggleIconButtonProps) => (
  <BaseToggleButton
    {...props}
    initialActivationState={initialActivationState}
    themeSpecType="iconButton"
    ids={lightIcon}
  />
)
