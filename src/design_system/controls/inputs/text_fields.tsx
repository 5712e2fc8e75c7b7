/*
 * Provides the themed single-line text fields: a standard one, one for searching and one for a
 * single large value. The exported components fix some options and leave the rest to
 * `BaseTextField`, which holds the text and focus controllers, draws the frame and logs commits
 * and clears. The text lives in the controller and not in React state; the field listens to it,
 * both to render again and to tell the caller of changes. The controllers are settled at the first
 * render and stay for the life of the field.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme, useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { TextFieldThemeSpec } from '#src/design_system/themes/theme_specs.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { FocusController } from '#toolkit/tree/focus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { TextController, TextInput, type TextInputProps } from '#toolkit/views/text_input.tsx'
import type { ControlProps } from '../control_props.ts'

/** A screen reader calls it by its hint where it has no other name. */
export interface FieldProps extends ControlProps {
  /** It stays the caller's; without one the field has its own. The same goes for the focus. */
  editingController?: TextController
  /**
   * Looked at in the first render alone, like the controller; another one passed later has no
   * effect until the field is mounted anew.
   */
  focusNode?: FocusController
  hintText?: string
  /** Of every change, also one that the controller has made. */
  onChanged?: (text: string) => void
  /** The keyboard's action key. */
  onSubmitted?: (text: string) => void
  /**
   * Gets true on focus and false on blur.
   */
  onFocusChange?: (hasFocus: boolean) => void
  autoFocus?: boolean
  selectTextOnFocus?: boolean
}

interface ClearableFieldProps extends FieldProps {
  clearButtonAutomationId?: string
  /** It is at least so high, in place of the height that the theme gives. */
  minHeightOverride?: number
}

interface BaseTextFieldProps extends ClearableFieldProps {
  /**
   * Selects the theme spec that gives the field its height, colours, border and text styles.
   */
  themeUniqueIdentifier: string
  /**
   * Takes the place of whatever a given controller holds when the field mounts. Later changes of
   * this prop are not followed.
   */
  initialText?: string
  autoCorrect: boolean
  obscureText?: boolean
  textInputType?: TextInputProps['keyboardType']
  inputAction?: TextInputProps['returnKeyType']
  textCapitalization?: TextInputProps['autoCapitalize']
  /**
   * True unless told otherwise: the field has exactly the theme's height. False, or a
   * `minHeightOverride`, turns the height into a minimum.
   */
  constrainHeight?: boolean
  /** Asked before the text is cleared. */
  onClearFieldPressed?: (text: string) => boolean
  alignment?: Style['textAlign']
  prefix?: ReactNode
  hasClearButton?: boolean
}

