import { InteractiveIcon } from '#src/design_system/controls/interactive_icon.tsx'
import { SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/scaffold/home_background_accent.tsx'
import { usePageMargins } from '#src/ui/scaffold/page_margin.tsx'
import { StandardScrollView } from '#src/ui/scaffold/standard_scroll_view.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

const accent = new HomeBackgroundAccentContentGenerator({ mayScaleToWindow: true })

/** Stands in for a page that is still to come: it says its name, and leads back. */
export function PlainPage({ name }: { name: string }) {
  const context = useViewContext()
  const s = useS()
  const { start, end } = usePageMargins()
  return (
    <StandardScrollView safeArea="vertical" accent={accent}>
      <View
        ref={context.ref}
        style={{
          paddingStart: start,
          paddingEnd: end,
          paddingVertical: 24,
          gap: 16,
          alignItems: 'flex-start',
        }}
      >
        {!context.route?.isFirst && (
          <InteractiveIcon
            icon={61707}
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
