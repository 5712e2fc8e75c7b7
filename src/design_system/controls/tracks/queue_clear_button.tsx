import { useRef } from 'react'
import { clock } from '#common/clock.ts'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { derivedAutomationId } from '../automation_id.tsx'
import { TransparentButton } from '../buttons/buttons.tsx'
import { BodyText } from '../texts/styled_text.tsx'

/** Milliseconds in which a second tap still means what the button said before the first one. */
const doubleTap = 500

export interface ClearButtonStyle {
  /** Bold and dark, for a ground in the colours of a cover. */
  highlight: boolean
  /** Moves what is in it so far from where reading begins. */
  offsetX: number
  horizontalPadding: number
  minHeight?: number
}

export interface ClearButtonProps {
  hasCurrentItem: boolean
  currentTrackIndex?: number
  queueLength: number
  /** Told whether only what is still to come goes. */
  onClear: (onlyUpcoming: boolean) => void
  automationId: string
  look: ClearButtonStyle
}

/** Empties the play queue: of what comes after the current track, or of everything where nothing does. */
export function ClearButton({
  hasCurrentItem,
  currentTrackIndex,
  queueLength,
  onClear,
  automationId,
  look: { highlight, offsetX, horizontalPadding, minHeight = 0 },
}: ClearButtonProps) {
  const s = useS()
  const clearedAt = useRef(Number.NEGATIVE_INFINITY)
  const strongColor = useThemeColor(colorIds.primaryText)
  const upcoming = hasCurrentItem && currentTrackIndex !== undefined ? queueLength - currentTrackIndex - 1 : 0
  const clear = () => {
    if (clock.elapsed() - clearedAt.current < doubleTap) return
    clearedAt.current = clock.elapsed()
    onClear(upcoming > 0)
  }
  return (
    <UiLogPoint itemDescription="Clear button">
      <TransparentButton
        automationId={automationId}
        enabledState={queueLength > 0 ? 'enabled' : 'disabled'}
        buttonStyle={{ minimumSize: { minHeight } }}
        onTap={clear}
      >
        <View
          style={{
            flexDirection: 'row',
            alignItems: 'center',
            paddingHorizontal: horizontalPadding,
            position: 'relative',
            start: offsetX,
            color: highlight ? strongColor : undefined,
          }}
        >
          <Icon name="remove" size={30} />
          <BodyText
            bodyTextType="bodyText2"
            highlightValue={highlight}
            color="currentColor"
            automationId={derivedAutomationId(automationId, 'label')}
            // In some languages it is long, and the title beside it matters more.
            style={{ maxWidth: 120 }}
          >
            {upcoming > 0 ? s.clearUpcoming : s.clearAll}
          </BodyText>
        </View>
      </TransparentButton>
    </UiLogPoint>
  )
}
