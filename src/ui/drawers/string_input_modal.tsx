/*
 * Asks for a text in a dialog and settles with it, or with undefined when it closes without one.
 * `Content` creates the `TextController` and hands it to both the field and `Buttons`, which judge
 * and confirm what it holds. Confirming passes the text through the optional validator before the
 * route closes with the answer, and that answer is what `show` returns. The chosen layout gives
 * both parts their measures.
 */
import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  StandardTextField,
  type StandardTextFieldProps,
} from '#src/design_system/controls/inputs/text_fields.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import type { Route } from '#toolkit/views/navigator.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'

/**
 * An undefined `fieldHeight` or `button` sets no override, so the field and the buttons keep their
 * own sizes.
 */
const compact = {
  width: 318,
  padding: { paddingHorizontal: 16, paddingVertical: 16 },
  inset: 16,
  belowField: 40,
  fieldHeight: undefined,
  betweenButtons: 16,
  button: undefined,
}
/**
 * `widerOnWideScreen` shares the compact measures; only its width differs, and `Content` works
 * that out.
 */
const layouts = {
  compact,
  wide: {
    width: 680,
    padding: { paddingHorizontal: 40, paddingVertical: 32 },
    inset: 0,
    belowField: 32,
    fieldHeight: 66,
    betweenButtons: 24,
    button: { minWidth: 130, height: 58 },
  },
  widerOnWideScreen: compact,
}
export type StringInputModalLayout = keyof typeof layouts

export interface StringInputModalOptions
  extends Pick<
    StandardTextFieldProps,
    'hintText' | 'initialText' | 'textCapitalization' | 'textInputType' | 'constrainHeight'
  > {
  /** Below the title. */
  subtitleWidget?: ReactNode
  /** Above the field. */
  textEntryFieldHeader?: ReactNode
  /** "OK" unless told otherwise. */
  confirmationString?: string
  /** "Cancel" unless told otherwise. */
  cancellationString?: string
  /** Whether this text may be confirmed. An empty one never is. */
  acceptanceEnabledCallback?: (text: string) => boolean
  /** Asked for the text to close with; none leaves the dialog open. */
  inputValidator?: (text: string) => Promise<string | undefined>
  layout?: StringInputModalLayout
}

/** Asks for a line of text, such as the name of a playlist. */
export class StringInputModal {
  readonly #title: string | undefined
  readonly #options: StringInputModalOptions

  constructor(title: string | undefined, options: StringInputModalOptions = {}) {
    this.#title = title
    this.#options = options
  }

  /** Settles with the text, or none when the user has left without one. */
  show(context: ViewContext): Promise<string | undefined> {
    // The cancel button closes the route without a value, which arrives here as undefined.
    return showDialog<string>(
      context,
      route => <Content title={this.#title} options={this.#options} route={route} />,
      { label: this.#title },
    )
  }
}

interface ContentProps {
  title: string | undefined
  options: StringInputModalOptions
  route: Route<string>
}

function Content({ title, options, route }: ContentProps) {
  // `rest` is read only for the field's own props. `Buttons` gets the whole options and takes the
  // callbacks and button texts from there.
  const { layout = 'compact', subtitleWidget, textEntryFieldHeader, initialText = '', ...rest } = options
  // Kept in state so that one controller, and the text typed into it, outlives each redraw.
  // `initialText` counts only at the first one.
  const [controller] = useState(() => new TextController(initialText))
  const { isWideScreen } = useAppUiConfiguration()
  const look = layouts[layout]
  // On a wide screen `widerOnWideScreen` gives 480, elsewhere the compact 318; `wide` is 680 on
  // either. The `maxWidth` of 100% below still narrows these where there is less room.
  const width = layout === 'widerOnWideScreen' && isWideScreen ? 480 : look.width
  return (
    <View style={{ paddingHorizontal: 16, paddingVertical: look.inset, maxWidth: '100%', maxHeight: '100%' }}>
      <View
        testID="string_input_modal"
        style={{
          width,
          maxWidth: '100%',
          maxHeight: '100%',
          borderRadius: 8,
          overflow: 'hidden',
          backgroundColor: useThemeColor(colorIds.background),
        }}
      >
        <ScrollView style={{ flexShrink: 1 }}>
          <View style={look.padding}>
            {title !== undefined && (
              <View style={{ paddingBottom: 24 }}>
                {layout === 'wide' ? (
                  <HeadingText headingType="heading3">{title}</HeadingText>
                ) : (
                  <BodyText bodyTextType="bodyText1" highlightValue>
                    {title}
                  </BodyText>
                )}
              </View>
            )}
            {subtitleWidget && <View style={{ paddingBottom: 24 }}>{subtitleWidget}</View>}
            {textEntryFieldHeader && <View style={{ paddingBottom: 4 }}>{textEntryFieldHeader}</View>}
            <StandardTextField
              automationId="string_input"
              editingController={controller}
              autoFocus
              displayClearSuffixWidget
              hintText={rest.hintText}
              accessibilityLabel={rest.hintText || title}
              textCapitalization={rest.textCapitalization}
              textInputType={rest.textInputType}
              constrainHeight={rest.constrainHeight}
              // Done with typing isn't done with the dialog: the keyboard goes, and the buttons are seen.
              onSubmitted={() => {}}
              minHeightOverride={look.fieldHeight}
              style={{ marginBottom: look.belowField }}
            />
            <Buttons controller={controller} options={options} route={route} />
          </View>
        </ScrollView>
      </View>
    </View>
  )
}

interface ButtonsProps {
  controller: TextController
  options: StringInputModalOptions
  route: Route<string>
}

function Buttons({ controller, options, route }: ButtonsProps) {
  // Redraws the buttons as the text changes; without it `isAccepted` would stay as it was for the
  // first text. Listening here and not in `Content` leaves the rest of the dialog out of these
  // redraws.
  useListenable(controller)
  const s = useS()
  const { text } = controller
  const { layout = 'compact', acceptanceEnabledCallback, inputValidator } = options
  const { betweenButtons, button } = layouts[layout]
  // Blank text is refused before the callback is asked: three spaces trim to nothing, so
  // confirming stays disabled. Without a callback the comparison is `undefined !== false`, and any
  // other text will do.
  const isAccepted = text.trim() !== '' && acceptanceEnabledCallback?.(text) !== false
  const confirm = async () => {
    // A validator gets the text just as typed, with its spaces, and its answer is used as it is.
    // Without one only leading spaces go: "  Mix " becomes "Mix ", keeping the space at its end.
    const answer = inputValidator ? await inputValidator(text) : text.trimStart()
    // Compared with undefined and not by truthiness, so an empty string from the validator would
    // still close the dialog. If the validator rejects, this line isn't reached and the dialog
    // stays open.
    if (answer !== undefined) route.close(answer)
  }
  return (
    <View style={{ flexDirection: 'row', justifyContent: 'flex-end', gap: betweenButtons }}>
      <SecondaryButton
        sizeCategory="standard"
        automationId="string_input_cancel"
        onTap={() => route.close()}
        style={button}
      >
        {options.cancellationString ?? s.cancel}
      </SecondaryButton>
      <PrimaryButton
        sizeCategory="standard"
        automationId="string_input_confirm"
        enabledState={isAccepted ? 'enabled' : 'disabled'}
        onTap={() => unawaited(confirm(), 'a text that was entered')}
        style={button}
      >
        {options.confirmationString ?? s.ok}
      </PrimaryButton>
    </View>
  )
}
