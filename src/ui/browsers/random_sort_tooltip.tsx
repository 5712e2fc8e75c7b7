/*
 * Wraps its children in a balloon that shows after half a second as long as a preference of the
 * album browser asks for it. A touch on the children or closing the balloon turns that preference
 * off for good, and code elsewhere can do the same without a balloon.
 */
import { type ReactNode, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  BalloonTooltipController,
  BaseBalloonTooltip,
  defaultTooltipForegroundColorId,
} from '#src/ui/tooltips/balloon_tooltip.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TouchArea } from '#toolkit/views/touch_area.ts'

/** Whoever has sorted albums, by a finger or by keys, has seen what there is. */
export function forgetRandomSortTooltip(): void {
  di.get(PreferencesManager).albumBrowserPreferences.showRandomSortTooltip = false
}

/** Tells of the random order of albums, until somebody has seen the sort menu once. */
export function RandomSortTooltip({ children }: { children?: ReactNode }) {
  // Made by the initializer, so that every render has the same controller and `hide` reaches the
  // balloon that is open.
  const [controller] = useState(() => new BalloonTooltipController())
  // The preference goes first, so `shouldShow` already says no when the balloon hides. Running
  // this twice does no harm.
  const dismiss = () => {
    forgetRandomSortTooltip()
    controller.hide()
  }
  return (
    <BaseBalloonTooltip
      delay={500}
      content={() => <Hint />}
      shouldShow={() => di.get(PreferencesManager).albumBrowserPreferences.showRandomSortTooltip}
      controller={controller}
      onClose={dismiss}
    >
      <TouchArea onTouchDown={dismiss}>{children}</TouchArea>
    </BaseBalloonTooltip>
  )
}

function Hint() {
  const s = useS()
  return (
    <View style={{ gap: 2 }}>
      <BodyText bodyTextType="bodyText2" highlightValue colorId={defaultTooltipForegroundColorId}>
        {s.randomSortTooltipTitle}
      </BodyText>
      <BodyText bodyTextType="bodyText2" colorId={defaultTooltipForegroundColorId}>
        {s.randomSortTooltipBody}
      </BodyText>
    </View>
  )
}
