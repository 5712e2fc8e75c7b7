/*
 * Renders the status card of the smart downloads settings in one of two forms. While they are on,
 * it holds the pause control with a status text, two hints and a summary of what has been
 * downloaded; while they are off, an introduction with a button to switch them on. One hook
 * decides between the forms, and the width of the screen decides wording and layout within them.
 * The button hands the change to the action handler, and the card swaps its contents when the
 * hook's answer changes.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { AutomationIdAnchor } from '#src/design_system/controls/automation_id.tsx'
import { ButtonLabel, PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { SmartDownloadState } from '#src/downloads/smart/smart_download_controller.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { applySmartDownloadsInteractiveEnabledStateChange } from './smart_download_action_handler.tsx'
import {
  useActivationState,
  useAreSmartDownloadsOn,
  useHasRoomForSmartDownloads,
} from './smart_download_activation.ts'
import { SmartDownloadsAlbumCollage } from './smart_downloads_album_collage.tsx'
import { SmartDownloadsPauseControlIcon } from './smart_downloads_icons.tsx'
import { SmartDownloadsPlayableItemSummary } from './smart_downloads_playable_item_summary.tsx'
import { TitledCard } from './titled_card.tsx'

/**
 * Used while smart downloads are off. Top and bottom add up to the 48 that WideIntro takes from
 * its minimum height, so change them together.
 */
const introPadding = { paddingTop: 24, paddingBottom: 24 }

/** How smart downloads are getting on, or what they are while they are off. */
export function StatusSection() {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const areOn = useAreSmartDownloadsOn()
  // The title is missing just for the introduction on a wide screen. The keys tell the swapper
  // when to animate; both introductions share one, so a change of screen width alone brings no new
  // key.
  return (
    <TitledCard
      title={areOn || !isWideScreen ? s.status : undefined}
      logName="Smart Downloads Summary"
      padding={areOn ? undefined : introPadding}
    >
      <AnimatedContentSwapper alignment="fill">
        {areOn ? <Summary key="summary" /> : isWideScreen ? <WideIntro key="intro" /> : <Intro key="intro" />}
      </AnimatedContentSwapper>
    </TitledCard>
  )
}

// — While they are on —

const statusTexts = {
  idle: 'allSet',
  active: 'downloading',
  paused: 'paused',
  forciblyPaused: 'paused',
} as const satisfies Record<SmartDownloadState, string>

/**
 * The status text is handed to the pause control as trailing content, which puts it inside the
 * tappable area: a tap on the words does the same as one on the icon.
 */
function Summary() {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View>
      <SmartDownloadsPauseControlIcon trailingContent={<StatusText />} />
      <Note text={s.forSmartDownloadsToStartYouMustBeOnWifi}>
        <Icon name="wifi" size={23} style={{ color: useThemeColor(colorIds.title) }} />
      </Note>
      <Note
        text={
          isWideScreen
            ? s.forBestResultsEnsureYourTabletIsCharging
            : s.forBestResultsEnsureYourPhoneIsCharging
        }
      >
        <BodyText bodyTextType="bodyText3" style={{ marginStart: 3 }}>
          🔌
        </BodyText>
      </Note>
      <View style={[{ paddingTop: 24 }, !isWideScreen && { paddingHorizontal: 32 }]}>
        <SmartDownloadsPlayableItemSummary useEqualWidthColumns={isWideScreen} />
      </View>
    </View>
  )
}

function StatusText() {
  const s = useS()
  const { smartDownloads } = useCore().downloadManager
  // The icon around this text has a subscription too, but it passes on the same element, which
  // React doesn't render again for that. Without its own subscription the text would keep showing
  // an old state.
  useListenable(smartDownloads)
  // Seen for a moment while the section fades.
  const text = useAreSmartDownloadsOn()
    ? s[statusTexts[smartDownloads.effectiveState]]
    : s.smartDownloadsDisabled
  // The text is its own key, so a fade happens when the words change. 'paused' and
  // 'forciblyPaused' share their words, and going from one to the other shows no fade.
  return (
    <CrossFadeSwitcher rate="fast" alignment="centerStart">
      <BodyText key={text} bodyTextType="bodyText1" highlightValue>
        {text}
      </BodyText>
    </CrossFadeSwitcher>
  )
}

