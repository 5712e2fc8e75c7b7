/*
 * Shows the settings in one column or in two, depending on the screen and the measured width.
 * `Settings` builds the rows once per render and hands them to either layout, together with a
 * record of the pages open in the right column. That record lives above both layouts, so when one
 * replaces the other, the new one can open those pages again in its own navigator. The rows hold
 * no state of their own: the hooks in `useSettingsItems` cause the renders that make them read
 * anew.
 */
import { useEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { offlineModeOn } from '#src/connectivity/network/answers/screen_answer.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { appUiConfigurationKey, useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import {
  StandardAppBarHeaderSliver,
  type StandardAppBarHeaderSliverProps,
  scrollResponseHeaderCollapseKey,
} from '#src/ui/pages/headers/page_headers.tsx'
import { PageEndPadding, PageHeadingText, StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { NavigatorKey, NavigatorView, useBackGuard } from '#toolkit/views/navigator.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { useStorageFacts } from './downloads_section.tsx'
import { LanguageMenu } from './language_menu.tsx'
import { columnGap, leftColumnWidth, SettingsColumnPages, SettingsColumns } from './settings_columns.ts'
import type { SettingsItem } from './settings_item.ts'
import { settingsItems } from './settings_items.tsx'
import { SettingsRow } from './settings_row.tsx'

/** All settings of the application. */
export const SettingsPage = () => (
  <BasePage
    pageLabel="Settings"
    createPageState={() => new NullPageState('Settings')}
    isSupportingInteractiveRefresh={false}
  >
    {() => <Settings />}
  </BasePage>
)

/** The rows read what is in force whenever something here has changed it, or somebody elsewhere has. */
function useSettingsItems(column: NavigatorKey): SettingsItem[] {
  // The hooks below are here mostly for the renders they cause. A setting that can change
  // elsewhere needs one that follows its owner, or its row may go on showing the old value.
  const core = useCore()
  const context = useViewContext()
  const s = useS()
  const preferences = di.get(PreferencesManager)
  const storageFacts = useStorageFacts(core)
  // Compared with `true`, so a bit without a value means that no rating is offered.
  const isReviewOffered = useBit('tarnmobile.in_app_review.enabled').value === true
  useListenable(core)
  // Without a network the `Core` has nothing to tell of it.
  useConnectivity(offlineModeOn)
  useListenable(preferences.smartDownloadPreferences)
  useListenable(core.downloadManager.locationSwitchPending)
  return settingsItems({ context, s, core, preferences, storageFacts, column, isReviewOffered })
}

function Settings() {
  // Key and record are each made once and kept in state. A new key on each render would part the
  // column from its navigator, and a new record would forget the open pages.
  const [column] = useState(() => new NavigatorKey())
  const [columnPages] = useState(() => new SettingsColumnPages())
  const items = useSettingsItems(column)
  const { isWideScreen } = useAppUiConfiguration()
  // There may be no window to measure, and then the page falls back to one column.
  const screen = useWindow()
  useLanguageNotice()
  return (
    <Measured style={{ flex: 1 }}>
      {({ width }) =>
        isWideScreen && screen && SettingsColumns.fit(screen, width) ? (
          <TwoColumns items={items} column={column} pages={columnPages} />
        ) : (
          <OneColumn items={items} pages={columnPages} />
        )
      }
    </Measured>
  )
}

/** A change of the languages of names can only be asked for, while there is no server. */
function useLanguageNotice(): void {
  const { connectivity } = useCore()
  const context = useViewContext()
  const s = useS()
  useBusEventHandler('preferences.localization_language_preferences_page_left', () => {
    // With a server at hand there is nothing to wait for, so nothing is said. The page may also be
    // gone by the time the event comes.
    if (connectivity.isOnline || !context.mounted) return
    new ToastBar('info', {
      title: s.settingsWillBeAppliedWhenYoureBackOnline,
      isWrappingTitle: true,
      leadingIcon: <Icon name="info" />,
    }).show(context)
  })
}

const Header = (props: Pick<StandardAppBarHeaderSliverProps, 'showSeparator' | 'startInset'>) => (
  <StandardAppBarHeaderSliver
    {...props}
    title={
      <PageHeadingText automationId="settings_title" minimumFontSize={18}>
        {useS().settings}
      </PageHeadingText>
    }
    automationIdPrefix="settings"
    expandedHeight={64}
    collapsedHeight={56}
    trailing={
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, marginStart: 12 }}>
        <View testID="settings_language_icon" accessibilityHidden>
          <Icon name="language" size={23} />
        </View>
        <LanguageMenu />
      </View>
    }
  />
)

