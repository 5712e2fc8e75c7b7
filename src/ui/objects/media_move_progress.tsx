/*
 * Shows how far a move of downloaded media has come, in words and as a bar, with a button that
 * stops it. It keeps no progress of its own: the figures are those of the `move` it is given, so
 * the owner must render it again for new ones to appear.
 */
import { FileSize } from '#common/file_size.ts'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { MeasurementBarStack } from '#src/design_system/controls/indicators/measurement_bars.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { MediaMove } from '#src/downloads/storage/media_move.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'

export interface MediaMoveProgressProps {
  /**
   * `stop` is taken off this object and used directly as the tap handler, so it must work without
   * `this`.
   */
  move: MediaMove
  /** Asks the user to leave the application open. */
  showKeepOpenNote?: boolean
}

/** The downloaded music goes to another place on the phone. */
export function MediaMoveProgress({
  move: { name, done, total, stop },
  showKeepOpenNote = false,
}: MediaMoveProgressProps) {
  const s = useS()
  // Also the bar's accessibility label, so both say the same.
  const progress = s.movingToProgress(name, FileSize.getReadableSize(done), FileSize.getReadableSize(total))
  // The bar gets a fraction: 50 of 200 gives 0.25. A `total` of 0 gives 0, since 0 / 0 would be
  // NaN.
  return (
    <View>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
        <BodyText bodyTextType="bodyText3" style={{ flex: 1 }}>
          {progress}
        </BodyText>
        <TransparentButton automationId="media_move_stop" onTap={stop}>
          <BodyText bodyTextType="bodyText2" highlightValue colorId={colorIds.action}>
            {s.stop}
          </BodyText>
        </TransparentButton>
      </View>
      <MeasurementBarStack
        sizeCategory="small"
        accessibilityLabel={progress}
        backgroundColorId={colorIds.tint}
        entries={[{ value: total > 0 ? done / total : 0, colorId: colorIds.accent, animatesFromZero: false }]}
      />
      {showKeepOpenNote && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.tertiaryText} style={{ paddingTop: 6 }}>
          {s.moveNeedsLumoOpen}
        </BodyText>
      )}
    </View>
  )
}
