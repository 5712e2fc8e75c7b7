import { memo, type ReactNode } from 'react'
import { SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import type { MultipartPageState } from '#src/ui/page_states/multipart_page_state.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { type FragmentFilterResult, filterFragments } from '#src/ui/page_states/section_lists.ts'
import { Contained } from '#toolkit/tree/contained.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { BasePage, type BasePageProps } from './base_page.tsx'
import { StandardScrollViewPageBody } from './page_body.tsx'

/** Shows a section by its key; none leaves it out. */
export type BuildFromFragment = (fragment: PageFragment) => ReactNode

interface PageSectionsProps {
  fragments: readonly PageFragment[]
  /**
   * In place of the sections' own views. Best a function that is always the same: a section is then built again only
   * when its own data are new.
   */
  buildFromFragment?: BuildFromFragment | undefined
  filter?: (fragment: PageFragment) => FragmentFilterResult
}

const ownView: BuildFromFragment = ({ view }) => view

/** The sections of a page below each other, as pieces of its scroll view. */
export function PageSections({ fragments, buildFromFragment = ownView, filter }: PageSectionsProps) {
  const counts = new Map<string, number>()
  return filterFragments(fragments, filter).map(fragment => {
    const count = (counts.get(fragment.key) ?? 0) + 1
    counts.set(fragment.key, count)
    return (
      <Contained key={`${fragment.key} ${count}`} what={`The section ${fragment.key}`} subject={fragment}>
        <PageSection fragment={fragment} buildFromFragment={buildFromFragment} />
      </Contained>
    )
  })
}

const PageSection = memo(
  ({ fragment, buildFromFragment }: { fragment: PageFragment; buildFromFragment: BuildFromFragment }) =>
    buildFromFragment(fragment),
)

/** Stands where a page doesn't know how to show something. */
export const SectionPlaceholder = ({ fragment }: { fragment: PageFragment }) => (
  <View style={{ padding: 24 }}>
    <SerifHeadingText headingType="heading5">{`Placeholder for ${fragment.key}`}</SerifHeadingText>
  </View>
)

export interface BaseFragmentSectionedPageProps<State extends MultipartPageState>
  extends Omit<BasePageProps<State>, 'children'>,
    Omit<PageSectionsProps, 'fragments'> {
  header?: ReactNode
  /** What to show once the page has loaded and turned out to have nothing; none while it has something. */
  loadingError?: (state: State) => ReactNode
}

/** A page that shows the sections which the server sends, in one list. */
export const BaseFragmentSectionedPage = <State extends MultipartPageState>({
  header,
  buildFromFragment,
  filter,
  loadingError,
  ...page
}: BaseFragmentSectionedPageProps<State>) => (
  <BasePage {...page}>
    {state => (
      <StandardScrollViewPageBody header={header} loadingError={loadingError && (() => loadingError(state))}>
        <AllSections state={state} buildFromFragment={buildFromFragment} filter={filter} />
      </StandardScrollViewPageBody>
    )}
  </BasePage>
)

function AllSections({
  state,
  ...sections
}: { state: MultipartPageState } & Omit<PageSectionsProps, 'fragments'>) {
  useListenable(state)
  return <PageSections {...sections} fragments={state.fragments} />
}
