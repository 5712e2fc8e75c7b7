import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ReorderArea, ReorderHandle, ReorderItem } from '#toolkit/views/reorder.tsx'

export interface DragHandleProps {
  isEnabled?: boolean
  /** Leaves its place empty while the row can't be moved. */
  hidesWhenDisabled?: boolean
  automationId?: string
}

/** By it a row is dragged to another place. */
export function DragHandle({ isEnabled = true, hidesWhenDisabled = false, automationId }: DragHandleProps) {
  const color = useThemeColor(isEnabled ? colorIds.accent : colorIds.accentDisabled)
  return (
    <ReorderHandle testID={automationId} disabled={!isEnabled} style={{ width: 28, height: 28 }}>
      {(isEnabled || !hidesWhenDisabled) && <Icon name="dragHandle" size={28} style={{ color }} />}
    </ReorderHandle>
  )
}

export interface ReorderableOptionListProps {
  /** A name for each row, which goes with it to other places. If others change the order, a row that is being dragged goes back. */
  order: readonly string[]
  /** A row with a `DragHandle`. */
  itemBuilder: (index: number) => ReactNode
  /** How high each is, where that is known. */
  itemExtent?: number
  /** Of the row that is dragged: that of dialogs unless told otherwise. */
  draggedColorId?: string | undefined
  /** `to` is a place between rows, counted while the row is still at `from`. */
  onReorder: (from: number, to: number) => void
}

/** `to` is a place between items, counted while the moved one is still at `from`. */
export function movedItem<T>(items: readonly T[], from: number, to: number): T[] {
  const others = items.toSpliced(from, 1)
  return others.toSpliced(to > from ? to - 1 : to, 0, items[from]!)
}

/** Options in an order that people choose. It stands in a scroll view, which scrolls on while a row is dragged. */
export function ReorderableOptionList({
  order,
  itemBuilder,
  itemExtent,
  draggedColorId = colorIds.dialogSurface,
  onReorder,
}: ReorderableOptionListProps) {
  const area = useRef<TreeElement>(null)
  const names = useMemo(() => order.join('\n'), [order])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new order counts
  useLayoutEffect(() => area.current?.command('cancel'), [names])
  const backgroundColor = useThemeColor(draggedColorId)
  const boxShadow = `0 2px 12px ${useThemeColor(colorIds.shadow)}`
  return (
    <ReorderArea
      ref={area}
      order={order}
      onReorder={onReorder}
      liftedStyle={{ backgroundColor, boxShadow, borderRadius: 8 }}
    >
      <LazyList
        count={order.length}
        rowExtent={itemExtent}
        render={index => (
          <ReorderItem key={order[index]} name={order[index]!} index={index}>
            {itemBuilder(index)}
          </ReorderItem>
        )}
      />
    </ReorderArea>
  )
}

export interface ReorderableOptionItemProps {
  /** A text also names the switch. */
  title: ReactNode
  /** Of the switch, where the title isn't a text. */
  accessibilityLabel?: string
  /** Below the title, while the option is on. */
  body?: ReactNode
  isOn: boolean
  /** Whether it can be switched. */
  allowModification?: boolean
  dragEnabled?: boolean
  onToggle: (isOn: boolean) => void
  automationId: string
}

/** An option that can be dragged, and switched on and off. */
export function ReorderableOptionItem({
  title,
  accessibilityLabel,
  body,
  isOn,
  allowModification = true,
  dragEnabled,
  onToggle,
  automationId,
}: ReorderableOptionItemProps) {
  const [showsBody, setShowsBody] = useState(isOn)
  const isText = typeof title === 'string'
  return (
    <View testID={automationId} style={{ paddingHorizontal: 16, paddingBottom: 16 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <DragHandle isEnabled={dragEnabled} />
        <View testID={derivedAutomationId(automationId, 'title')} style={{ flex: 1 }}>
          {isText ? <BodyText bodyTextType="bodyText1">{title}</BodyText> : title}
        </View>
        <PrimarySwitchButton
          value={isOn}
          accessibilityLabel={isText ? title : accessibilityLabel}
          enabledState={allowModification ? 'enabled' : 'disabled'}
          valueChangeHandler={value => {
            setShowsBody(value)
            onToggle(value)
          }}
          automationId={derivedAutomationId(automationId, 'toggle')}
        />
      </View>
      {body && <AnimatedVisibility visible={showsBody}>{body}</AnimatedVisibility>}
    </View>
  )
}
