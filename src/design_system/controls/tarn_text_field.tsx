import type { ReactNode } from 'react'
import { reportInput } from '#src/ui/log_points/ui_log_point.tsx'
import type { FocusController } from '#toolkit/tree/focus.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { type TextController, TextInput, type TextInputProps } from '#toolkit/views/text_input.tsx'
import { useMainTheme } from '../themes/main_theme.tsx'
import { noFlags } from '../themes/state_property.ts'
import type { TextStyle } from '../themes/theme_specs.ts'

export interface TarnTextFieldProps
  extends Pick<TextInputProps, 'keyboardType' | 'editRules' | 'accessibilityLabel'> {
  /** It stays the caller's; without one the field has its own. The same goes for the focus. */
  controller?: TextController
  focusNode?: FocusController
  hintText?: string
  prefixIcon?: ReactNode
  /** Stands at the end, such as a unit. */
  suffix?: ReactNode
  onChanged?: (text: string) => void
  /** The keyboard's action key. */
  onSubmitted?: (text: string) => void
  onFocusChange?: (hasFocus: boolean) => void
  /** As wide as there is room unless told otherwise. */
  width?: number
  style?: TextStyle
  textAlign?: Style['textAlign']
  /** With a fill in place of an outline. */
  filled?: boolean
  textInputAction?: TextInputProps['returnKeyType']
  automationId?: string
  autofocus?: boolean
  autocorrect?: boolean
  /** False: as high as its text asks for. */
  fixedHeight?: boolean
}

/** A field for one line of text. What a person commits is logged. */
export function TarnTextField({
  controller,
  focusNode,
  hintText,
  prefixIcon,
  suffix,
  onChanged,
  onSubmitted,
  onFocusChange,
  width,
  style,
  textAlign,
  filled = false,
  textInputAction,
  automationId,
  autofocus,
  autocorrect,
  fixedHeight = true,
  ...props
}: TarnTextFieldProps) {
  const context = useViewContext()
  const { colorTheme, textTheme, buttonTheme } = useMainTheme()
  const { ink, faintInk, fieldOutline, brightness } = colorTheme
  const side = { color: faintInk, justifyContent: 'center' } as const
  return (
    <View
      ref={context.ref}
      keepsFocus
      style={{
        width: width ?? '100%',
        height: fixedHeight ? 48 : undefined,
        flexDirection: 'row',
        borderWidth: 1,
        borderRadius: 8,
        borderColor: filled ? 'transparent' : fieldOutline,
        backgroundColor: filled ? buttonTheme.toggleChipUnselected.backgroundColor?.(noFlags) : 'transparent',
      }}
    >
      {prefixIcon && <View style={[side, { paddingStart: 11 }]}>{prefixIcon}</View>}
      <TextInput
        {...props}
        testID={automationId}
        accessibilityLabel={props.accessibilityLabel ?? hintText}
        controller={controller}
        focusController={focusNode}
        placeholder={hintText}
        placeholderStyle={{ ...textTheme.fieldHintText, opacity: 1 }}
        autoFocus={autofocus}
        autoCorrect={autocorrect}
        autoCapitalize="none"
        returnKeyType={textInputAction}
        keyboardAppearance={brightness}
        cursorColor={ink}
        onChangeText={onChanged}
        onFocus={() => onFocusChange?.(true)}
        onBlur={() => onFocusChange?.(false)}
        onSubmitEditing={text => {
          reportInput(context, 'text field', `value committed: '${text}'`)
          onSubmitted?.(text)
        }}
        style={[textTheme.fieldText, style, { flex: 1, padding: 11, textAlign }]}
      />
      {suffix && <View style={[side, { paddingEnd: 11 }]}>{suffix}</View>}
    </View>
  )
}
