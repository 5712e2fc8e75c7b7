import { type ReactNode, useState } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { FeatureSettingsPageBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { pageAccentKey } from '#src/ui/pages/base_page.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { StandardAppBarHeaderSliver, type StandardAppBarHeaderSliverProps } from './page_headers.tsx'

/** The scroller of a page with the settings of one feature. */
export function FeatureSettingsPageScrollContainer({
  children,
  ...header
}: StandardAppBarHeaderSliverProps & { children?: ReactNode }) {
  const [accent] = useState(() => new FeatureSettingsPageBackgroundAccentContentGenerator())
  return (
    <Inherited of={pageAccentKey} value={accent}>
      <StandardScrollViewPageBody header={<StandardAppBarHeaderSliver {...header} />}>
        {children}
      </StandardScrollViewPageBody>
    </Inherited>
  )
}

export const BackArrow = ({ onTap }: { onTap: () => void }) => (
  <InteractiveIcon
    icon="back"
    defaultColorId={colorIds.objectIcon}
    accessibilityLabel={useS().back}
    hitAreaPadding={{ paddingEnd: 6 }}
    onTap={onTap}
    style={{ marginStart: -5 }}
  />
)