/** A field for one line of text. What a person commits or clears is logged. */
function BaseTextField({
  themeUniqueIdentifier,
  initialText,
  onFocusChange,
  onChanged,
  onSubmitted,
  obscureText = false,
  constrainHeight = true,
  minHeightOverride,
  alignment,
  prefix,
  hasClearButton = false,
  onClearFieldPressed,
  clearButtonAutomationId,
  style,
  ...props
}: BaseTextFieldProps) {
  const context = useViewContext()
  const own = useRef<{ controller: TextController; focus: FocusController }>(undefined)
  // Filled once and kept in a ref, so that rendering again neither creates new controllers nor
  // loses the typed text.
  own.current ??= {
    controller: props.editingController ?? new TextController(initialText),
    focus: props.focusNode ?? new FocusController(),
  }
  const { controller, focus } = own.current
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the text to start with, not one to keep
  useLayoutEffect(() => {
    // Matters for a controller from outside, since the field's own one already starts with this
    // text. A layout effect runs before the effect in `useTextChanges` that starts listening, so
    // `onChanged` is not told of the initial text.
    if (initialText !== undefined && controller.text !== initialText) controller.text = initialText
  }, [])
  useTextChanges(controller, onChanged)
  // Renders the field again when the controller gives notice. The fill colour and the clear button
  // depend on the text, which is read from the controller during render.
  useListenable(controller)
  const spec = useThemeSpec('textField', themeUniqueIdentifier)
  const brightness = useTheme()?.brightnessBias
  const fillMotion = useThemeMotion('veryFastGeneralColorTransition')
  const fill = controller.text ? spec?.fillColor : spec?.emptyFillColor
  // An override always lifts the fixed height, even with `constrainHeight` on.
  const isFixed = constrainHeight && minHeightOverride === undefined
  // Three sources in order: the override, the theme's plain height for a fixed field, or that
  // height enlarged by `heightAroundLine`. Without a spec the last two give undefined, and the
  // content decides.
  const height = minHeightOverride ?? (isFixed ? spec?.height : spec && heightAroundLine(spec))
  const padding = spec?.horizontalPadding ?? 7
  return (
    <View
      ref={context.ref}
      keepsFocus
      motion={fillMotion}
      style={[
        {
          flexDirection: 'row',
          alignItems: 'stretch',
          backgroundColor: fill ?? 'transparent',
          ...spec?.border,
        },
        isFixed ? { height } : { minHeight: height },
        style,
      ]}
    >
      {prefix && <View style={[adornment, { color: spec?.iconColor }]}>{prefix}</View>}
      <TextInput
        testID={props.automationId}
        accessibilityLabel={props.accessibilityLabel ?? props.hintText}
        controller={controller}
        focusController={focus}
        placeholder={props.hintText}
        placeholderStyle={{ ...spec?.hintTextThemeSpec.style, opacity: 1 }}
        autoFocus={props.autoFocus}
        selectTextOnFocus={props.selectTextOnFocus}
        secureTextEntry={obscureText}
        autoCorrect={props.autoCorrect}
        autoCapitalize={props.textCapitalization}
        keyboardType={props.textInputType}
        returnKeyType={props.inputAction}
        keyboardAppearance={brightness === 'none' ? undefined : brightness}
        cursorColor={spec?.iconColor}
        onFocus={() => onFocusChange?.(true)}
        onBlur={() => onFocusChange?.(false)}
        onSubmitEditing={text => {
          // Without a callback nothing is committed to anyone, so nothing is logged either.
          if (!onSubmitted) return
          // Hidden text is masked in the log alone; the callback below gets the real one.
          reportInput(context, 'text field', `value committed: '${obscureText ? '<hidden>' : text}'`)
          onSubmitted(text)
        }}
        style={[
          { flex: 1, textAlign: alignment },
          { paddingStart: prefix ? 0 : padding, paddingEnd: hasClearButton ? 0 : padding },
          spec?.textThemeSpec.style,
        ]}
      />
      {hasClearButton && (
        <ClearButton
          automationId={clearButtonAutomationId}
          controller={controller}
          color={spec?.iconColor}
          onPress={() => {
            // The owner is asked first, also when the field is already empty, and then gets an
            // empty string. A refusal ends here: the text and the focus stay, and nothing is
            // logged.
            if (onClearFieldPressed && !onClearFieldPressed(controller.text)) return
            // Works in two steps: a tap on a field with text empties it and keeps the focus, and
            // the next tap gives up the focus. Both are logged in the same words.
            if (controller.text) controller.clear()
            else focus.blur()
            reportInput(context, 'Text field clear button', 'pressed')
          }}
        />
      )}
    </View>
  )
}

/** The theme's height is that of a field whose line is no higher than its letters. */
function heightAroundLine({ height, textThemeSpec: { style } }: TextFieldThemeSpec): number {
  // A style without a line height counts as one whose line equals its font size, which adds
  // nothing. With a height of 40, a font size of 16 and a line height of 24 the result is 40 + 24
  // - 16 = 48.
  const { fontSize = 0, lineHeight = fontSize } = style
  return height + lineHeight - fontSize
}

/**
 * Turns the controller's notices, which also come for things like a moved selection, into calls
 * for changed text alone, by comparing with the text last seen.
 */
