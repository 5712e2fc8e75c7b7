/*
 * Shows the queue and the radio bar in a rounded panel on the tablet's player page, coloured after
 * the playing cover. The panel's colour is worked out first and used twice: as the background, and
 * as the base for the highlight of the playing row, which reaches the list through a theme laid
 * around header and list. The radio bar lies outside that theme and keeps the surrounding one. The
 * close button and an emptied queue both close the panel through one shared visibility value.
 */
import { type ReactNode, useMemo } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import {
  ThemeDefinitionContainer,
  useTheme,
  useThemeColor,
  useThemeSpec,
} from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { preferredColorOf } from '#src/ui/backgrounds/selected_image_palette_colors.ts'
import { TarnRadioBar } from '#src/ui/now_playing/radio/radio_bar.tsx'
import { useNowPlayingImagePalette } from '#src/ui/play_state/now_playing_image_palette.tsx'
import { View } from '#toolkit/views/basic.ts'
import { OpensOutside } from '#toolkit/views/carried.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { NowPlayingDrawerHeader } from './queue_drawer.tsx'
import { NowPlayingQueuePlayQueueInterface } from './queue_view.tsx'
import { currentRowHighlightFor, panelColorFor, TabletQueueTheme } from './tablet_queue_theme.ts'
import { useTabletQueue } from './tablet_queue_visibility.tsx'

/** Of the panels on the player's page. */
function useTabletPanelColor(): Color {
  // There may be no palette; the missing value is then passed on in place of a colour, and the
  // fallback below is there for such cases.
  const palette = useNowPlayingImagePalette()
  const isLight = useTheme()?.brightnessBias === 'light'
  // A light theme takes the stronger wash, 0.85 against 0.7, and a light fallback in place of a
  // dark one. The two colour hooks inside the argument run at each render in the same order, as
  // hooks must, so they cannot be moved behind a condition.
  return panelColorFor({
    paletteColor: palette && preferredColorOf(palette),
    firstWash: useThemeColor(colorIds.lightWash),
    wash: useThemeColor(colorIds.denseWash),
    washOpacity: isLight ? 0.85 : 0.7,
    fallback: isLight ? '#e5eaf3' : '#21262e',
  })
}

/** The play queue and the radio on the player's page of tablets. */
export function TabletQueuePanel() {
  const s = useS()
  const backgroundColor = useTabletPanelColor()
  const queue = useTabletQueue()
  // Without a visibility value around the panel this does nothing. Given to the header as onClose,
  // it also takes the place of popping routes, so emptying the queue hides the panel and leaves
  // the routes alone.
  const close = () => {
    if (queue) queue.value = false
  }
  // The hook for the separator's colour is called by this component, so it reads the theme around
  // the panel and not the one that QueueTheme sets up inside.
  return (
    <UiLogPoint pageName="Now Playing Tablet Queue">
      <View testID="tablet_queue" style={{ flex: 1, borderRadius: 12, overflow: 'hidden', backgroundColor }}>
        <QueueTheme background={backgroundColor}>
          <View
            style={{
              flexDirection: 'row',
              alignItems: 'center',
              gap: 6,
              paddingStart: 10,
              paddingTop: 10,
              paddingEnd: 8,
              paddingBottom: 6,
            }}
          >
            <InteractiveIcon
              icon="close"
              size={36}
              hitAreaPadding={{ padding: 6 }}
              defaultColorId={colorIds.objectIcon}
              automationId="queue_close"
              accessibilityLabel={s.close}
              onTap={close}
            />
            <View style={{ flex: 1 }}>
              <NowPlayingDrawerHeader
                onClose={close}
                clearButton={{ highlight: false, offsetX: 0, horizontalPadding: 12, minHeight: 44 }}
              />
            </View>
          </View>
          <View style={{ flex: 1, marginBottom: 8 }}>
            <NowPlayingQueuePlayQueueInterface rowStyle="tablet" />
          </View>
        </QueueTheme>
        <View style={{ height: 1, backgroundColor: useThemeColor(colorIds.disabledOutline) }} />
        <TarnRadioBar size="tablet" />
      </View>
    </UiLogPoint>
  )
}

/**
 * background must be the colour the panel is painted with, since the highlight is derived from it
 * and has to suit it.
 */
function QueueTheme({ background, children }: { background: Color; children: ReactNode }) {
  const ancestor = useTheme()
  // Read from the theme above, not from the one provided below, so the new theme builds on the
  // standard row and not on its own result.
  const standardRow = useThemeSpec('queueTrackDetails', styleIds.queueTrackDetails.standard)
  const highlight = currentRowHighlightFor(background)
  // A new theme object would render whatever reads the theme again, so one is kept until the
  // ancestor, the standard row or the highlight changes. A new cover that leads to the same
  // highlight thus keeps the old theme.
  const theme = useMemo(
    () => new TabletQueueTheme(ancestor, standardRow, highlight),
    [ancestor, standardRow, highlight],
  )
  return (
    <OpensOutside>
      <ThemeDefinitionContainer theme={theme}>{children}</ThemeDefinitionContainer>
    </OpensOutside>
  )
}
