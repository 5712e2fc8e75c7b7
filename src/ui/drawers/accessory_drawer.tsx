import type { ReactNode } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { DrawerMenu } from '#src/design_system/controls/menus/drawer_menus.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import {
  type PageFrameTimingTargetChangeOperation,
  PageFrameTimingTargetChangeNotification as TimingChange,
} from '#src/ui/performance/page_frame_timing_target.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { SafeArea, useInsets } from '#toolkit/views/safe_area.tsx'
import { FeatureSettingsPageBackgroundContainer } from './feature_settings.tsx'

interface Look {
  headerStartPadding: number
  /** Between the close button and the header. */
  headerGap: number
  /** In place of the usual picture. */
  closeIcon?: IconName
  closeIconColorId: string
  closeIconSize: number
  closeAutomationId: string
}

const plain: Look = {
  headerStartPadding: 24,
  headerGap: 7,
  closeIconColorId: colorIds.objectIcon,
  closeIconSize: 28,
  closeAutomationId: 'drawer_close',
}
const ofSoundSettings: Look = {
  ...plain,
  headerStartPadding: 16,
  headerGap: 0,
  closeIconColorId: colorIds.tertiaryText,
  closeAutomationId: 'dsp_drawer_close',
}
const looks = {
  plain,
  soundSettings: ofSoundSettings,
  /** As wide as a wide screen. */
  fullSoundSettings: { ...ofSoundSettings, headerGap: 9, closeIconSize: 39 },
  nowPlaying: { ...plain, closeIcon: 'close', closeIconSize: 36 },
  /** It can be put down, and taken up again. */
  player: {
    ...plain,
    headerGap: 24,
    closeIcon: 'expand',
    closeIconColorId: colorIds.primaryText,
    closeIconSize: 30,
  },
} satisfies Record<string, Look>

export interface AccessoryDrawerOptions {
  /** Names the drawer where input is logged. */
  drawerName: string
  /** Beside the close button. */
  header: ReactNode
  /** It takes all the room that there is unless it stands at the end. */
  headerAlignment?: 'stretch' | 'flex-end'
  useHeaderSeparator?: boolean
  appBarHeight?: number
  /** A part of the height that there is; all of it unless told otherwise. */
  initialHeightFraction?: number
  /** It closes when it is dragged below. */
  minHeightFraction?: number
  look?: keyof typeof looks
  closeAutomationId?: string
  /** Goes around everything, in place of what the look has there. */
  background?: (content: ReactNode) => ReactNode
  /** The content ends above the keyboard. */
  avoidsKeyboard?: boolean
  /** May be a scroll view; dragging it moves the drawer while it can't scroll. */
  children: ReactNode
}

const asFraction = (value: number) => Math.min(1, Math.max(0, value))

/** Shows more about something over the page, in a drawer that can be dragged up to the whole height. */
export class AccessoryDrawer {
  readonly #options: AccessoryDrawerOptions

  constructor(options: AccessoryDrawerOptions) {
    this.#options = options
  }

  /** Settles when the drawer is closed, in whatever way. */
  async show(context: ViewContext): Promise<void> {
    const { initialHeightFraction = 1, minHeightFraction = 0, look } = this.#options
    const time = (operation: PageFrameTimingTargetChangeOperation) =>
      context.notify(new TimingChange(operation))
    const first = asFraction(initialHeightFraction)
    const drawer = new DrawerMenu(
      route => <Scaffold {...this.#options} isBelowStatusBar={first < 1} close={() => route.close()} />,
      {
        initialHeightFraction: first,
        minHeightFraction: asFraction(minHeightFraction),
        fillsScreen: look === 'fullSoundSettings',
        staysBelowStatusBar: first < 1,
      },
    )
    time('pauseCurrent')
    try {
      await drawer.show(context)
    } finally {
      time('resumeCurrent')
    }
  }
}

const backgroundOf =
  (look: keyof typeof looks) =>
  (content: ReactNode): ReactNode =>
    look === 'plain' ? (
      content
    ) : (
      <FeatureSettingsPageBackgroundContainer>{content}</FeatureSettingsPageBackgroundContainer>
    )

function Scaffold({
  drawerName,
  header,
  headerAlignment = 'stretch',
  useHeaderSeparator = false,
  appBarHeight = 46,
  look = 'plain',
  closeAutomationId = looks[look].closeAutomationId,
  background = backgroundOf(look),
  avoidsKeyboard = false,
  isBelowStatusBar,
  close,
  children,
}: AccessoryDrawerOptions & { isBelowStatusBar: boolean; close: () => void }) {
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  const { top } = useInsets()
  const keyboardInset = useWindow()?.keyboardInset ?? 0
  const {
    headerStartPadding,
    headerGap,
    closeIcon,
    closeIconColorId,
    closeIconSize: size,
  }: Look = looks[look]
  const color = useThemeColor(closeIconColorId)
  const content = (
    <View
      style={{
        flex: 1,
        paddingTop: isBelowStatusBar ? 0 : top,
        paddingHorizontal: look === 'fullSoundSettings' ? pageMargin - 16 : 0,
        paddingBottom: avoidsKeyboard ? keyboardInset : 0,
      }}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', minHeight: appBarHeight, paddingEnd: 16 }}>
        <UiLogPoint itemDescription="Drawer close icon">
          <InteractiveIcon
            iconWidget={
              closeIcon ? (
                <Icon name={closeIcon} size={size} style={{ color }} />
              ) : (
                <TarnImage image="closeIcon" style={{ width: size, height: size, color }} />
              )
            }
            hitAreaPadding={{ paddingStart: headerStartPadding, paddingEnd: headerGap, paddingVertical: 8 }}
            accessibilityLabel={s.close}
            automationId={closeAutomationId}
            onTap={close}
            style={{ marginStart: -5 }}
          />
        </UiLogPoint>
        <View style={{ flex: 1, alignItems: headerAlignment }}>{header}</View>
      </View>
      {useHeaderSeparator && (
        <StandardSeparator colorId={colorIds.flatSliderDisabledThumb} style={{ marginTop: 5.5 }} />
      )}
      <SafeArea sides={['bottom']} style={{ flex: 1, overflow: 'hidden' }}>
        {children}
      </SafeArea>
    </View>
  )
  return <UiLogPoint pageName={drawerName}>{background(content)}</UiLogPoint>
}
