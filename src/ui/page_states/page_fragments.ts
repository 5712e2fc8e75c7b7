import type { ReactNode } from 'react'
import type * as z from 'zod'
import { clock } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'

/** The latest part of each type. */
export type ReceivedFragments = ReadonlyMap<string, ResponseFragment>

/** Makes sections of a page from what the server sends of it. `Facts` are what their views know of the page besides. */
export abstract class PageFragmentBuilder<Facts = unknown> {
  /** While it waits, later sections wait too, so that none jumps when an earlier one comes. */
  readonly holdsLaterSections: boolean = true

  /** False while it waits. */
  get hasReceived(): boolean {
    return true
  }

  /** True when there was something new for it. */
  onFragments(_received: ReceivedFragments): boolean {
    return false
  }

  abstract getFragments(): PageFragment<Facts>[]
}

/** One section of a page: its data, and how they are shown. */
export class PageFragment<Facts = unknown> extends PageFragmentBuilder<Facts> {
  readonly key: string
  readonly payload: unknown
  /** None of what the page shows in a way of its own. */
  readonly view: ((facts: Facts) => ReactNode) | undefined
  readonly time = new Date(clock.now())

  constructor(key: string, payload?: unknown, view?: (facts: Facts) => ReactNode) {
    super()
    this.key = key
    this.payload = payload
    this.view = view
  }

  override getFragments(): PageFragment<Facts>[] {
    return [this]
  }
}

export interface FragmentOptions {
  /** Also from parts without a body. */
  readonly buildWhenEmpty?: boolean
  /**
   * Whether a part without a body takes away what an earlier one has brought. For pages that are asked for by what
   * somebody chooses: there the earlier one answers another question.
   */
  readonly clearsWhenEmpty?: boolean
  /** Whether later parts take the place of the first. */
  readonly acceptsUpdates?: boolean
  /** Whether stored parts will do. */
  readonly acceptsCached?: boolean
  readonly holdsLaterSections?: boolean
}

type Built<Facts> = PageFragmentBuilder<Facts> | undefined

/** Builds a section from parts of several types, once all of them have come. */
export class OnFragments<Facts = unknown> extends PageFragmentBuilder<Facts> {
  override readonly holdsLaterSections: boolean
  readonly #types: readonly string[]
  readonly #build: (fragments: ResponseFragment[]) => Built<Facts>
  readonly #options: FragmentOptions
  #last: ResponseFragment[] | undefined
  #built: Built<Facts>

  constructor(
    types: readonly string[],
    build: (fragments: ResponseFragment[]) => Built<Facts>,
    options: FragmentOptions = {},
  ) {
    super()
    this.#types = types
    this.#build = build
    this.#options = options
    this.holdsLaterSections = options.holdsLaterSections ?? true
  }

  override get hasReceived(): boolean {
    return this.#last !== undefined
  }

  override onFragments(received: ReceivedFragments): boolean {
    const { acceptsUpdates = true, acceptsCached = true } = this.#options
    const { buildWhenEmpty = false, clearsWhenEmpty = false } = this.#options
    if (this.#last && !acceptsUpdates) return false
    const fragments = this.#types.flatMap(type => received.get(type) ?? [])
    if (fragments.length < this.#types.length) return false
    if (!acceptsCached && fragments.some(({ isFromCache }) => isFromCache)) return false
    if (this.#last && fragments.every((fragment, index) => fragment === this.#last?.[index])) return false
    this.#last = fragments
    if (!buildWhenEmpty && fragments.some(({ isEmpty }) => isEmpty)) {
      if (clearsWhenEmpty) this.#built = undefined
      return true
    }
    try {
      this.#built = this.#build(fragments)
    } catch (error) {
      // One bad part costs its own section, or leaves it as it was.
      reportFailure(error, `building a section from ${this.#types.join(', ')}`)
    }
    return true
  }

  override getFragments(): PageFragment<Facts>[] {
    return this.#built?.getFragments() ?? []
  }
}

/** Builds a section from the part of one type. */
export class OnFragment<Facts = unknown> extends OnFragments<Facts> {
  constructor(type: string, build: (fragment: ResponseFragment) => Built<Facts>, options?: FragmentOptions) {
    super([type], ([fragment]) => build(fragment as ResponseFragment), options)
  }
}

/** Data that are made of one part, as that is read. The page shows them in a way of its own. */
export const onRecord = (
  type: string,
  key: string,
  record: z.ZodType,
  options?: FragmentOptions,
): OnFragment =>
  new OnFragment(type, ({ jsonData }) => new PageFragment(key, record.parse(jsonData)), options)

interface SectionOptions extends FragmentOptions {
  /** What it is made of, where that isn't named like the section. */
  readonly part?: string
}

/** For declaring a page's sections, each by its key, how it is read, and its view. `page` begins the names of all parts. */
export const sectionsOf =
  <Facts = unknown>(page: string) =>
  <Payload>(
    key: string,
    record: z.ZodType<Payload>,
    view: (payload: Payload, facts: Facts) => ReactNode,
    { part = key, ...options }: SectionOptions = {},
  ): OnFragment<Facts> =>
    new OnFragment(
      `${page}.${part}`,
      ({ jsonData }) => {
        const payload = record.parse(jsonData)
        return new PageFragment(key, payload, facts => view(payload, facts))
      },
      options,
    )
