import type { Logger } from '#src/logging/logger.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'

export type Sections = readonly PageFragment[]
export type LogLine = readonly [level: 'fine' | 'info' | 'warning', text: string]

/** What the log says of a service's page. Who reads it knows each page by words of its own. */
export interface LandingLogWords<Tab extends string> {
  readonly logger: Logger
  /** Begins each line. */
  readonly page: string
  /** When the page opens, and when it closes. */
  readonly start: readonly string[]
  readonly end?: string
  /** Of all that has come so far. */
  linesOf(tabs: Readonly<Record<Tab, Sections>>): readonly LogLine[]
}

/** Tells the log what comes of a service's page, each thing once. */
export class LandingLog<Tab extends string> {
  readonly #words: LandingLogWords<Tab>
  #told = new Set<string>()

  constructor(words: LandingLogWords<Tab>) {
    this.#words = words
    for (const text of words.start) this.#write('info', text)
  }

  tell(tabs: Readonly<Record<Tab, Sections>>): void {
    const lines = new Map(this.#words.linesOf(tabs).map(([level, text]) => [text, level]))
    for (const [text, level] of lines) if (!this.#told.has(text)) this.#write(level, text)
    this.#told = new Set(lines.keys())
  }

  close(): void {
    if (this.#words.end) this.#write('fine', this.#words.end)
  }

  #write(level: LogLine[0], text: string): void {
    this.#words.logger[level](`${this.#words.page}: ${text}`)
  }
}

export const itemCountOf = ({ payload }: PageFragment): number =>
  Array.isArray(payload) ? payload.length : 0

/** Which sections a tab has. */
export const tabLine = (tab: string, sections: Sections): LogLine => [
  'fine',
  `${tab} fragments count ${sections.length} keys [${sections.map(({ key }) => key).join(', ')}]`,
]
