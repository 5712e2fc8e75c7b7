/*
 * Draws the row of round play buttons in a menu and connects each with what it starts. A menu gets
 * the row either from a play behavior, which says what is possible, or from a page's own function
 * for playing and shuffling. Two contexts are at work: the drawer's, which is used to close it,
 * and the opener's, which is still of use afterwards. Captions share one text size, lowered until
 * their words fit, and the buttons that add to the end of the queue also say how long it still
 * plays.
 */
import type { ReactNode } from 'react'
import { useIsWide } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import {
  computeTextSize,
  textScaleKey,
  textThemeIds,
  useTextScale,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { GenericItemTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { playActionTitle } from '#src/library/display/play_action_titles.ts'
import type { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import { Track } from '#src/library/objects/track.ts'
import type { PlayRequestContextHint } from '#src/library/play_requests/play_request_manager.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ListId } from '#src/ui/menus/list_id.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { QueueTimeBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface RoundTileWithCaptionProps {
  /** One or two lines. */
  titles: readonly string[]
  icon: ReactNode
  onTap: (context: ViewContext) => void
  logPrefix: string
  automationId?: string
}

/**
 * Used both for measuring and for drawing. The two have to agree, or a size found to fit would not
 * fit on the screen.
 */
const caption = { textThemeId: textThemeIds.body('bodyText3'), maxTextLines: 2 }
const captionWidth = 72

/** The text size that the user has set; less of it where captions would have no room for their words. */
function useCaptionScale(titles: readonly string[]): number {
  const context = useViewContext()
  const textScale = useTextScale()
  // The factor is relative to the user's own scale: with that at 1.5, trying 1.2 gives a factor of
  // 0.8.
  const fits = (scale: number) => (children: string) => {
    const look = {
      ...caption,
      wordsMustFit: true,
      scaleFactor: scale / textScale,
      fitWithoutScaleFactor: false,
    }
    return !computeTextSize({ ...look, children }, captionWidth, context).exceeded
  }
  // Goes down in steps of 0.05 until every title fits, and never below 1. From 1.12 it can go to
  // 1.07, to 1.02 and then to 1, where it stops whether the titles fit or not. A user's scale of 1
  // or less is left alone.
  let scale = textScale
  while (scale > 1 && !titles.every(fits(scale))) scale = Math.max(1, scale - 0.05)
  return scale
}

/**
 * The radius is half of the side, which makes the square a circle. The highlight of the tile uses
 * the same 32.
 */
const round = {
  width: 64,
  height: 64,
  borderRadius: 32,
  alignItems: 'center',
  justifyContent: 'center',
} as const

/**
 * Logs only the first title, so the time in a second line doesn't end up in the log, while the
 * accessibility label has both. The tap passes on the tile's own context, from inside the drawer.
 */
function RoundTileWithCaption({ titles, icon, onTap, logPrefix, automationId }: RoundTileWithCaptionProps) {
  const context = useViewContext()
  const backgroundColor = useThemeColor(colorIds.initialsFill)
  const color = useThemeColor(colorIds.title)
  return (
    <UiLogPoint itemDescription={`${logPrefix} - ${titles[0]}`}>
      <GenericItemTile
        automationId={automationId}
        accessibilityLabel={titles.join(' ')}
        width={64}
        height={64}
        captionWidth={captionWidth}
        imageToCaptionSpacing={4}
        highlightOverlayShape={{ borderRadius: 32 }}
        image={<View style={[round, { backgroundColor, color }]}>{icon}</View>}
        caption={
          <MultiRunStyledText
            alignment="center"
            maxTextLines={caption.maxTextLines}
            overflowType="clip"
            styleRunSpecs={[{ text: titles.join('\n'), textThemeId: caption.textThemeId }]}
          />
        }
        onTap={() => onTap(context)}
      />
    </UiLogPoint>
  )
}

/**
 * An icon by its name, or an image with its width. Images share a height of 20, so only the width
 * is kept.
 */
type Face = IconName | { image: TarnImageName; width: number }

/**
 * As a Record it needs a face for each play action, and a new action doesn't compile without one.
 */
const faces: Record<PlayAction, Face> = {
  playNow: { image: 'playIcon', width: 20 },
  playFromHere: 'playFromHere',
  startRadio: { image: 'radio', width: 26 },
  shuffle: 'shuffle',
  addNext: 'addNext',
  addNextFromHere: 'addNextFromHere',
  queue: 'addToQueue',
  queueFromHere: 'queueFromHere',
}

function PlayActionIcon({ action }: { action: PlayAction }) {
  const isWide = useIsWide()
  // Checked before the table, as the wide layout has another image for the radio, and a square
  // one.
  if (action === 'startRadio' && isWide)
    return <TarnImage image="startRadio" style={{ width: 24, height: 24 }} />
  const face = faces[action]
  // Only names of icons are strings, so this tells the two kinds of face apart.
  if (typeof face === 'string') return <Icon name={face} size={action === 'playFromHere' ? 20 : 32} />
  return <TarnImage image={face.image} style={{ width: face.width, height: 20 }} />
}

interface PlayButtonsProps {
  /** Of the view that has opened the menu, which has gone by the time that music plays. */
  opener: ViewContext
  actions: readonly PlayAction[]
  play: (action: PlayAction) => void
}

/**
 * These captions get a second line with the time until the queue would reach what is added.
 */
const addsAtEnd = (action: PlayAction) => action === 'queue' || action === 'queueFromHere'

/** At most four, in a row with room for as many. */
function PlayButtons({ opener, actions, play }: PlayButtonsProps) {
  const isWide = useIsWide()
  // The order of the actions decides which are seen: any after the fourth are left out. Only the
  // titles of those shown are measured, so a hidden one can't shrink the text.
  const shown = actions.slice(0, 4)
  const captionScale = useCaptionScale(shown.map(action => playActionTitle(action, opener)))
  // Closes the drawer before it starts to play. The notice goes through the opener because the
  // drawer's view is about to go.
  const press = (action: PlayAction, drawer: ViewContext) => {
    // Only for adding the thing itself; 'queueFromHere' shows no notice at this point.
    if (action === 'queue') ToastBar.showInfoToast(opener, S.of(opener).addedToQueue)
    drawer.route?.close()
    play(action)
  }
  // The extra titles become further lines of the caption; the time in the queue comes in this way.
  const button = (action: PlayAction, ...more: string[]) => (
    <RoundTileWithCaption
      titles={[playActionTitle(action, opener), ...more]}
      icon={<PlayActionIcon action={action} />}
      logPrefix="RoundTileBase"
      automationId={ListId.automationId(action)}
      onTap={drawer => press(action, drawer)}
    />
  )
  // Empty views fill the places up to four, so few buttons are spaced like many. With two actions,
  // places 2 and 3 are filled; with four, none.
  return (
    <View
      style={{
        flexDirection: 'row',
        justifyContent: isWide ? 'space-around' : 'space-evenly',
        paddingVertical: 18,
        paddingHorizontal: isWide ? 24 : 0,
      }}
    >
      <Inherited of={textScaleKey} value={captionScale}>
        {shown.map(action => (
          <View key={action} style={{ width: captionWidth, alignItems: 'center' }}>
            {addsAtEnd(action) ? <QueueTime build={time => button(action, time)} /> : button(action)}
          </View>
        ))}
      </Inherited>
      {[0, 1, 2, 3].slice(shown.length).map(place => (
        <View key={place} style={{ width: 64 }} />
      ))}
    </View>
  )
}

/** How long the queue still plays; nothing where it has no end. */
function QueueTime({ build }: { build: (time: string) => ReactNode }) {
  const { transport } = useCore()
  // A function, so that each rebuild reads the time afresh. 0 seconds still go to the formatter;
  // only a negative number gives an empty line.
  const time = () => {
    const seconds = transport.lengthSecondsRemaining
    return seconds < 0 ? '' : DurationDisplayFormatter.ofSeconds(seconds).numericDurationString()
  }
  return <QueueTimeBuilder builder={() => build(time())} />
}

const buttonRow = (props: PlayButtonsProps): ListMenuItem => ({
  type: 'view',
  content: <PlayButtons {...props} />,
})

/** None where nothing can be played. */
export function listMenuItemsForNewPlayBehavior(
  opener: ViewContext,
  behavior: PlayBehavior,
): ListMenuItem | undefined {
  // Asked once, when the menu is built; the row keeps these actions for as long as it is open.
  const actions = behavior.getPlayActionOptions()
  Logger.named('CommonListMenuItems').info('listMenuItemsForNewPlayBehavior v2')
  if (actions.length === 0) return undefined
  // Each press works out its own hint, since that depends on the action as well as on the thing.
  const play = (action: PlayAction) =>
    behavior.play(opener, action, { playRequestContextHint: hintFor(action, behavior) })
  return buttonRow({ opener, actions, play })
}

/**
 * Radio and shuffle pass no hint. For the rest, two questions decide: whether playing starts from
 * here, and whether the thing is a single track. Playing an album now gives 'explicitGrouped', and
 * queueing from a track on gives 'leadingExplicit'.
 */
function hintFor(action: PlayAction, { modelObject }: PlayBehavior): PlayRequestContextHint | undefined {
  if (action === 'startRadio' || action === 'shuffle') return undefined
  // A behavior without a model object is treated like one for a single track.
  const isSingle = !modelObject || modelObject instanceof Track
  if (action === 'addNextFromHere' || action === 'queueFromHere')
    return isSingle ? 'leadingExplicit' : 'leadingExplicitGrouped'
  return isSingle ? 'explicit' : 'explicitGrouped'
}

/** For a list that its page plays itself. */
export const listMenuItemsPlayAndShuffleWithFunction = (
  opener: ViewContext,
  play: (shuffle: boolean) => void,
): ListMenuItem =>
  buttonRow({ opener, actions: ['playNow', 'shuffle'], play: action => play(action === 'shuffle') })
