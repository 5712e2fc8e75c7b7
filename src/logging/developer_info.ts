import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'

interface DeveloperInfoEntry {
  readonly time: Date
  readonly text: string
  /** How often it was written. */
  readonly count: number
}

const mostEntries = 50

/** What the developer panel tells of the latest doings, oldest first. */
class DeveloperInfoJournal extends ChangeNotifier {
  readonly #entries: DeveloperInfoEntry[] = []

  get entries(): readonly DeveloperInfoEntry[] {
    return this.#entries
  }

  write(text: string, count = 1): void {
    this.#entries.push({ time: new Date(clock.now()), text, count })
    if (this.#entries.length > mostEntries) this.#entries.shift()
    this.notifyListeners()
  }

  /** Instead of an equal text, counted on. */
  writeDup(text: string): void {
    const place = this.#entries.findIndex(entry => entry.text === text)
    const [equal] = place < 0 ? [] : this.#entries.splice(place, 1)
    this.write(text, (equal?.count ?? 0) + 1)
  }
}

export const DeveloperInfo = new DeveloperInfoJournal()
