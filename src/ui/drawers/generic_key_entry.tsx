/*
 * Opens a dialog with one text field holding a formatted number, and turns what is left in the
 * field back into a number once the dialog has closed. The caller's `format` and `parse` stand at
 * the two ends, and a `TextController` carries the text between them. The dialog itself brings no
 * result.
 */
import { SerifHeadingTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey } from '#src/design_system/themes/theme.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import type { Route } from '#toolkit/views/navigator.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'

export interface GenericKeyEntry {
  label: string
  value: number
  /** Without a sign unless told otherwise. */
  keyboardType?: 'decimal-pad' | 'numbers-and-punctuation'
  format: (value: number) => string
  /** None for what is no number. */
  parse: (text: string) => number | undefined
}

/** Lets a person type a value in place of dragging a slider. Settles with it, however they leave; none if it is no number. */
export async function showGenericKeyEntry(
  context: ViewContext,
  entry: GenericKeyEntry,
): Promise<number | undefined> {
  const field = new TextController(entry.format(entry.value))
  // With everything selected, the first key typed replaces the old value.
  field.selectAll()
  const duration = context.read(themeKey)?.durationForAnimationType('generalWidgetSwap') ?? 0
  await showDialog(context, route => <Content entry={entry} field={field} route={route as Route} />, {
    barrier: { color: 'rgba(0, 0, 0, 0.8)' },
    transition: { away: { opacity: 0 }, duration },
    label: entry.label,
  })
  // Read from the field and not from the dialog, so submitting and any other way of closing end
  // alike. An untouched field gives `parse(format(value))`, which may differ from `value` if
  // `format` rounds.
  return entry.parse(field.text)
}

const Content = ({
  entry,
  field,
  route,
}: {
  entry: GenericKeyEntry
  field: TextController
  route: Route
}) => (
  <View style={{ alignItems: 'center', gap: 24 }}>
    <BodyText bodyTextType="bodyText2" colorId={colorIds.white}>
      {entry.label}
    </BodyText>
    <SerifHeadingTextField
      accessibilityLabel={entry.label}
      editingController={field}
      textInputType={entry.keyboardType ?? 'decimal-pad'}
      onSubmitted={() => route.close()}
      style={{ width: 200 }}
    />
  </View>
)
