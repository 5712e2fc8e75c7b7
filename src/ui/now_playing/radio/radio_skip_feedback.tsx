/*
 * Asks in a menu of two levels why a track was skipped, and passes the reason to the radio. One
 * table holds the ids, the keys of the texts and the reasons; the current level picks the list
 * from which the items are built and in which a choice is looked up. A choice either reports its
 * reason or moves to the second level, and the menu stays open just for the latter.
 */
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { S } from '#src/l10n/s.ts'
import { TarnRadioRejectFeedback } from '#src/preferences/radio_session_records.ts'
import type { TarnRadio } from '#src/transport/radio/tarn_radio.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { BaseModelessMenuBoxOverlay } from '#src/ui/overlays/modeless_menu_box.tsx'

const { Dislike, NotNow, Unrelated, BadForRadio, HolidayMusic } = TarnRadioRejectFeedback

/** What the radio hears for each answer. One only leads to others. */
const answers = {
  general: [
    ['Id_NotPreferred', 'iDontLikeThisTrack', Dislike],
    ['Id_NotRightNow', 'iDontWantToHearThisRightNow', NotNow],
    ['Id_BadFit', 'thisDoesntFit', undefined],
  ],
  badFit: [
    ['Id_NotRelated', 'notRelated', Unrelated],
    ['Id_BadForRadio', 'badForRadio', BadForRadio],
    ['Id_HolidayMusic', 'holidayMusic', HolidayMusic],
  ],
} as const

/** Asks why a track of the radio was skipped. */
export class TarnRadioSkippedTrackFeedbackOverlay extends BaseModelessMenuBoxOverlay {
  protected readonly dialogId = 'TarnRadioSkippedTrackFeedback'
  readonly #radio: Pick<TarnRadio, 'notifyUserFeedback'>
  readonly #item: TransportItem
  readonly #s: S
  /**
   * Moves on to 'badFit' at most once and never back; asking again takes a new overlay.
   */
  #level: keyof typeof answers = 'general'

  constructor(radio: Pick<TarnRadio, 'notifyUserFeedback'>, item: TransportItem, s: S) {
    super()
    this.#radio = radio
    this.#item = item
    this.#s = s
  }

  get title() {
    // A track without a title leaves its place in the sentence empty.
    const text = `${this.#s.skippedXTellUsWhyColon(this.#item.currentTrack?.track.state.title ?? '')} `
    const textThemeId = textThemeIds.body('bodyText2', true)
    return (
      <MultiRunStyledText
        styleRunSpecs={[{ text, textThemeId, colorId: colorIds.primaryText }]}
        alignment="center"
        maxTextLines={2}
        overflowType="ellipsis"
        style={{ paddingHorizontal: 48 }}
      />
    )
  }

  /**
   * Read anew at each access, so the items follow the level. The second entry of each answer is a
   * key of `S`, not the text itself.
   */
  get menuItems() {
    return answers[this.#level].map(([identifier, title]) => ({ identifier, title: this.#s[title] }))
  }

  /**
   * Has to differ between the levels, as it names the content that is shown.
   */
  get contentKey(): string {
    return this.#level === 'general' ? 'GeneralItems' : 'BadFitItems'
  }

  /**
   * Must name the same answer as `onItemSelected` does: closing on it would hide the second
   * question.
   */
  shouldCloseMenuOnSelection(id: string): boolean {
    return id !== 'Id_BadFit'
  }

  /**
   * An id that isn't in the current list has no reason, so nothing is reported for it.
   * 'Id_HolidayMusic', for example, counts after 'Id_BadFit' and not before.
   */
  onItemSelected(id: string): void {
    const [, , reason] = answers[this.#level].find(([identifier]) => identifier === id) ?? []
    if (reason) this.#radio.notifyUserFeedback(this.#item, reason)
    else if (id === 'Id_BadFit') this.#level = 'badFit'
  }
}
