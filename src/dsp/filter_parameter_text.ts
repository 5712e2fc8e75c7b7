/*
 * Turns one value of an equaliser band into editable text through the display formatter of its
 * kind, leaving plus sign and units out of a gain and units out of a frequency.
 */
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

export type DspFilterParameterType = 'gain' | 'frequency' | 'quality' | 'order'

/** What the user finds in the field when typing a value of an equaliser's band. */
export function dspFilterParameterEditableText(
  context: Pick<ViewContext, 'read'>,
  type: DspFilterParameterType,
  value: number | undefined,
): string {
  // Not set gives an empty field, whereas 0 goes on to its formatter.
  if (value === undefined) return ''
  const { gainString, frequencyString, qualityString, orderString } = GeneralDisplayFormatters
  switch (type) {
    case 'gain':
      return gainString(context, value, { showPlusSign: false, showUnits: false })
    case 'frequency':
      return frequencyString(context, value, { showUnits: false })
    case 'quality':
      return qualityString(value)
    case 'order':
      return orderString(value)
  }
}
