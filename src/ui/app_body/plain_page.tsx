/*
 * Shows a heading with a page's name in a scroll view and, unless the page is a tab's first, a
 * button that goes back. The margin is placed outside and the content is a component of its own,
 * so the content's hooks run beneath the margin in the tree.
 */
import { InteractiveIcon } from '#src/design_system/controls/interactive_icon.tsx'
import { SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { TabletPageMargin, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * Made once for the module, so the scroll view gets the same object at each render.
 */
const accent = new HomeBackgroundAccentContentGenerator()

interface PlainPageProps {
  name: string
  /** It is a tab's first page: what is beneath it is no way back. */
  isRoot?: boolean
}

/** Stands in for a page that is still to come: it says its name, and leads back. */
export const PlainPage = (props: PlainPageProps) => (
  <TabletPageMargin>
    <Content {...props} />
  </TabletPageMargin>
)

function Content({ name, isRoot }: PlainPageProps) {
  // The same context is tied to the view by its ref below and finds the navigator when the button
  // is tapped. Without a navigator the tap does nothing.
  const context = useViewContext()
  const s = useS()
  const padding = usePagePadding()
  return (
    <StandardScrollView safeArea="vertical" accent={accent}>
      <View
        ref={context.ref}
        style={{
          ...padding,
          paddingVertical: 24,
          gap: 16,
          alignItems: 'flex-start',
        }}
      >
        {!isRoot && (
          <InteractiveIcon
            icon="back"
            automationId="page_back"
            accessibilityLabel={s.back}
            onTap={() => context.navigator?.pop()}
          />
        )}
        <SerifHeadingText headingType="heading3" automationId="page_title">
          {name}
        </SerifHeadingText>
      </View>
    </StandardScrollView>
  )
}
