import { StateHolder } from '#common/state_holder.ts'
import type { DevPanelPreferences } from '#src/preferences/general_preferences.ts'

interface DeveloperInfoState {
  readonly fontSize: number
  readonly pinnedTitles: ReadonlySet<string>
}

/** How one open panel looks. The text size and what is pinned are kept from one time to the next. */
export class DeveloperInfoCubit extends StateHolder<DeveloperInfoState> {
  readonly #preferences: DevPanelPreferences

  constructor(preferences: DevPanelPreferences) {
    const { fontSize, pinnedSectionTitles } = preferences
    super({ fontSize, pinnedTitles: new Set(pinnedSectionTitles) })
    this.#preferences = preferences
  }

  /** While the slider is held. */
  previewFontSize(fontSize: number): void {
    this.emit({ ...this.state, fontSize })
  }

  saveFontSize(fontSize: number): void {
    this.#preferences.fontSize = fontSize
    this.previewFontSize(fontSize)
  }

  togglePin(title: string): void {
    const pinnedTitles = new Set(this.state.pinnedTitles)
    if (!pinnedTitles.delete(title)) pinnedTitles.add(title)
    this.#preferences.pinnedSectionTitles = [...pinnedTitles]
    this.emit({ ...this.state, pinnedTitles })
  }
}
