import type { ReactNode } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { FixedTabbedSection, type FixedTabbedSectionProps } from '#src/ui/pages/fixed_tabbed_section.tsx'
import type { PageFragment } from '#src/ui/pages/page_fragments.ts'
import { TabTarnContentLoadingNotification } from '#src/ui/pages/page_loading_indicators.tsx'
import { GenericLoadErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { type BuildFromFragment, PageSections, SectionPlaceholder } from '#src/ui/pages/page_sections.tsx'
import type { PageState } from '#src/ui/pages/page_state.ts'
import { type FragmentFilterResult, mergeFragmentsWithProvisionalSet } from '#src/ui/pages/section_lists.ts'
import type { IconCode } from '#toolkit/text/icon_names.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { ObjectPageState } from './object_page_state.ts'

// — Objects that aren't there —

const missing = {
  album: { icon: 61703, title: s => s.couldntFindThisAlbum },
  artist: { icon: 61706, title: s => s.couldntFindThisArtist },
  composition: { icon: 61836, title: s => s.couldntFindThisComposition },
  genre: { icon: 61836, title: s => s.couldntFindThisGenre },
} as const satisfies Record<string, { icon: IconCode; title: (s: S) => string }>

/** For `loadingError`: says that there is no such object, but only after a load that has gone well. */
export const missingObjectError = (
  kind: keyof typeof missing,
  state: PageState,
  isMissing: boolean,
): ReactNode =>
  isMissing && !state.isLoading && !state.loadFailed ? <MissingObject kind={kind} /> : undefined

function MissingObject({ kind }: { kind: keyof typeof missing }) {
  const s = useS()
  const { icon, title } = missing[kind]
  return (
    <GenericLoadErrorIndicator
      icon={<Icon code={icon} size={50} />}
      title={title(s)}
      message={s.itMayHaveBeenDeletedOrRemovedFromStreamingService}
    />
  )
}

// — Sections —

/** How to show each section; those that only keep a place for what is to come have no payload yet. */
export type SectionViews<Sections extends object> = {
  readonly [Key in keyof Sections]: (payload: Sections[Key] | undefined) => ReactNode
}

/** "review.wikipedia:en" is shown as a "review". */
const kindOf = ({ key }: PageFragment) => key.split('.', 1)[0]!

export const sectionBuilder =
  <Sections extends object>(views: SectionViews<Sections>): BuildFromFragment =>
  fragment => {
    const build = views[kindOf(fragment) as keyof Sections]
    return build ? build(fragment.payload as never) : <SectionPlaceholder fragment={fragment} />
  }

const textsInLanguages = ['review', 'biography']

/** Texts in several languages stand next to each other; the first of them shows all. */
export const firstOfLocalizedTexts = (fragment: PageFragment): FragmentFilterResult =>
  textsInLanguages.includes(kindOf(fragment)) ? 'allowFirstMatch' : 'allow'

export interface ListedSectionsProps<List extends string> {
  state: ObjectPageState<List, object>
  list: List
  /** Best a function that is always the same. */
  buildFromFragment: BuildFromFragment
  filter?: ((fragment: PageFragment) => FragmentFilterResult) | undefined
  /** Keep the place of sections that are still to come. */
  provisional?: readonly PageFragment[] | undefined
}

/** The sections of one list, as they come. */
export function ListedSections<List extends string>({
  state,
  list,
  provisional,
  ...sections
}: ListedSectionsProps<List>) {
  useListenable(state)
  const { [list]: arrived } = state.lists
  const fragments = provisional ? mergeFragmentsWithProvisionalSet(arrived, provisional) : arrived
  return <PageSections {...sections} fragments={fragments} />
}

// — A page with tabs —

export interface ObjectPageTab<List extends string> {
  list: List
  title: string
  automationId: string
  /** In place of the list's sections below each other. */
  content?: ReactNode
  /** Below the tabs. */
  topInset?: number
}

export interface ObjectPageTabsProps<List extends string>
  extends Omit<FixedTabbedSectionProps, 'tabs' | 'children' | 'onTabSelected'>,
    Pick<ListedSectionsProps<List>, 'state' | 'buildFromFragment' | 'filter' | 'provisional'> {
  /** The list above the tabs, which may have `provisional` sections. */
  above: List
  tabs: readonly ObjectPageTab<List>[]
}

/** The scroller of an object's page: what the object is, and below that a tab for each list of sections. */
export function ObjectPageTabs<List extends string>({
  state,
  above,
  tabs,
  buildFromFragment,
  filter,
  provisional,
  ...body
}: ObjectPageTabsProps<List>) {
  const context = useViewContext()
  const sections = { state, buildFromFragment, filter }
  return (
    <FixedTabbedSection
      {...body}
      tabs={tabs.map(({ list, title, automationId, content, topInset = 16 }) => ({
        title: title.toLocaleUpperCase(),
        storageId: automationId,
        topInset,
        content: content ?? <ListedSections {...sections} list={list} />,
      }))}
      onTabSelected={index => {
        const list = tabs[index]?.list
        const isLoading = () => list !== undefined && !state.hasPrimarySections(list)
        context.notify(new TabTarnContentLoadingNotification(isLoading))
      }}
    >
      <ListedSections {...sections} list={above} provisional={provisional} />
    </FixedTabbedSection>
  )
}
