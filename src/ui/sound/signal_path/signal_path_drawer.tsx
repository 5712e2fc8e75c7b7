/*
 * Opens a drawer that lists the stages the sound goes through, one row per element of the play
 * queue's current signal path. A wide layout gets a dialog-like drawer and a narrow one an
 * accessory drawer, but both hold the same header and the same list. The header takes its quality
 * from `useSignalPathQuality`, which holds back clipping, while the list reads the path straight
 * from the queue, so the two can change at different moments. The list also decides when the
 * drawer ends: it leaves the route once there is neither a path nor loading.
 */
import { useEffect, useRef } from 'react'
import { unawaited } from '#common/failures.ts'
import type { JsonObject } from '#common/json_records.ts'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { isWideIn } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { SignalPathElementFrame } from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayValueTranslators } from '#src/library/display/general_display_formatters.ts'
import { LoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import { useTabletLayoutsEnabled } from '#src/ui/layout/use_bit.ts'
import { PlayingCoverGradient } from '#src/ui/play_state/now_playing_image_palette.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useSelectedPreset } from '#src/ui/sound/drawers/dsp_preset_change_builder.tsx'
import { DspPresetIconImage } from '#src/ui/sound/drawers/dsp_preset_icon_image.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { SignalPathDescriptionPopup } from './signal_path_description_popup.tsx'
import {
  connectionTypeOf,
  elementDescription,
  elementSubtitle,
  elementTitle,
  iconKeyOf,
  qualityFromQualityValue,
} from './signal_path_elements.ts'
import { SignalPathIcon } from './signal_path_icon.tsx'
import { useSignalPathQuality } from './signal_path_quality.ts'

const drawerName = 'Signal Path Drawer'

/** Shows what happens to the sound of the playing track between its source and the output, for as long as one plays. */
export const SignalPathDrawer = {
  show(context: ViewContext): void {
    // The width is looked at once per call, so an open drawer keeps its kind even if the window is
    // resized.
    const drawer = isWideIn(context)
      ? new PrimaryDrawer(() => <WideContent />, {
          presentsAsDialogWhenWide: true,
          useWideSheetCloseButton: true,
          closeButtonAutomationId: 'drawer_close',
        })
      : new AccessoryDrawer({
          drawerName,
          header: <Header />,
          appBarHeight: 72,
          look: 'nowPlaying',
          background: content => <PlayingCoverGradient>{content}</PlayingCoverGradient>,
          children: <Path />,
        })
    unawaited(drawer.show(context), 'the signal path')
  },
}

/**
 * The accessory drawer is handed the header and the log name as options. The wide drawer gets
 * nothing but this content, so the log point, the header and the padding are supplied here.
 */
const WideContent = () => (
  <UiLogPoint pageName={drawerName}>
    <View style={{ flexShrink: 1, paddingHorizontal: 8, paddingVertical: 24, gap: 16 }}>
      <View style={{ paddingHorizontal: 16 }}>
        <Header />
      </View>
      <Path />
    </View>
  </UiLogPoint>
)

function Header() {
  const context = useViewContext()
  const s = useS()
  const isTouched = useTabletLayoutsEnabled()
  // Without outlasting pauses, the quality becomes undefined as soon as the queue's state is
  // anything but `playing`, and the title and hint go with it.
  const { quality } = useSignalPathQuality(context, { outlastsPauses: false })
  const name = quality && GeneralDisplayValueTranslators.signalPathStringFromQuality(context, quality)
  // The minimum height keeps the header's place while it has no name. The name is also the key, so
  // another quality is a new child for the switcher to fade to.
  return (
    <View ref={context.ref} style={{ minHeight: 48 }}>
      <CrossFadeSwitcher rate="slow" alignment="centerStart">
        {name !== undefined && (
          <View key={name} testID="signal_path_title">
            <SerifHeadingText headingType="heading4">{name}</SerifHeadingText>
            <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
              {isTouched ? s.tapOnAnyStageOfThePathToLearnMore : s.clickOnAnyStageOfThePathToLearnMore}
            </BodyText>
          </View>
        )}
      </CrossFadeSwitcher>
    </View>
  )
}

/** Closes its drawer when nothing plays any more. */
function Path() {
  const context = useViewContext()
  const path = usePlayer(({ playQueue }) => playQueue.currentSignalPath)
  const isLoading = usePlayer(({ playQueue }) => playQueue.state === 'loading')
  // A missing path alone is not the end: while the queue is loading, the drawer stays open and
  // shows the loading indicator instead of rows.
  const isOver = !path && !isLoading
  // Leaving changes the navigation, so it waits for an effect instead of happening during render.
  useEffect(() => {
    // An explanation may lie over it.
    if (isOver) context.route?.leave()
  }, [context, isOver])
  // Counts path objects by identity, not by content. Path A has number 0, a gap without a path
  // makes it 1, and path B then gets 2.
  const edition = useRef({ path, number: 0 })
  // Updated during render so that the new path is drawn under its new key at once. The new key
  // remounts the whole list, which is why the rows can use their index as key.
  if (edition.current.path !== path) edition.current = { path, number: edition.current.number + 1 }
  return (
    <ScrollView ref={context.ref} testID="signal_path_scroll" style={{ flexShrink: 1 }}>
      <AnimatedContentSwapper alignment="fill">
        {path ? (
          <View key={edition.current.number} style={{ paddingHorizontal: 16, paddingBottom: 16 }}>
            {path.map((element, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: another path has other rows
              <Row key={place} element={element} />
            ))}
          </View>
        ) : (
          isLoading && <LoadingIndicator key="loading" indicatorType="shortInline" isVisible />
        )}
      </AnimatedContentSwapper>
    </ScrollView>
  )
}

function Row({ element }: { element: JsonObject }) {
  const context = useViewContext()
  const core = useCore()
  const color = useThemeColor(colorIds.title)
  // Needed just for the `preset` icon, but hooks have to run in the same order on every render, so
  // each row asks for it.
  const preset = useSelectedPreset(core)
  const title = elementTitle(context, element)
  const iconKey = iconKeyOf(element)
  const usualOutput = <SignalPathIcon iconKey="volumeHigh" color={color} />
  // `preset` shows the image of the selected DSP preset, with the loudspeaker as fallback. An
  // undefined key passes through and leaves the frame without an icon.
  const icon =
    iconKey === 'preset' ? (
      <DspPresetIconImage icon={preset?.icon ?? 'custom'} fallback={usualOutput} />
    ) : (
      iconKey && <SignalPathIcon iconKey={iconKey} color={color} />
    )
  return (
    <SignalPathDescriptionPopup
      title={title}
      description={elementDescription(context, element, core)}
      automationId="signal_path_row"
    >
      <SignalPathElementFrame
        connectionType={connectionTypeOf(element)}
        quality={qualityFromQualityValue(element['quality'])}
        titleText={
          <BodyText bodyTextType="bodyText2" highlightValue>
            {title}
          </BodyText>
        }
        detailText={
          <BodyText
            bodyTextType="bodyText3"
            colorId={colorIds.secondaryText}
            maxTextLines={1}
            overflowType="ellipsis"
          >
            {elementSubtitle(context, element, core)}
          </BodyText>
        }
        icon={icon}
      />
    </SignalPathDescriptionPopup>
  )
}