const belowHeader = 18
/** Scrolled with a column, so that what grows under the pointer isn't cut at its edge. */
const columnMargin = 16

/**
 * A line without an id is named after the row before it, as in "after mobile_quality". Hidden rows
 * remain in the list with `isVisible` false, so hiding one doesn't rename the line that follows
 * it. A line right after another row without an id would get the name "after undefined", which can
 * serve only once in a list.
 */
const Rows = ({ items, startsColumn = false }: { items: readonly SettingsItem[]; startsColumn?: boolean }) =>
  items.map((item, index) => (
    <SettingsRow
      // The rows of a section may come and go; those without an id are headers and lines.
      key={item.id ?? (item.type === 'header' ? item.section : `after ${items[index - 1]?.id}`)}
      item={item}
      startsColumn={startsColumn && index === 0}
    />
  ))

interface LayoutProps {
  items: readonly SettingsItem[]
  pages: SettingsColumnPages
}

function OneColumn({ items, pages }: LayoutProps) {
  const { navigator, route } = useViewContext()
  const padding = usePagePadding()
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(route?.coverStatus)
  // A page without a route counts as uncovered.
  const isCovered = route !== undefined && route.coverStatus.value !== 'dismissed'
  // Runs again when the cover goes, so pages left over from the column wait in the record until
  // then. `moveTo` empties the record before it opens them, so a second run doesn't open them
  // twice.
  useEffect(() => {
    // Whoever looks at another page by now goes on doing so.
    if (navigator && !isCovered) pages.moveTo(navigator)
  }, [navigator, isCovered, pages])
  return (
    <StandardScrollViewPageBody header={<Header startInset={isWideScreen ? 0 : 8} />}>
      <View style={{ paddingTop: belowHeader, ...padding }}>
        <Rows items={items} />
      </View>
    </StandardScrollViewPageBody>
  )
}

/**
 * The right column has a navigator of its own, which makes its routes with the outer navigator's
 * `generateRoute`, so the same names work in both. Back asks that navigator first, and the
 * settings page itself may close only when nothing was popped there.
 */
function TwoColumns({ items, pages, column }: LayoutProps & { column: NavigatorKey }) {
  const context = useViewContext()
  const padding = usePagePadding()
  const { left, right } = SettingsColumns.split(items)
  // Pages opened in the column read their margin from this configuration, so they use the column's
  // narrow one instead of that of the full page.
  const inColumn = { ...useAppUiConfiguration(), pageMargin: columnMargin }
  // An effect, because `column.current` is set only once the `NavigatorView` below has been
  // mounted. As that navigator has `pages` as its observer, the pages opened here are recorded
  // again and can move once more at the next change. Routes without a name are dropped.
  useEffect(() => {
    if (column.current) pages.moveTo(column.current)
  }, [column, pages])
  // The phone's back closes what is open in the column first.
  useBackGuard(async () => !(await column.current?.maybePop()))
  return (
    <SafeArea sides={['top']} style={{ flex: 1 }}>
      <View testID="settings_header_scroll" style={{ paddingBottom: belowHeader }}>
        {/* Nothing scrolls below it. */}
        <Inherited of={scrollResponseHeaderCollapseKey} value={0}>
          <Header showSeparator={false} />
        </Inherited>
      </View>
      <View ref={context.ref} style={{ flex: 1, flexDirection: 'row', gap: columnGap, ...padding }}>
        <View style={{ width: leftColumnWidth + 2 * columnMargin, marginHorizontal: -columnMargin }}>
          <Column id="settings_left_column" items={left} />
        </View>
        <View style={{ flex: 1, maxWidth: 680 + 2 * columnMargin, marginHorizontal: -columnMargin }}>
          <Inherited of={appUiConfigurationKey} value={inColumn}>
            <NavigatorView
              navigatorKey={column}
              observers={[pages]}
              generateRoute={context.navigator?.generateRoute}
              home={<Column id="settings_right_column" items={right} />}
            />
          </Inherited>
        </View>
      </View>
    </SafeArea>
  )
}

/**
 * The padding makes up for the negative margins around the column. On the left the box is 376 + 2
 * * 16 = 408 wide but takes up only 376 in the row, and its rows are again 376 wide.
 */
const Column = ({ id, items }: { id: string; items: readonly SettingsItem[] }) => (
  <ScrollView testID={id}>
    <View style={{ paddingHorizontal: columnMargin }}>
      <Rows items={items} startsColumn />
    </View>
    <PageEndPadding />
  </ScrollView>
)
