/*
 * Draws a text field with an outline or a fill, and with optional widgets before and after the
 * text. It keeps no state: the controller and the focus node go straight to `TextInput`, and
 * changes go straight to the caller's callbacks. Its looks come from the main theme and not from a
 * text field spec. Committed text is first logged and then handed to the caller.
 */
import type { ReactNode } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { useMainTheme } from '#src/design_system/themes/main_theme.tsx'
import { noFlags } from '#src/design_system/themes/state_property.ts'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { TextInput, type TextInputProps } from '#toolkit/views/text_input.tsx'
import type { FieldProps } from './text_fields.tsx'

/**
 * Props that are not taken out by name, such as `editRules`, `autoFocus` and `autoCorrect`, reach
 * `TextInput` through the rest spread.
 */
export interface TarnTextFieldProps extends FieldProps, Pick<TextInputProps, 'editRules' | 'multiline'> {
  prefixIcon?: ReactNode
  /** Stands at the end, such as a unit. */
  suffix?: ReactNode
  /** As wide as there is room unless told otherwise. */
  width?: number
  /**
   * Applied after the theme's field text, so it wins where both set the same property. The field's
   * own flex, padding and alignment come later still and cannot be changed from here.
   */
  textStyle?: TextStyle
  alignment?: Style['textAlign']
  /** With a fill in place of an outline. */
  filled?: boolean
  /**
   * Passed on as the keyboard type; `inputAction` likewise becomes the type of the return key.
   */
  textInputType?: TextInputProps['keyboardType']
  inputAction?: TextInputProps['returnKeyType']
  autoCorrect?: boolean
  /** False: as high as its text asks for. */
  fixedHeight?: boolean
}

/** A field for text: one line of it, unless it says otherwise. What a person commits is logged. */
export function TarnTextField({
  editingController,
  focusNode,
  automationId,
  hintText,
  accessibilityLabel = hintText,
  prefixIcon,
  suffix,
  onChanged,
  onSubmitted,
  onFocusChange,
  width,
  textStyle,
  alignment,
  filled = false,
  textInputType,
  inputAction,
  multiline,
  fixedHeight = !multiline,
  style,
  ...props
}: TarnTextFieldProps) {
  const context = useViewContext()
  const { colorTheme, textTheme, buttonTheme } = useMainTheme()
  const { ink, faintInk, fieldOutline, brightness } = colorTheme
  // Shared by the widgets at both ends. Each adds a padding of 11 on its outer side, the same as
  // the text has all around.
  const side = { color: faintInk, justifyContent: 'center' } as const
  // The height is 48 when fixed, which is the default for a single line. With `multiline` the
  // default turns around and the height is left to the content. The caller's style comes last and
  // can override both, as well as the border and the background.
  return (
    <View
      ref={context.ref}
      keepsFocus
      style={[
        {
          width: width ?? '100%',
          height: fixedHeight ? 48 : undefined,
          flexDirection: 'row',
          borderWidth: 1,
          borderRadius: 8,
          borderColor: filled ? 'transparent' : fieldOutline,
          backgroundColor: filled
            ? buttonTheme.toggleChipUnselected.backgroundColor?.(noFlags)
            : 'transparent',
        },
        style,
      ]}
    >
      {prefixIcon && <View style={[side, { paddingStart: 11 }]}>{prefixIcon}</View>}
      <TextInput
        {...props}
        testID={automationId}
        multiline={multiline}
        accessibilityLabel={accessibilityLabel}
        controller={editingController}
        focusController={focusNode}
        placeholder={hintText}
        placeholderStyle={{ ...textTheme.fieldHintText, opacity: 1 }}
        autoCapitalize="none"
        keyboardType={textInputType}
        returnKeyType={inputAction}
        keyboardAppearance={brightness}
        cursorColor={ink}
        onChangeText={onChanged}
        onFocus={() => onFocusChange?.(true)}
        onBlur={() => onFocusChange?.(false)}
        onSubmitEditing={text => {
          // Logged whether or not there is an `onSubmitted`, and before it runs, so the entry
          // precedes whatever the callback sets off.
          reportInput(context, 'text field', `value committed: '${text}'`)
          onSubmitted?.(text)
        }}
        style={[textTheme.fieldText, textStyle, { flex: 1, padding: 11, textAlign: alignment }]}
      />
      {suffix && <View style={[side, { paddingEnd: 11 }]}>{suffix}</View>}
    </View>
  )
}
