/*
 * Builds the tops of browser pages on wide screens: titles, ways back, filter fields, menu buttons
 * and the controls beside them. What is typed into a filter lives in the browser frame, which also
 * supplies the focus node and the prefix for automation ids, so most of these components work only
 * inside such a frame. `useTabletFilterToggle` adds whether the field is open; the two full
 * headings call it themselves, while `TabletCompactTopRow` is told by its caller. Taps either
 * change that state, go back through the navigator, or call a handler from the props.
 */
import { type ReactNode, useState } from 'react'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useBrowserFrame } from '#src/ui/browsers/browser_page.tsx'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { usePageMargins, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { SearchEditBox } from '#src/ui/lists/search_edit_boxes.tsx'
import { TabletTouchTarget } from '#src/ui/sections/tablet_pieces.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { Icon } from '#toolkit/views/picture.tsx'

// How browsers begin on wide screens. Their headings scroll away with the page.

const row = { flexDirection: 'row', alignItems: 'center' } as const
/**
 * The selected icon stands for an open field, not for a filter that has text in it.
 */
const filterIcon = (isOpen: boolean): IconName => (isOpen ? 'searchSelected' : 'search')

/** Whether the filter field is there. One that is opened takes the focus; one that is closed filters nothing more. */
export function useTabletFilterToggle() {
  const { filter } = useBrowserFrame()
  // Read once, when the heading is mounted: a page whose filter already has text begins with the
  // field open, so that the text can be seen and cleared. Text that is set later does not open it.
  const [isOpen, setIsOpen] = useState(() => filter.text.text !== '')
  // The text has to be cleared as well as the field hidden, since it belongs to the frame and
  // would go on filtering with no field in sight.
  const closeFilter = () => {
    filter.text.clear()
    setIsOpen(false)
  }
  // The focus node belongs to the frame, so it can be asked for the focus before the field has
  // been rendered.
  const openFilter = () => {
    setIsOpen(true)
    filter.focus.focus()
  }
  // The open state belongs to the component that calls this hook, while the text is shared by the
  // page. A second call on the same page would have a state of its own, and a button and a field
  // could disagree.
  return { isOpen, closeFilter, toggleFilter: isOpen ? closeFilter : openFilter }
}

export interface TabletFilterFieldProps {
  hintText?: string
  /** Going back has ended the search. */
  onBackCleared?: () => void
}

/**
 * Text and focus come from the frame, so removing the field, as the headings do when it closes,
 * does not by itself clear what was typed; `closeFilter` does.
 */
export function TabletFilterField({ hintText, onBackCleared }: TabletFilterFieldProps) {
  const { filter, id } = useBrowserFrame()
  // Renamed, because `filter` is already the frame's filter here.
  const { filter: label } = useS()
  return (
    <SearchEditBox
      automationId={id('filterfield')}
      editingController={filter.text}
      focusNode={filter.focus}
      hintText={hintText ?? label}
      onSubmitted={() => {}}
      onBackCleared={onBackCleared}
    />
  )
}

interface HeadingIconProps {
  icon: IconName
  /**
   * Completed by the frame to the full automation id.
   */
  part: string
  label: string
  /**
   * 48 unless given, with an icon of 24; with another size, such as 44, the icon is 20.
   */
  size?: number
  onTap: () => void
}

/** A large area to hit, with an icon in its middle. */
const HeadingIcon = ({ icon, part, label, size = 48, onTap }: HeadingIconProps) => (
  <InteractiveIcon
    icon={icon}
    size={size === 48 ? 24 : 20}
    automationId={useBrowserFrame().id(part)}
    accessibilityLabel={label}
    onTap={onTap}
    style={{ width: size, height: size }}
  />
)

function useWayBack() {
  const { navigator } = useViewContext()
  // Kept from the first render, so the back button neither appears nor vanishes while the page is
  // on screen. Without a navigator there is nothing to go back to, and no button.
  const [canGoBack] = useState(() => navigator?.canPop ?? false)
  return { canGoBack, goBack: () => void navigator?.maybePop() }
}

/**
 * Passing on an undefined `size` is fine: the default of `HeadingIcon` then applies, which gives
 * 48.
 */
const MoreIcon = ({ onTap, size }: { onTap: () => void; size?: number }) => (
  <HeadingIcon icon="more" part="more" label={useS().more} size={size} onTap={onTap} />
)

/**
 * A title stays on one line: it may shrink to 40 at the least, and what still does not fit ends in
 * an ellipsis.
 */
const Title = ({ children, isLarge }: { children: string; isLarge?: boolean }) => (
  <SerifHeadingText
    headingType={isLarge ? 'heading1' : 'heading2'}
    colorId={colorIds.primaryText}
    wrapText={false}
    shrinkToFit
    minimumFontSize={40}
    overflowType="ellipsis"
    automationId={useBrowserFrame().id('title')}
  >
    {children}
  </SerifHeadingText>
)

export interface TabletBrowserHeadingProps {
  title: string
  subtitle?: string
  menuSection?: ReactNode
  /**
   * Governs both the filter button and the field. If it is false and there is no `menuSection`,
   * the whole row is left out, and `toolbar` with it.
   */
  hasFilterField?: boolean
  /** Beside the title. */
  accessories?: ReactNode
  /** After the filter button. */
  toolbar?: ReactNode
  /**
   * Without a handler there is no menu button.
   */
  onContextMenuPressed?: (() => void) | undefined
  showsSeparator?: boolean
}

/** With a large title. */
export function TabletBrowserHeading({
  title,
  subtitle,
  menuSection,
  hasFilterField = true,
  accessories,
  toolbar,
  onContextMenuPressed,
  showsSeparator,
}: TabletBrowserHeadingProps) {
  const s = useS()
  const { id } = useBrowserFrame()
  const padding = usePagePadding()
  const { canGoBack, goBack } = useWayBack()
  // Called even if `hasFilterField` is false, since hooks must run in every render; its result is
  // then not used.
  const { isOpen, toggleFilter } = useTabletFilterToggle()
  // The View around the back button stays when it is empty. Under `space-between` a single child
  // stands at the start, so without it the menu button would move to the other side.
  return (
    <View style={{ ...padding, paddingTop: 28, paddingBottom: 20 }}>
      <View style={[row, { justifyContent: 'space-between' }]}>
        <View>
          {canGoBack && <HeadingIcon icon="back" part="back" label={s.back} size={44} onTap={goBack} />}
        </View>
        {onContextMenuPressed && <MoreIcon size={44} onTap={onContextMenuPressed} />}
      </View>
      <View style={[row, { alignItems: 'flex-end', gap: 12, paddingVertical: 20 }]}>
        <View style={{ flex: 1, gap: 4 }}>
          <Title isLarge>{title}</Title>
          {subtitle && (
            <BodyText bodyTextType="bodyText1" colorId={colorIds.secondaryText} automationId={id('subtitle')}>
              {subtitle}
            </BodyText>
          )}
        </View>
        {accessories}
      </View>
      {(menuSection || hasFilterField) && (
        <View style={[row, { gap: 16, paddingBottom: 16 }]}>
          <View style={{ flex: 1 }}>{menuSection}</View>
          {hasFilterField && (
            <TabletTouchTarget>
              <TransparentButton sizeCategory="small" automationId={id('filter')} onTap={toggleFilter}>
                <View style={[row, { gap: 8 }]}>
                  <Icon name={filterIcon(isOpen)} size={20} />
                  <BodyText bodyTextType="bodyText2">{s.filter}</BodyText>
                </View>
              </TransparentButton>
            </TabletTouchTarget>
          )}
          {toolbar}
        </View>
      )}
      {hasFilterField && isOpen && (
        <View style={{ paddingBottom: 16 }}>
          <TabletFilterField />
        </View>
      )}
      {showsSeparator && <StandardSeparator type="light" />}
    </View>
  )
}

export type TabletCompactBrowserHeadingProps = Pick<
  TabletBrowserHeadingProps,
  'title' | 'menuSection' | 'toolbar' | 'onContextMenuPressed'
>

/** In one line, where a search takes the title's place. Going back ends that first. */
export function TabletCompactBrowserHeading({
  title,
  menuSection,
  toolbar,
  onContextMenuPressed,
}: TabletCompactBrowserHeadingProps) {
  const s = useS()
  // The first row begins 16 further out than the margin, and the title is set in by 16 again.
  // Without a back button it therefore stands exactly at `start`, above the menu section; with one
  // it stands at `start` + 56, from -16 + 48 for the icon + 8 for the gap + 16.
  const { start, end } = usePageMargins()
  const { canGoBack, goBack } = useWayBack()
  const { isOpen: isSearching, closeFilter, toggleFilter } = useTabletFilterToggle()
  // False keeps the page, true lets it go. `isSearching` is the value of this render and does not
  // change when `closeFilter` runs, so the first step back only ends the search and the next one
  // leaves the page.
  useBackGuard(() => {
    if (isSearching) closeFilter()
    return !isSearching
  })
  // While searching, the back icon is there even on a page that cannot go back, since it closes
  // the search: `toggleFilter` is `closeFilter` at that moment. The search icon is hidden for as
  // long.
  return (
    <View style={{ paddingTop: 8, paddingBottom: 24, gap: 24 }}>
      <View style={[row, { gap: 8, paddingStart: start - 16, paddingEnd: end - 16 }]}>
        {(canGoBack || isSearching) && (
          <HeadingIcon
            icon="back"
            part="back"
            label={isSearching ? s.close : s.back}
            onTap={isSearching ? toggleFilter : goBack}
          />
        )}
        <View style={{ flex: 1 }}>
          {isSearching ? (
            <TabletFilterField hintText={s.search} onBackCleared={closeFilter} />
          ) : (
            <View style={{ paddingStart: 16 }}>
              <Title>{title}</Title>
            </View>
          )}
        </View>
        {!isSearching && <HeadingIcon icon="search" part="search" label={s.search} onTap={toggleFilter} />}
        {onContextMenuPressed && <MoreIcon onTap={onContextMenuPressed} />}
      </View>
      <View style={[row, { gap: 16, paddingStart: start, paddingEnd: end }]}>
        <View style={{ flex: 1 }}>{menuSection}</View>
        {toolbar}
      </View>
    </View>
  )
}

export interface TabletCompactTopRowProps {
  title: string
  /**
   * This row only shows the state in its icon; whoever uses it holds the state and places the
   * field.
   */
  isFilterOpen: boolean
  toggleFilter: () => void
  onContextMenuPressed?: (() => void) | undefined
  playControls?: ReactNode
  /** After the button for going back. */
  spaceAfterBack: number
  /** Before that for the menu. */
  spaceBeforeMore: number
}

/** The title of a page between all that can be done there. */
export function TabletCompactTopRow({
  title,
  isFilterOpen,
  toggleFilter,
  onContextMenuPressed,
  playControls,
  spaceAfterBack,
  spaceBeforeMore,
}: TabletCompactTopRowProps) {
  const s = useS()
  const { canGoBack, goBack } = useWayBack()
  // `spaceAfterBack` counts only when there is a back button; otherwise the title is set in by 16.
  // In the same way, `spaceBeforeMore` has no effect without a menu handler.
  return (
    <View style={[row, { minHeight: 64 }]}>
      {canGoBack && <HeadingIcon icon="back" part="back" label={s.back} onTap={goBack} />}
      <View style={{ flex: 1, paddingStart: canGoBack ? spaceAfterBack : 16 }}>
        <Title>{title}</Title>
      </View>
      {playControls && <View style={{ paddingHorizontal: 16 }}>{playControls}</View>}
      <HeadingIcon icon={filterIcon(isFilterOpen)} part="filter" label={s.filter} onTap={toggleFilter} />
      {onContextMenuPressed && (
        <View style={{ paddingStart: spaceBeforeMore }}>
          <MoreIcon onTap={onContextMenuPressed} />
        </View>
      )}
    </View>
  )
}

// — Beside the titles —

export interface TabletClassicalOnlySwitchProps {
  value: boolean
  onChanged: (value: boolean) => void
}

/**
 * Keeps no state of its own: the caller has to store what `onChanged` reports and pass it back as
 * `value`. The label is given to the switch too, as the text beside it is a separate element.
 */
export function TabletClassicalOnlySwitch({ value, onChanged }: TabletClassicalOnlySwitchProps) {
  const { classicalOnly } = useS()
  return (
    <View style={[row, { height: 44, gap: 8 }]}>
      <BodyText bodyTextType="bodyText1" colorId={colorIds.secondaryText} wrapText={false}>
        {classicalOnly}
      </BodyText>
      <PrimarySwitchButton
        value={value}
        valueChangeHandler={onChanged}
        accessibilityLabel={classicalOnly}
        automationId={useBrowserFrame().id('classical_only')}
      />
    </View>
  )
}

export interface TabletPlayActions {
  play: () => void
  /** Opens the menu of all ways to play; by a long press. */
  more: () => void
  shuffle: () => void
}

/**
 * `play` and `more` share one button, told apart by how long it is pressed; `shuffle` has its own.
 */
export function TabletPlayControls({ play, more, shuffle }: TabletPlayActions) {
  const { id } = useBrowserFrame()
  return (
    <SectionPlayStateControls
      showShuffleButton
      playLabel={useS().playNow}
      playAutomationId={id('playnow')}
      shuffleAutomationId={id('shuffle')}
      onPlay={play}
      onPlayLongPress={more}
      onShuffle={shuffle}
    />
  )
}

export interface TabletSectionMoreButtonProps {
  /**
   * The full id, not a part that the frame completes, so it has to be unique on the page. The text
   * inside adds a suffix: 'x' gives 'x_label'.
   */
  automationId: string
  logName: string
  onTap: () => void
}

/** Opens the rest of a section. */
export function TabletSectionMoreButton({ automationId, logName, onTap }: TabletSectionMoreButtonProps) {
  const { more } = useS()
  return (
    <UiLogPoint itemDescription={logName}>
      <TransparentButton sizeCategory="small" automationId={automationId} onTap={onTap}>
        <Text testID={`${automationId}_label`}>{inCapitals(more)}</Text>
      </TransparentButton>
    </UiLogPoint>
  )
}
