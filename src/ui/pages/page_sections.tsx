import { type ReactNode, useCallback, useMemo } from 'react'
import type { MultipartPageState } from '#src/ui/page_states/multipart_page_state.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { type FragmentFilterResult, filterFragments } from '#src/ui/page_states/section_lists.ts'
import { HierarchyBuildTimeTracker } from '#src/ui/performance/hierarchy_build_timer.tsx'
import { Contained } from '#toolkit/tree/contained.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { BasePage, type BasePageProps } from './base_page.tsx'
import { StandardScrollViewPageBody } from './page_body.tsx'

/** Shows a section; none leaves it out. */
export type BuildFromFragment<Facts = unknown> = (fragment: PageFragment<Facts>) => ReactNode

/** For sections that know nothing of their page. */
export const buildAlone: BuildFromFragment = ({ view }) => view?.(undefined)

/** For sections whose views know these facts of their page: they are built again when any fact, or their own data, are new. */
export function useSectionBuilder<Facts extends object>(facts: Facts): BuildFromFragment<Facts> {
  const build: BuildFromFragment<Facts> = ({ view }) => view?.(facts)
  // biome-ignore lint/correctness/useExhaustiveDependencies: facts are the same while each of them is
  return useCallback(build, Object.values(facts))
}

export interface PageSectionsProps<Facts> {
  fragments: readonly PageFragment<Facts>[]
  /** Best a function that is always the same: a section is then built again only when its own data are new. */
  buildFromFragment: BuildFromFragment<Facts>
  filter?: ((fragment: PageFragment<Facts>) => FragmentFilterResult) | undefined
}

/** What a server sends beyond these isn't shown. */
const mostSections = 35

/** The sections of a page below each other, as pieces of its scroll view. */
export function PageSections<Facts>({ fragments, buildFromFragment, filter }: PageSectionsProps<Facts>) {
  const counts = new Map<string, number>()
  const shown = filterFragments(fragments, filter).slice(0, mostSections)
  return shown.map(fragment => {
    const count = (counts.get(fragment.key) ?? 0) + 1
    counts.set(fragment.key, count)
    return (
      <Contained
        key={`${fragment.key} ${count}`}
        what={`building fragment ${fragment.key}`}
        subject={fragment}
      >
        <HierarchyBuildTimeTracker name={`Section-build-time-${fragment.key}`}>
          <PageSection fragment={fragment} buildFromFragment={buildFromFragment} />
        </HierarchyBuildTimeTracker>
      </Contained>
    )
  })
}

interface PageSectionProps<Facts> {
  fragment: PageFragment<Facts>
  buildFromFragment: BuildFromFragment<Facts>
}

const PageSection = <Facts,>({ fragment, buildFromFragment }: PageSectionProps<Facts>) =>
  useMemo(() => buildFromFragment(fragment), [fragment, buildFromFragment])

export interface BaseFragmentSectionedPageProps<State extends MultipartPageState>
  extends Omit<BasePageProps<State>, 'children'> {
  header?: ReactNode
  benchmarkIdentifier?: string
}

/** A page that shows the sections which the server sends, in one list. */
export const BaseFragmentSectionedPage = <State extends MultipartPageState>({
  header,
  benchmarkIdentifier,
  ...page
}: BaseFragmentSectionedPageProps<State>) => (
  <BasePage {...page}>
    {state => (
      <StandardScrollViewPageBody header={header} benchmarkIdentifier={benchmarkIdentifier}>
        <AllSections state={state} />
      </StandardScrollViewPageBody>
    )}
  </BasePage>
)

function AllSections({ state }: { state: MultipartPageState }) {
  useListenable(state)
  return <PageSections fragments={state.fragments} buildFromFragment={buildAlone} />
}
