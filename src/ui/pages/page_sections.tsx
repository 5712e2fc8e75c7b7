import { Fragment, type ReactNode } from 'react'
import { SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { PageFragment } from './page_fragments.ts'
import { type FragmentFilterResult, filterFragments } from './section_lists.ts'

interface PageSectionsProps {
  fragments: readonly PageFragment[]
  /** None leaves the section out. */
  build: (fragment: PageFragment) => ReactNode
  filter?: (fragment: PageFragment) => FragmentFilterResult
}

/** The sections of a page below each other, as pieces of its scroll view. */
export const PageSections = ({ fragments, build, filter }: PageSectionsProps) =>
  filterFragments(fragments, filter).map(fragment => (
    <Fragment key={fragment.key}>{build(fragment)}</Fragment>
  ))

/** Stands where a page doesn't know how to show something. */
export const SectionPlaceholder = ({ fragment }: { fragment: PageFragment }) => (
  <View style={{ padding: 24 }}>
    <SerifHeadingText headingType="heading5">{`Placeholder for ${fragment.key}`}</SerifHeadingText>
  </View>
)
