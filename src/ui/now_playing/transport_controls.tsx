/*
 * Draws the row of playback buttons in a phone or a tablet size. What the mode buttons show is
 * followed from the player, and a tap only reports itself and changes the mode; the new look comes
 * back through the player, so no state is kept here. Previous, play and next leave their behaviour
 * to the queue icons and just get sizes and colours.
 */
import {
  InteractiveIcon,
  type InteractiveIconProps,
} from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { LoopMode } from '#src/transport/queue/play_queue_state.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { PlayQueueNavigationIcon, PlayQueuePlayStateIcon } from './queue/play_queue_icons.tsx'

const active = colorIds.objectIcon
const inactive = colorIds.faintIcon

/**
 * Padding adds to the area that can be hit: the play button spans 56 + 2 * 12 = 80 on phones and
 * 72 + 2 * 8 = 88 on tablets. On phones the loop and shuffle paddings mirror each other, with the
 * smaller 8 at the outer ends of the row.
 */
const layouts = {
  phone: {
    playIconSize: 56,
    playIconPadding: { padding: 12 },
    modeIconSize: 24,
    loopIconPadding: { paddingVertical: 12, paddingStart: 8, paddingEnd: 12 },
    shuffleIconPadding: { paddingVertical: 12, paddingStart: 12, paddingEnd: 8 },
  },
  tablet: {
    playIconSize: 72,
    playIconPadding: { padding: 8 },
    modeIconSize: 26,
    loopIconPadding: { padding: 12 },
    shuffleIconPadding: { padding: 12 },
  },
}
/**
 * `as const` keeps the literal types; as plain strings these values would not fit a style.
 */
const spread = { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' } as const

/** Repeats, goes back, plays, goes on and shuffles. */
export function TransportControls({ layout }: { layout: keyof typeof layouts }) {
  const { playIconSize, playIconPadding, modeIconSize, ...padding } = layouts[layout]
  const colors = { defaultColorId: active, disabledColorId: inactive }
  const way = { ...colors, iconSize: 40, hitAreaPadding: { padding: 12 } }
  // The play button is nudged by 2 with a relative offset, which moves it without shifting its
  // neighbours.
  return (
    <View style={spread}>
      <LoopIcon size={modeIconSize} hitAreaPadding={padding.loopIconPadding} />
      <PlayQueueNavigationIcon {...way} iconType="previous" automationId="nowplaying_prev" />
      <View style={{ position: 'relative', left: 2 }}>
        <PlayQueuePlayStateIcon
          {...colors}
          iconSize={playIconSize}
          hitAreaPadding={playIconPadding}
          automationId="nowplaying_play"
        />
      </View>
      <PlayQueueNavigationIcon {...way} iconType="next" automationId="nowplaying_next" />
      <ShuffleIcon size={modeIconSize} hitAreaPadding={padding.shuffleIconPadding} />
    </View>
  )
}

type ModeIconProps = Pick<InteractiveIconProps, 'size' | 'hitAreaPadding'>

/**
 * Typed as a full record, so a loop mode added to the type fails to compile until it has a
 * successor here.
 */
const modeAfter: Readonly<Record<LoopMode, LoopMode>> = { off: 'loop', loop: 'loopOne', loopOne: 'off' }

function LoopIcon(look: ModeIconProps) {
  const context = useViewContext()
  const { playQueue } = useCore().transport
  const mode = usePlayer(({ loopMode }) => loopMode)
  const turn = () => {
    // Reads the queue at the moment of the tap rather than the rendered `mode`, so two quick taps
    // from 'off' arrive at 'loopOne' even if no redraw came between them.
    const next = modeAfter[playQueue.loopMode]
    reportInput(context, 'Loop button', `tap - new mode: LoopMode.${next}`)
    playQueue.loopMode = next
  }
  // 'off' and 'loop' share an icon and differ in colour alone, hence the label spells out the
  // mode.
  return (
    <InteractiveIcon
      {...look}
      icon={mode === 'loopOne' ? 'repeatOne' : 'repeat'}
      defaultColorId={mode === 'off' ? inactive : active}
      automationId="nowplaying_repeat"
      accessibilityLabel={{ off: 'Repeat', loop: 'Repeat: all', loopOne: 'Repeat: one' }[mode]}
      onTap={turn}
    />
  )
}

function ShuffleIcon(look: ModeIconProps) {
  const context = useViewContext()
  const s = useS()
  const { transport } = useCore()
  const isOn = usePlayer(({ playQueue }) => playQueue.shuffleModeActive)
  const turn = () => {
    reportInput(context, 'Shuffle button', `tap - new mode: ${!isOn}`)
    transport.setShuffleMode(!isOn)
  }
  // The label is the same on and off, so the selected state is what tells a screen reader which it
  // is.
  return (
    <InteractiveIcon
      {...look}
      icon="shuffle"
      defaultColorId={isOn ? active : inactive}
      automationId="nowplaying_shuffle"
      accessibilityLabel={s.shuffle}
      accessibilityState={{ selected: isOn }}
      onTap={turn}
    />
  )
}
