/*
 * Shows a titled, scrolling list in a drawer. The caller gives a count and a function that makes
 * the content of one row; the drawer adds the padding and the keys.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

interface Rows {
  count: number
  /**
   * Takes an index that starts at zero. The wrapping view is keyed by that index, so a row is
   * known by its place and not by what it shows.
   */
  rowBuilder: (index: number) => ReactNode
}

/** Rows of things under a title, to look at. */
export const RowObjectDrawer = {
  show(context: ViewContext, title: string, { count, rowBuilder }: Rows): void {
    // With flexShrink and a minHeight of 0 the column may become lower than its content, which
    // leaves the scrolling to the ScrollView below the title.
    const drawer = new PrimaryDrawer(() => (
      <View style={{ flexShrink: 1, minHeight: 0 }}>
        <View style={{ height: 60, justifyContent: 'center', paddingStart: 16, paddingEnd: 56 }}>
          <BodyText bodyTextType="bodyText1" highlightValue>
            {title}
          </BodyText>
        </View>
        <ScrollView>
          <LazyList
            count={count}
            estimatedRowExtent={88}
            render={index => (
              <View key={index} style={{ paddingHorizontal: 16, paddingBottom: 24 }}>
                {rowBuilder(index)}
              </View>
            )}
          />
        </ScrollView>
      </View>
    ))
    unawaited(drawer.show(context), 'a list of things')
  },
}
