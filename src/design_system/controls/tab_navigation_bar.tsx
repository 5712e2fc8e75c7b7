import { type ReactNode, useEffect, useRef } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { Color, Style, StyleProp } from '#toolkit/views/style.ts'
import { reportInput } from '../log_points/ui_log_point.tsx'
import { styleIds } from '../themes/style_families.ts'
import { useTheme, useThemeColor, useThemeMotion } from '../themes/theme.tsx'

/** Which tab is selected. Bars, pages and whoever else follows or moves it share one. */
export class TabController extends ValueNotifier<number> {}

/** For the bars below that are given no controller of their own. */
export const tabControllerKey = inheritedKey<TabController>('tab controller')

export type TabNavigationBarType = 'heading' | 'standard'

export interface TabNavigationBarProps {
  titles: readonly string[]
  /** One view for each tab; texts of the titles unless told otherwise. */
  tabs?: readonly ReactNode[]
  controller?: TabController
  onTabSelected?: (index: number) => void
  selectedLabelColorId?: string
  unselectedLabelColorId?: string
  type: TabNavigationBarType
  /** Those of the tabs. */
  automationIds?: readonly (string | undefined)[]
  /** The first title stands where the bar would start; the room that a tab has around it lies before that. */
  alignsTitle?: boolean
  style?: StyleProp
}

/** Text tabs in a row, the selected one underlined. Where they don't fit they scroll, and the selected one is in sight. */
export function TabNavigationBar({
  titles,
  tabs = titles.map(title => <Text key={title}>{title}</Text>),
  type,
  onTabSelected,
  automationIds,
  alignsTitle = false,
  style,
  ...props
}: TabNavigationBarProps) {
  const context = useViewContext()
  const inherited = useInherited(tabControllerKey)
  const own = useRef({
    controller: new TabController(0),
    bar: new ScrollHandle(),
    widths: [] as number[],
    isPlaced: false,
  }).current
  const controller = props.controller ?? inherited ?? own.controller
  useListenable(controller)
  const theme = useTheme()
  const spec = theme?.themeSpecWithIdentifier(
    'navigationBar',
    type === 'heading' ? styleIds.navigationBar.header : styleIds.navigationBar.standard,
  )
  const selectedColor = useThemeColor(props.selectedLabelColorId)
  const unselectedColor = useThemeColor(props.unselectedLabelColorId)
  const motion = useThemeMotion('generalWidgetStateTransition')
  const selected = controller.value
  const reveal = (duration?: number) => {
    const { bar, widths } = own
    const { window = 0, offset = 0 } = bar.position ?? {}
    const start = widths.slice(0, selected).reduce((sum, width) => sum + width, 0)
    const target = Math.max(0, start + (widths[selected] ?? 0) / 2 - window / 2)
    if (window > 0 && target !== offset) void bar.animateTo(target, { duration })
  }
  const isLaidOut = () => own.bar.position?.window && Object.keys(own.widths).length >= tabs.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another tab moves the bar
  useEffect(() => {
    own.isPlaced &&= Boolean(isLaidOut())
    if (own.isPlaced) reveal(300)
  }, [selected])
  /** The tab to begin with is in sight from the start, also one that comes later than others. */
  const place = () => {
    if (own.isPlaced || !isLaidOut()) return
    own.isPlaced = true
    reveal()
  }
  useEffect(() => {
    if (own.isPlaced) return
    own.bar.addListener(place)
    return () => own.bar.removeListener(place)
  })
  const select = (index: number) => {
    controller.value = index
    if (!onTabSelected) return
    const title = titles[index]
    reportInput(context, 'tab tapped', title === undefined ? `${index}` : `${index}: ${title}`)
    onTabSelected(index)
  }
  const underline = underlineTabIndicatorDecoration(
    spec?.underlineWidth ?? 0,
    spec?.underlineThickness ?? 0,
    spec?.underlineColor ?? '#7f7f7f',
  )
  return (
    <ScrollView
      ref={context.ref}
      horizontal
      handle={own.bar}
      accessibilityRole="tablist"
      style={[
        {
          width: 'fit-content',
          maxWidth: '100%',
          marginStart: alignsTitle ? -(spec?.labelPadding.paddingStart ?? 0) : 0,
        },
        style,
      ]}
    >
      {tabs.map((tab, index) => {
        const isSelected = index === selected
        const label = (isSelected ? spec?.selectedLabelTextStyle : spec?.unselectedLabelTextStyle)?.style
        const color = (isSelected ? selectedColor : unselectedColor) ?? label?.color
        return (
          <Pressable
            // biome-ignore lint/suspicious/noArrayIndexKey: a tab is its place
            key={index}
            testID={automationIds?.[index]}
            accessibilityRole="tab"
            accessibilityState={{ selected: isSelected }}
            onLayout={({ width }) => {
              own.widths[index] = width
              place()
            }}
            onPress={() => select(index)}
            motion={motion}
            style={[spec?.labelPadding, label, { color }]}
          >
            {tab}
            <View
              motion={motion}
              style={[
                underline,
                { opacity: isSelected ? 1 : 0, transform: [{ scaleX: isSelected ? 1 : 0 }] },
              ]}
            />
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

/** The line under the selected tab, as the style of a view inside it: centred, and never wider than the tab. */
const underlineTabIndicatorDecoration = (width: number, thickness: number, color: Color): Style => ({
  position: 'absolute',
  bottom: 0,
  start: 0,
  end: 0,
  marginHorizontal: 'auto',
  width,
  maxWidth: '100%',
  height: thickness,
  backgroundColor: color,
})