function useTextChanges(controller: TextController, onChanged: ((text: string) => void) | undefined): void {
  // Holds the callback of the latest render, so that an inline function, new on each render, does
  // not make the effect remove and add its listener every time.
  const latest = useRef(onChanged)
  latest.current = onChanged
  useEffect(() => {
    // The text at the moment of subscribing is the starting point and is not told itself.
    let { text } = controller
    const tell = () => {
      if (controller.text === text) return
      // Stored before the callback runs. If the callback sets the text again, the notice for that
      // compares with the new text and not with the old one.
      text = controller.text
      latest.current?.(text)
    }
    controller.addListener(tell)
    // Must be given the same function that was added, which is why `tell` is a constant inside the
    // effect.
    return () => controller.removeListener(tell)
  }, [controller])
}

/**
 * The same width for the prefix and the clear button. Next to either of them the text has no
 * padding of its own on that side.
 */
const adornment = { width: 48, alignItems: 'center', justifyContent: 'center' } as const

interface ClearButtonProps {
  automationId?: string
  /**
   * Read during render and not listened to here: the button keeps up because `BaseTextField`
   * follows the controller and renders it again.
   */
  controller: TextController
  color?: string
  onPress: () => void
}

const ClearButton = ({ automationId, controller, color, onPress }: ClearButtonProps) => (
  <Pressable
    testID={automationId}
    accessibilityLabel={useS().clear}
    // In an empty field it only closes the keyboard, which is nothing for keys and screen readers.
    accessibilityHidden={controller.text === ''}
    focusable={controller.text !== ''}
    style={[adornment, { color }]}
    pressedStyle={{ opacity: 0.5 }}
    onPress={onPress}
  >
    <Icon name="close" />
  </Pressable>
)

export interface StandardTextFieldProps extends ClearableFieldProps {
  initialText?: string
  autoCorrect?: boolean
  constrainHeight?: boolean
  /**
   * Left out, there is no clear button.
   */
  displayClearSuffixWidget?: boolean
  obscureText?: boolean
  textCapitalization?: TextInputProps['autoCapitalize']
  textInputType?: TextInputProps['keyboardType']
}

export function StandardTextField({
  autoCorrect = true,
  displayClearSuffixWidget,
  ...props
}: StandardTextFieldProps) {
  // The theme identifier stands after the spread, so it holds whatever the caller's props contain.
  return (
    <BaseTextField
      {...props}
      themeUniqueIdentifier={styleIds.textField.standard}
      autoCorrect={autoCorrect}
      hasClearButton={displayClearSuffixWidget}
    />
  )
}

export interface SearchTextFieldProps extends ClearableFieldProps {
  onClearFieldPressed?: (text: string) => boolean
  searchIcon?: ReactNode
  largeStyle?: boolean
  altStyle?: boolean
}

/** For searching and for filtering lists. */
export function SearchTextField({ searchIcon, largeStyle, altStyle, ...props }: SearchTextFieldProps) {
  const s = useS()
  const { search, searchAlternative, searchLarge } = styleIds.textField
  // The label stands before the spread and is a default that the caller can replace; what stands
  // after it is fixed for searching. `largeStyle` wins if `altStyle` is set too. As the height is
  // not constrained, the theme's height, adjusted for the line, is a minimum.
  return (
    <BaseTextField
      accessibilityLabel={props.hintText ?? s.search}
      {...props}
      themeUniqueIdentifier={largeStyle ? searchLarge : altStyle ? searchAlternative : search}
      autoCorrect={false}
      constrainHeight={false}
      inputAction="search"
      prefix={searchIcon ?? <Icon name="searchSelected" />}
      hasClearButton
    />
  )
}

export interface SerifHeadingTextFieldProps
  extends Pick<
    BaseTextFieldProps,
    | 'editingController'
    | 'focusNode'
    | 'initialText'
    | 'onSubmitted'
    | 'textInputType'
    | 'accessibilityLabel'
    | 'style'
  > {}

/** For a single value, in large letters; it has the focus from the start. */
export function SerifHeadingTextField(props: SerifHeadingTextFieldProps) {
  // Leaves `constrainHeight` at its default, so the height is the theme's exactly, and shows
  // neither a prefix nor a clear button.
  return (
    <BaseTextField
      {...props}
      themeUniqueIdentifier={styleIds.textField.serifHeading}
      autoCorrect={false}
      autoFocus
      alignment="center"
    />
  )
}
