/*
 * Turns a status into a small round sign: a glyph or an exclamation mark on a coloured circle. A
 * delayed failure first shows the waiting ring and becomes the plain failure sign when the grace
 * period is over. The colours come from the theme at each render, so the signs follow the theme
 * they stand in.
 */
import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { DelayedWidget } from '#src/design_system/controls/timed_displays.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { FadeInPresent } from '#src/ui/layout/animated_visibility.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { WaitingStatusIcon } from './onboarding_chrome.tsx'
import type { TarnCoreOperationStatus } from './server_status.ts'

/**
 * In milliseconds, which makes the one minute during which a failure isn't told.
 */
const grace = 60_000

/** A small sign of how something stands. */
export function TarnCoreOperationStatusIcon({ status }: { status: TarnCoreOperationStatus }) {
  switch (status) {
    case 'success':
      return <GlyphInCircle glyph="check" colorId={colorIds.succeeded} />
    case 'warning':
      return (
        <View style={{ paddingEnd: 6 }}>
          <Circle colorId={colorIds.warning}>
            <BodyText bodyTextType="bodyText3" scaleFactor={0.7} colorId={colorIds.surface}>
              !
            </BodyText>
          </Circle>
        </View>
      )
    case 'failure':
      return <GlyphInCircle glyph="close" colorId={colorIds.failed} />
    // After the delay the component draws itself with 'failure', so that both ways end in the same
    // sign. If the status changes before that, this branch is left and the failure isn't shown.
    case 'failureDelayed':
      return (
        <DelayedWidget delay={grace} placeholder={<WaitingStatusIcon />}>
          <FadeInPresent>
            <TarnCoreOperationStatusIcon status="failure" />
          </FadeInPresent>
        </DelayedWidget>
      )
  }
}

/**
 * The glyph is as large as the circle's least size, 12, so the circle fits closely round it.
 */
const GlyphInCircle = ({ glyph, colorId }: { glyph: IconName; colorId: string }) => (
  <Circle colorId={colorId}>
    <Icon name={glyph} size={12} style={{ color: useThemeColor(colorIds.title) }} />
  </Circle>
)

/**
 * The sizes are lower limits: a larger child, such as scaled text, widens the circle instead of
 * being cut off.
 */
const Circle = ({ colorId, children }: { colorId: string; children: ReactNode }) => (
  <View
    style={{
      alignItems: 'center',
      justifyContent: 'center',
      minWidth: 12,
      minHeight: 12,
      borderRadius: '50%',
      backgroundColor: useThemeColor(colorId),
    }}
  >
    {children}
  </View>
)
