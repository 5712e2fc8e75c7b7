import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import { type Side, SwipeRow } from '#toolkit/views/swipe_row.tsx'

export interface HorizontalSwipeableOption {
  /** Of what is seen behind the row. */
  colorId: string
  icon: ReactNode
  /** Only false brings the row back. */
  onConfirm?: () => Promise<boolean | undefined>
  /** The row has gone. */
  onSelect: () => void
}

export interface HorizontalSwipeableOptionContainerProps {
  /** For swipes towards the end; there are none without it. */
  leadingOption?: HorizontalSwipeableOption
  /** For swipes towards the start. */
  trailingOption: HorizontalSwipeableOption
  children: ReactNode
}

/** A row that goes when it is swiped, and does by that what the side stands for. Another item is another React key. */
export function HorizontalSwipeableOptionContainer({
  leadingOption,
  trailingOption,
  children,
}: HorizontalSwipeableOptionContainerProps) {
  const [isDismissed, setIsDismissed] = useState(false)
  if (isDismissed) return null
  const optionFor = (towards: Side) => (towards === 'end' ? leadingOption : trailingOption)
  return (
    <SwipeRow
      towards={leadingOption ? 'both' : 'start'}
      behindStart={leadingOption && <Behind option={leadingOption} side="start" />}
      behindEnd={<Behind option={trailingOption} side="end" />}
      onReach={() => unawaited(phone.haptics.lightImpact(), 'a haptic sign')}
      onSwiped={towards => optionFor(towards)?.onConfirm?.()}
      onDismissed={towards => {
        setIsDismissed(true)
        optionFor(towards)?.onSelect()
      }}
    >
      {children}
    </SwipeRow>
  )
}

const Behind = ({ option, side }: { option: HorizontalSwipeableOption; side: Side }) => (
  <View
    style={{
      flex: 1,
      justifyContent: 'center',
      alignItems: side === 'start' ? 'flex-start' : 'flex-end',
      paddingHorizontal: 24,
      backgroundColor: useThemeColor(option.colorId),
    }}
  >
    {option.icon}
  </View>
)
