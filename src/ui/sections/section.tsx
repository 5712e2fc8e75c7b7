import { type ReactNode, useLayoutEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { TabController, TabNavigationBar } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { useSectionPadding } from '#src/ui/layout/section_parameters.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'

/** The text button at the end of a section's header. */
export interface SectionStdHeaderItemInfo {
  /** "More" unless told otherwise. */
  label?: string
  /** In capital letters unless told otherwise. */
  isInCapitals?: boolean
  /** There is no button without it. */
  onPressed?: (() => void) | undefined
  /** In place of the section's own, for the automation id. */
  sectionId?: string
  automationId?: string
}

interface HeaderItems {
  /** At the end of the header. */
  headerItem?: ReactNode
  /** Makes a button there, where there is no `headerItem`. */
  headerItemInfo?: SectionStdHeaderItemInfo
}

export interface SectionTab extends HeaderItems {
  label: string
  /** The heading in place of the label when there is no other tab. */
  title?: string
  automationId?: string
  child: ReactNode
}

export interface SectionProps extends HeaderItems {
  title?: string
  titleAutomationId?: string
  titleIcon?: ReactNode
  /** A small text above the heading, in capital letters. */
  superTitle?: string
  superTitleAutomationId?: string
  superTitleColorId?: string
  /** Also when there are no tabs to choose from; true unless told otherwise. */
  alwaysShowSuperTitle?: boolean
  /** The automation ids come from it, and by it the chosen tab is remembered. */
  sectionId?: string
  /** In place of `title` and `children`. */
  tabs?: readonly SectionTab[]
  tabsAutomationId?: string
  /** Around all of it; that of `InheritedSectionParameters` unless told otherwise. */
  padding?: Partial<Insets>
  childPadding?: Partial<Insets>
  titlePadding?: Partial<Insets>
  /** The page's margins and some room below unless told otherwise. */
  headerPadding?: Partial<Insets>
  useSeparator?: boolean
  /** Where header and content stand that are narrower than the section. They fill it unless told otherwise. */
  contentHorizontalAlignment?: Style['alignItems']
  /** Names the section, and the button in its header, where input is logged. */
  diagnosticName?: string
  headerItemDiagnosticName?: string
  children?: ReactNode
}

interface HeadingTabsProps {
  tabs: readonly Pick<SectionTab, 'label' | 'automationId'>[]
  controller: TabController
  onTabSelected?: ((index: number) => void) | undefined
}

/** The tabs of a section, where others have a heading. */
export const HeadingTabs = ({ tabs, controller, onTabSelected }: HeadingTabsProps) => (
  <TabNavigationBar
    type="heading"
    controller={controller}
    titles={tabs.map(({ label }) => label)}
    automationIds={tabs.map(({ automationId }) => automationId)}
    selectedLabelColorId={colorIds.sectionTitle}
    unselectedLabelColorId={colorIds.caption}
    onTabSelected={onTabSelected}
  />
)

/** What pages are made of: a heading or tabs, perhaps with a button at their end, and the content below. */
export function Section(props: SectionProps) {
  const { tabs = [], childPadding, children } = props
  const { tab, controller, choose } = useRememberedTab(props.sectionId, tabs)
  const margins = usePageMargins()
  const padding = useSectionPadding()
  const { headerItem, headerItemInfo } = tab ?? props
  const content = tab ? tab.child : children
  const { start: paddingStart, end: paddingEnd } = margins
  return (
    <UiLogPoint sectionName={props.diagnosticName}>
      <View style={[props.padding ?? padding, { alignItems: props.contentHorizontalAlignment }]}>
        {content !== undefined && (
          <>
            <View style={props.headerPadding ?? { paddingStart, paddingEnd, paddingBottom: 13 }}>
              <SuperTitle {...props} />
              <View
                style={[
                  { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
                  { alignItems: tab ? 'flex-end' : 'baseline' },
                  props.titlePadding,
                ]}
              >
                <View testID={props.tabsAutomationId} style={{ flexShrink: 1, flexGrow: tab ? 1 : 0 }}>
                  {tabs.length > 1 ? (
                    <HeadingTabs tabs={tabs} controller={controller} onTabSelected={choose} />
                  ) : (
                    <Heading {...props} tab={tab} />
                  )}
                </View>
                {headerItem ??
                  (headerItemInfo && (
                    <HeaderButton
                      info={headerItemInfo}
                      sectionId={props.sectionId}
                      diagnosticName={props.headerItemDiagnosticName}
                    />
                  ))}
              </View>
              {props.useSeparator && <StandardSeparator />}
            </View>
            <View style={childPadding}>{content}</View>
          </>
        )}
      </View>
    </UiLogPoint>
  )
}

/** The tab that is shown. Sections with an id show the one that was chosen last, also after a restart. */
export function useRememberedTab<T>(sectionId: string | undefined, tabs: readonly T[]) {
  const context = useViewContext()
  const remembered = () =>
    sectionId && tabs.length > 1 && context.read(coreKey)
      ? di.get(PreferencesManager).activeTabPersistencePreferences
      : undefined
  const [known, setKnown] = useState<number>()
  const index = known ?? remembered()?.tabIndex(sectionId!) ?? 0
  // What is in the other tabs may come later than the first.
  if (known === undefined && tabs.length > 1) setKnown(index)
  const shown = index < tabs.length ? index : 0
  const [controller] = useState(() => new TabController(shown))
  useLayoutEffect(() => {
    controller.value = shown
  }, [controller, shown])
  const choose = (chosen: number) => {
    setKnown(chosen)
    remembered()?.setTabIndex(chosen, sectionId!)
  }
  return { tab: tabs[shown], controller, choose }
}

function SuperTitle({
  superTitle,
  superTitleAutomationId,
  superTitleColorId = colorIds.sectionTitle,
  alwaysShowSuperTitle = true,
  sectionId,
  tabs = [],
}: SectionProps) {
  if (!superTitle || !(alwaysShowSuperTitle || tabs.length > 1)) return null
  return (
    <BodyText
      automationId={superTitleAutomationId ?? sectionPartAutomationId('super_title', sectionId)}
      bodyTextType="bodyText3"
      highlightValue
      colorId={superTitleColorId}
      style={{ paddingBottom: 2 }}
    >
      {inCapitals(superTitle)}
    </BodyText>
  )
}

function Heading({
  tab,
  title = tab?.title ?? tab?.label,
  titleAutomationId = tab?.automationId,
  titleIcon,
  sectionId,
}: SectionProps & { tab: SectionTab | undefined }) {
  const heading = title && (
    <HeadingText
      automationId={titleAutomationId ?? sectionPartAutomationId('title', sectionId)}
      headingType="heading4"
    >
      {title}
    </HeadingText>
  )
  if (!titleIcon) return heading
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
      {titleIcon}
      {heading}
    </View>
  )
}

function HeaderButton({
  info: { onPressed, ...info },
  sectionId,
  diagnosticName,
}: {
  info: SectionStdHeaderItemInfo
  sectionId: string | undefined
  diagnosticName: string | undefined
}) {
  const { more } = useS()
  if (!onPressed) return null
  const { label = more, isInCapitals = true } = info
  const id = info.automationId ?? partId('section_header_more', info.sectionId ?? sectionId)
  return (
    <UiLogPoint subItemDescription={diagnosticName}>
      <TransparentButton sizeCategory="small" automationId={id} onTap={onPressed}>
        <Text testID={derivedAutomationId(id, 'label')}>{isInCapitals ? inCapitals(label) : label}</Text>
      </TransparentButton>
    </UiLogPoint>
  )
}

// — Automation ids —

/** "Popular Tracks" and "popularTracks" both give "popular_tracks". */
function automationKey(text: string): string {
  const key = text
    .replace(/(?<=[a-z0-9])(?=[A-Z])/g, '_')
    .replace(/[^a-zA-Z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .toLowerCase()
  if (!key) return 'section'
  return /^[a-z]/.test(key) ? key : `section_${key}`
}

const partId = (part: string, sectionId: string | undefined) =>
  sectionId ? `${part}_${automationKey(sectionId)}` : undefined

/** None for a section without an id. */
export const sectionPartAutomationId = (part: string, sectionId: string | undefined): string | undefined =>
  partId(`section_${part}`, sectionId)

// — Beside sections —

/** A heading of its own. */
export const SectionHeading = ({ children }: { children: string }) => (
  <HeadingText headingType="heading4" style={{ width: '100%' }}>
    {children}
  </HeadingText>
)

export interface SectionMoreButtonProps {
  onTap: () => void
  /** Names the button where input is logged. */
  logName: string
  automationId?: string
}

/** Leads to all of what a section shows the first of. */
export const SectionMoreButton = ({ onTap, logName, automationId }: SectionMoreButtonProps) => (
  <UiLogPoint subItemDescription={logName}>
    <TransparentButton sizeCategory="small" automationId={automationId} onTap={onTap}>
      <BodyText bodyTextType="bodyText2">{inCapitals(useS().more)}</BodyText>
    </TransparentButton>
  </UiLogPoint>
)
