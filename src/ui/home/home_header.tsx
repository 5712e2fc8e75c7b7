/*
 * Lays out the top row of the home page, where the logo takes the spare width and the icons follow
 * it. The app's configuration chooses between wide and phone measures, and the window width
 * tightens the phone ones further. The icons for listen later and settings navigate with the view
 * context, while the inbox and download icons are components that look after themselves.
 */
import { di } from '#common/service_locator.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { GlobalDownloadStatusHint } from '#src/ui/downloads/global_download_status_hint.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { InboxStatusIcon } from '#src/ui/objects/inbox.tsx'
import { TarnLumoLogo } from '#src/ui/pictures/tarn_lumo_logo.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'

/** The logo, and the ways to what belongs to no tab. */
export function HomeHeader() {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  // A width of 359 is narrow and 360 is not; with no window the assumed 390 counts as roomy.
  // HeaderIcons calls the same hook, so logo and icons tighten together.
  const isNarrow = useIsNarrow()
  const padding = usePagePadding()
  // The pair is the row's style, then the logo's. On wide screens the end margin is 16 short of
  // the page margin because the settings icon brings 16 of padding: with a margin of 40, 24 + 16
  // brings the icon back to 40.
  const [row, logo]: Style[] = isWideScreen
    ? [
        { height: 52, marginTop: 28, marginBottom: 24, marginStart: pageMargin, marginEnd: pageMargin - 16 },
        {},
      ]
    : [padding, { paddingStart: isNarrow ? 0 : 16, paddingTop: 32, paddingBottom: 40 }]
  return (
    <UiLogPoint sectionName="Header">
      <View style={[{ flexDirection: 'row', alignItems: 'center' }, row]}>
        <View style={[{ flex: 1, alignItems: 'flex-start' }, logo]}>
          <TarnLumoLogo height={30} />
        </View>
        <HeaderIcons />
      </View>
    </UiLogPoint>
  )
}

/** The logo and four icons have just enough room. */
const useIsNarrow = () => (useWindow()?.width ?? 390) < 360

function HeaderIcons() {
  const context = useViewContext()
  const s = useS()
  // Read while rendering, with no subscription here, so a changed preference shows at the next
  // render.
  const { hasDownloadableAlbums } = di.get(PreferencesManager).downloadsPreferences
  // On a narrow window the first icon's side padding drops from 27 to 16, which wins back 22 in
  // all. The hook sits inside the markup but runs on each render, so the order of hooks stays the
  // same.
  return (
    <>
      <InteractiveIcon
        iconWidget={<TarnImage image="listenLaterAdd" />}
        hitAreaPadding={{ paddingHorizontal: useIsNarrow() ? 16 : 27 }}
        defaultColorId={colorIds.secondaryText}
        automationId="home_listen_later"
        accessibilityLabel={s.listenLater}
        onTap={() => Navigate.viewAllListenLater(context)}
      />
      <InboxStatusIcon />
      {hasDownloadableAlbums && <GlobalDownloadStatusHint />}
      <UiLogPoint subItemDescription="SettingsButton">
        <InteractiveIcon
          icon="settings"
          hitAreaPadding={{ paddingHorizontal: 16 }}
          automationId="home_settings"
          accessibilityLabel={s.settings}
          onTap={() => Navigate.settings(context)}
        />
      </UiLogPoint>
    </>
  )
}
