import { unawaited } from '#common/failures.ts'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { CopyrightInfo } from '#src/library/display/copyright_info.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** The notices of all that the application is built on. */
export const CopyrightDrawer = {
  // Passes `Notices` as an element, so that it runs as a component inside the drawer. Only there
  // can it call the `useS` hook, which a plain function like this one can't.
  show: (context: ViewContext): void =>
    unawaited(new PrimaryDrawer(() => <Notices />).show(context), 'notices'),
}

/**
 * The name is the key of a block as well as its heading, so no two entries may share one. The
 * entries are asked for again on each render.
 */
const Notices = () => (
  <ScrollView testID="settings_copyright_scroll">
    <BodyText bodyTextType="bodyText1" automationId="settings_copyright_title" style={{ padding: 16 }}>
      {useS().copyrightInformation}
    </BodyText>
    <StandardSeparator style={{ marginBottom: 16 }} />
    {CopyrightInfo.copyrightInfo().map(({ name, notice }) => (
      <View key={name} style={{ paddingHorizontal: 16, gap: 4 }}>
        <BodyText bodyTextType="bodyText2" highlightValue colorId={colorIds.primaryText}>
          {name}
        </BodyText>
        <BodyText bodyTextType="bodyText3" colorId={colorIds.primaryText}>
          {notice}
        </BodyText>
        <StandardSeparator style={{ marginTop: 12, marginBottom: 16 }} />
      </View>
    ))}
  </ScrollView>
)
