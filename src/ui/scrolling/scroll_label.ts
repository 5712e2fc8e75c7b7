import { StateHolder } from '#common/state_holder.ts'
import { firstLetter } from '#common/unicode.ts'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'

export type ScrollLabelFontSize = 'small' | 'medium' | 'large'
export type ScrollLabelFontType = 'body' | 'serifHeading'

/** What names a place in a list beside the thumb of the scroll bar: a letter, a year, a disc. */
export interface ScrollLabelInfo {
  readonly text: string
  readonly fontSize: ScrollLabelFontSize
  readonly fontType: ScrollLabelFontType
  /** On a card with more about it, instead of the round label of a short text. */
  readonly card?: {
    readonly subtitle?: string | undefined
    /** The address of a picture that the server has. */
    readonly image?: string | undefined
  }
}

/** It may still have to be found out. */
export type ScrollLabel = ScrollLabelInfo | Promise<ScrollLabelInfo>

/** The label of the item in the middle of a scroll view; none where that has none. */
export class ScrollLabelCubit extends StateHolder<{ readonly label: ScrollLabel | undefined }> {
  constructor() {
    super({ label: undefined })
  }

  updateLabel(label: ScrollLabel): void {
    this.emit({ label })
  }

  clearLabel(): void {
    this.emit({ label: undefined })
  }
}

export const scrollLabelKey = inheritedKey<ScrollLabelCubit>('scroll label')

const label = (text: string, fontType: ScrollLabelFontType): ScrollLabelInfo => ({
  text,
  fontSize: 'medium',
  fontType,
})

export const CommonScrollLabels = {
  genericTextScrollLabel: (text: string): ScrollLabelInfo => label(text, 'serifHeading'),
  genericDateScrollLabel: (text: string): ScrollLabelInfo => label(text, 'body'),

  /** The first letter. */
  title: (title = ''): ScrollLabelInfo => label(firstLetter(title).toUpperCase(), 'serifHeading'),

  /** The year of a packed date, "20190704". */
  yearString: (date: string | undefined): ScrollLabelInfo =>
    label(DateStringDisplayFormatter.fromPackedNumericDateString(date ?? '').toYearString(), 'body'),
}
