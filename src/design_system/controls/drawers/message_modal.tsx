/*
 * Lays out a dialog card with a close icon, a title, a message and one button. It keeps no state:
 * the texts and paddings come from the caller, and taps go straight to the caller's two callbacks.
 * Nothing here closes the dialog by itself, so `onButtonPressed` has to do that too where it is
 * wanted.
 */
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { PrimaryButton } from '../buttons/buttons.tsx'
import { InteractiveIcon } from '../buttons/interactive_icon.tsx'
import { BodyText, SerifHeadingText } from '../texts/styled_text.tsx'

export interface MessageModalProps {
  title: string
  message: string
  buttonLabel: string
  onButtonPressed: () => void
  onClose: () => void
  titlePadding?: Insets
  messagePadding?: Insets
  buttonPadding?: Insets
}

/** A message of the maker, with one thing to do about it. It is the content of a dialog. */
export function MessageModal({
  title,
  message,
  buttonLabel,
  onButtonPressed,
  onClose,
  titlePadding,
  messagePadding,
  buttonPadding,
}: MessageModalProps) {
  // The card is never higher than its room. Both the box around the message and the scroll view in
  // it may shrink, so a long message scrolls while the title and the button stay in view.
  return (
    <View
      style={{
        width: 470,
        maxWidth: '100%',
        maxHeight: '100%',
        alignItems: 'flex-start',
        borderRadius: 8,
        backgroundColor: useColorTheme().dialogSurface,
        boxShadow: '0 3px 5px -1px #0003, 0 5px 8px #00000024, 0 1px 14px #0000001f',
      }}
    >
      <InteractiveIcon
        icon="close"
        accessibilityLabel={useS().close}
        onTap={onClose}
        style={{ alignSelf: 'flex-end', marginTop: 13, marginEnd: 13.37 }}
      />
      <SerifHeadingText headingType="heading5" style={titlePadding}>
        {title}
      </SerifHeadingText>
      <View style={[{ alignSelf: 'stretch', flexShrink: 1 }, messagePadding]}>
        <ScrollView style={{ flexShrink: 1 }}>
          <BodyText bodyTextType="bodyText2">{message}</BodyText>
        </ScrollView>
      </View>
      <View style={[{ alignSelf: 'flex-end' }, buttonPadding]}>
        <PrimaryButton onTap={onButtonPressed}>{buttonLabel}</PrimaryButton>
      </View>
    </View>
  )
}
