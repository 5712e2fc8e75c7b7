/*
 * Lays out the settings page of smart downloads: a header with the switch, then status, storage,
 * quality and a feedback link. Narrow screens stack the sections; wide ones arrange them by
 * measured width and by whether smart downloads are on. The page passes no settings down, as the
 * sections fetch theirs from the core and the preferences. Switching goes through a handler that
 * may ask the user first, so the header shows the stored preference and not the last tap.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { AutomationIdAnchor } from '#src/design_system/controls/automation_id.tsx'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText, computeTextSize, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { FeaturesSettingsPageHeadingSwitchRow } from '#src/ui/drawers/feature_settings.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { TabletPageMargin, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { FeatureSettingsPageScrollContainer } from '#src/ui/pages/headers/small_page_pieces.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { QualitySection } from './quality_section.tsx'
import { applySmartDownloadsInteractiveEnabledStateChange } from './smart_download_action_handler.tsx'
import { useActivationState, useAreSmartDownloadsOn } from './smart_download_activation.ts'
import { SmartDownloadsInteractiveActivityIcon } from './smart_downloads_icons.tsx'
import { StatusSection } from './status_section.tsx'
import { StorageSection } from './storage_section.tsx'

/** Where smart downloads are switched on and off, and told how much they may take. */
export function SmartDownloadSettingsPage() {
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <UiLogPoint pageName="Smart Downloads Settings">
      <TabletPageMargin>
        <FeatureSettingsPageScrollContainer
          automationIdPrefix="smart_downloads"
          expandedHeight={isWideScreen ? 64 : 60}
          title={
            <UiLogPoint sectionName="Smart Downloads Page Header">
              <Heading />
            </UiLogPoint>
          }
        >
          <Sections />
        </FeatureSettingsPageScrollContainer>
      </TabletPageMargin>
    </UiLogPoint>
  )
}

/** In less, the title is made to fit between the icon and the switch. */
const roomForFullTitle = 640
/** Of the icon and the switch, with the room between them and the title. */
const widthAroundTitle = 130

/**
 * Holds the switch for the whole feature. It can be used when there is enough free space or when
 * smart downloads are on, so a full phone never blocks switching them off.
 */
function Heading() {
  const s = useS()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  const areOn = useAreSmartDownloadsOn()
  // Returns the preference as it stands right after the call, which may still be the old value
  // while a question is open. A later yes reaches the switch through areOn, which follows the
  // preferences.
  const change = (isOn: boolean) => {
    unawaited(applySmartDownloadsInteractiveEnabledStateChange(context, isOn), 'switching smart downloads')
    // Whoever is asked first may decide otherwise.
    return di.get(PreferencesManager).smartDownloadPreferences.enabled
  }
  const enabledState = useActivationState()
  const title = { children: s.smartDownloads, textThemeId: textThemeIds.serifHeading('heading2') }
  // Measured without a limit on the width, to get the title's length on a single line. It depends
  // on the language and the text settings.
  const { size } = computeTextSize(title, Number.POSITIVE_INFINITY, context)
  // A title 300 wide needs 430 with its surroundings, so 640 applies; one of 560 raises the limit
  // to 690. The heading compares this with the width it really gets, not with that of the screen.
  const neededWidth = Math.max(roomForFullTitle, size.width + widthAroundTitle)
  return (
    <Measured>
      {({ width }) => (
        <FeaturesSettingsPageHeadingSwitchRow
          automationId="smart_downloads"
          leading={<SmartDownloadsInteractiveActivityIcon automationId="smart_downloads_activity" />}
          title={s.smartDownloads}
          isCompact={isWideScreen && width >= neededWidth}
          value={areOn}
          valueChangeHandler={change}
          enabledState={enabledState}
        />
      )}
    </Measured>
  )
}

function Sections() {
  const { isWideScreen } = useAppUiConfiguration()
  const margins = usePagePadding()
  // The hooks above have to run in both cases, so the choice comes after them.
  if (isWideScreen)
    return (
      <View style={[margins, { paddingTop: 24, gap: 40 }]}>
        <SmartDownloadSettingsTabletLayout />
        <Feedback />
      </View>
    )
  return (
    <View style={[margins, { paddingTop: 26, gap: 32 }]}>
      <StatusSection />
      <StorageSection />
      <QualitySection />
      <Feedback />
    </View>
  )
}

/**
 * A basis and a minimum of 0 give neighbours equal widths whatever they contain, and let long
 * content shrink instead of pushing the other column aside.
 */
const column = { flex: 1, flexBasis: 0, minWidth: 0 } as const
/**
 * Aligned at the top, so a short section keeps its own height beside a tall one.
 */
const side = { flexDirection: 'row', alignItems: 'flex-start', gap: 24 } as const

/** One, two or three sections beside each other, by the room there is. */
function SmartDownloadSettingsTabletLayout() {
  // Decides only where the quality goes in the widest layout.
  const areOn = useAreSmartDownloadsOn()
  return (
    <Measured>
      {({ width }) => {
        // Two columns of at least 438 each: 900 less the gap of 24, halved. The quality stands
        // below the status while smart downloads are on, and below the storage while they are off.
        // Changing sides mounts it anew, which loses no choice, as the level lives in the
        // preferences.
        if (width >= 900)
          return (
            <View style={side}>
              <View style={[column, { gap: 40 }]}>
                <StatusSection />
                {areOn && <QualitySection />}
              </View>
              <View style={[column, { gap: 24 }]}>
                <StorageSection />
                {!areOn && <QualitySection />}
              </View>
            </View>
          )
        // Built once for both arrangements below. From 676 on they stand side by side, at least
        // 326 wide each; at 675 they are stacked. The status takes the full width in either case.
        const storage = <StorageSection />
        const quality = <QualitySection />
        return (
          <View style={{ gap: 40 }}>
            <StatusSection />
            {width >= 676 ? (
              <View style={side}>
                <View style={column}>{storage}</View>
                <View style={column}>{quality}</View>
              </View>
            ) : (
              <View style={{ gap: 24 }}>
                {storage}
                {quality}
              </View>
            )}
          </View>
        )
      }}
    </Measured>
  )
}

/**
 * Opens the feedback page for the user who is signed in.
 */
function Feedback() {
  const s = useS()
  const { connectivity } = useCore()
  const open = () => {
    // Read at the tap and not while rendering, so a later sign-in counts without a new render.
    // Without an account the tap does nothing, as the link needs the user's id.
    const { account } = connectivity
    if (account) openWebPage(webLinks.smartDownloadsFeedback(account.userId))
  }
  return (
    <TransparentButton automationId="smart_downloads_feedback" onTap={open} style={{ alignSelf: 'center' }}>
      <AutomationIdAnchor automationId="smart_downloads_feedback_label">
        <BodyText bodyTextType="bodyText3" highlightValue colorId={colorIds.action}>
          {s.submitFeedback}
        </BodyText>
      </AutomationIdAnchor>
    </TransparentButton>
  )
}
