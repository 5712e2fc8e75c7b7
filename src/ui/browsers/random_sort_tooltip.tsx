import { type ReactNode, useEffect, useMemo } from 'react'
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { InteractiveIcon } from '#src/design_system/controls/interactive_icon.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Balloon } from '#toolkit/views/balloon.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TouchArea } from '#toolkit/views/touch_area.ts'

/** Tells of the random order of albums, until somebody has seen the sort menu once. */
export function RandomSortTooltip({ children }: { children?: ReactNode }) {
  const context = useViewContext()
  const backgroundColor = useThemeColor(colorIds.action) ?? '#ffffff'
  const { albumBrowserPreferences: stored } = di.get(PreferencesManager)
  const balloon = useMemo(() => {
    const dismiss = () => {
      stored.showRandomSortTooltip = false
      made.close()
    }
    const made: Balloon = new Balloon({
      build: () => <Hint onClose={dismiss} />,
      style: { borderRadius: 4, backgroundColor, boxShadow: '0 0 8px 2px #00000040' },
      arrow: { color: backgroundColor, length: 7, width: 12, distance: 10 },
    })
    return { dismiss, made }
  }, [stored, backgroundColor])
  useEffect(() => {
    const { made } = balloon
    const timer = clock.after(500, () => {
      if (stored.showRandomSortTooltip && context.route?.isCurrent) made.open(context)
    })
    return () => {
      timer.cancel()
      made.close()
    }
  }, [balloon, context, stored])
  return (
    <TouchArea ref={context.ref} onTouchDown={balloon.dismiss}>
      {children}
    </TouchArea>
  )
}

function Hint({ onClose }: { onClose: () => void }) {
  const s = useS()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'flex-start' }}>
      <View style={{ paddingVertical: 12, paddingStart: 12, gap: 2 }}>
        <BodyText bodyTextType="bodyText2" highlightValue color="#ffffff">
          {s.randomSortTooltipTitle}
        </BodyText>
        <BodyText bodyTextType="bodyText2" color="#ffffff">
          {s.randomSortTooltipBody}
        </BodyText>
      </View>
      <InteractiveIcon
        icon={61718}
        size={20}
        hitAreaPadding={{ padding: 8 }}
        defaultColorId={colorIds.white}
        automationId="random_sort_tooltip_close"
        accessibilityLabel={s.close}
        onTap={onClose}
      />
    </View>
  )
}