/**
 * The text may shrink, so a long translation wraps instead of pushing the symbol out of the row.
 * The minimum height keeps one-line notes level, whether they hold the icon of 23 or an emoji.
 */
const Note = ({ text, children }: { text: string; children: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', minHeight: 24 }}>
    <BodyText bodyTextType="bodyText3" style={{ flexShrink: 1 }}>
      {text}
    </BodyText>
    {children}
  </View>
)

// — While they are off —

const IntroText = ({ children }: { children: string }) => (
  <BodyText bodyTextType="bodyText1" alignment="center" style={{ marginHorizontal: 16 }}>
    {children}
  </BodyText>
)

/**
 * Its height follows from its contents, while WideIntro reserves a minimum.
 */
const Intro = () => (
  <View style={{ gap: 10 }}>
    <IntroText>{useS().yourFavoriteMusicDownloadedAutomatically}</IntroText>
    <SmartDownloadsAlbumCollage />
    <Activation />
  </View>
)

/** With its padding as high as a picture of this shape would be. */
const introShape = 0.773491124260355

/**
 * The minimum height comes from the measured width, less the card's vertical padding. At a width
 * of 800 that is 800 × 0.7735 − 48, or about 571, and with the padding about 619. Taller contents
 * still make it grow.
 */
const WideIntro = () => {
  const s = useS()
  return (
    <Measured>
      {({ width }) => (
        <View style={{ gap: 24, justifyContent: 'center', minHeight: width * introShape - 48 }}>
          <IntroText>{s.smartDownloadsWillKeepYourTabletFullOfYourFavoriteMusic}</IntroText>
          <SmartDownloadsAlbumCollage />
          <Activation />
        </View>
      )}
    </Measured>
  )
}

/**
 * The log point encloses the button alone, not the note. The note comes and goes with the room
 * there is, while the button works out its own enabled state.
 */
function Activation() {
  return (
    <View>
      <UiLogPoint itemDescription="Enable Smart Downloads button">
        <EnableButton />
      </UiLogPoint>
      <AnimatedContentSwapper alignment="fill">
        {!useHasRoomForSmartDownloads() && <SpaceNote key="note" />}
      </AnimatedContentSwapper>
    </View>
  )
}

function EnableButton() {
  const s = useS()
  // Taken while rendering, since hooks can't be called from the tap handler that needs it.
  const context = useViewContext()
  // The tap handler doesn't wait for the change to finish. The text given to unawaited names the
  // action that was left running.
  return (
    <PrimaryButton
      automationId="smart_downloads_enable"
      enabledState={useActivationState()}
      onTap={() =>
        unawaited(
          applySmartDownloadsInteractiveEnabledStateChange(context, true),
          'switching smart downloads on',
        )
      }
      style={{ alignSelf: 'center' }}
    >
      <AutomationIdAnchor automationId="smart_downloads_enable_label">
        <ButtonLabel>{s.enableSmartDownloads}</ButtonLabel>
      </AutomationIdAnchor>
    </PrimaryButton>
  )
}

function SpaceNote() {
  const s = useS()
  const { smartDownloads } = useCore().downloadManager
  const size = smartDownloads.space.availableStorageCapacityRequirements
  // The empty view at the end is as wide as the icon at the start, 18 each, so that the text
  // between them stays in the middle of the row.
  return (
    <View
      style={{
        flexDirection: 'row',
        justifyContent: 'center',
        gap: 8,
        paddingTop: 24,
        paddingHorizontal: 40,
      }}
    >
      <Icon name="alert" size={18} style={{ color: useThemeColor(colorIds.title) }} />
      <BodyText bodyTextType="bodyText2" alignment="center" style={{ flexShrink: 1 }}>
        {s.youMustHaveAtLeastXOfFreeSpaceToUseSmartDownloads(FileSize.getReadableSize(size))}
      </BodyText>
      <View style={{ width: 18 }} />
    </View>
  )
}
