/*
 * Draws the play/pause button and the two skip buttons from the live play queue, and sends taps to
 * the transport. What a button shows comes through usePlayer selectors, so a tap alters nothing
 * here directly: the transport acts, and the new look follows from the state it then has. Both
 * kinds of button share a wrapper with the log description, the automation id and the selected
 * state.
 */
import type { ReactNode } from 'react'
import {
  InteractiveIcon,
  type InteractiveIconProps,
} from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface PlayQueueIconProps
  extends Pick<
    InteractiveIconProps,
    'defaultColorId' | 'activatedColorId' | 'disabledColorId' | 'automationId' | 'hitAreaPadding'
  > {
  /**
   * The play button falls back to 24, while the skip buttons hand a missing size on to Icon.
   */
  iconSize?: number
}

/**
 * Loading counts as active, so the button offers Pause, and a tap pauses, while a track is still
 * being loaded.
 */
const isActive = (state: PlayQueueState) => state === 'playing' || state === 'loading'

export interface PlayQueuePlayStateIconProps extends PlayQueueIconProps {
  loadingIndicatorColorId?: string
}

/** Plays and pauses, and turns while music is on its way. */
export function PlayQueuePlayStateIcon({
  iconSize = 24,
  loadingIndicatorColorId,
  automationId,
  ...icon
}: PlayQueuePlayStateIconProps) {
  const { transport } = useCore()
  const state = usePlayer(({ playQueue }) => playQueue.state)
  const mode = usePlayer(({ mode }) => mode)
  // Readiness is apart from the state: a queue that is not ready disables the button, whichever
  // icon it shows.
  const isReady = usePlayer(({ playQueue }) => playQueue.readyState === 'ready')
  const isLight = useTheme()?.brightnessBias === 'light'
  // If the given id yields no colour, the indicator is dark on a light theme and white on any
  // other, including when there is no theme.
  const loadingColor = useThemeColor(loadingIndicatorColorId) ?? (isLight ? '#2c2c2e' : '#ffffff')
  // Outside loading this is false, which is turned into undefined below so that the icon named
  // there is drawn. At the default size the indicator measures 0.99 * 24 = 23.76.
  const loading = state === 'loading' && <RoundLoadingIndicator size={0.99 * iconSize} color={loadingColor} />
  // The key joins mode and state, so a change of either gives the switcher a new child to fade to,
  // even from loading to playing, where the icon stays pause. The tap handler reads the state from
  // the transport again, so a tap on an icon that is fading out acts on the present state and not
  // on the one it was drawn for.
  return (
    <Labelled label="Play/pause icon" automationId={automationId} isSelected={state === 'playing'}>
      <CrossFadeSwitcher rate="slow">
        <InteractiveIcon
          {...icon}
          key={`${mode},${state}`}
          icon={isActive(state) ? 'pause' : 'play'}
          iconWidget={loading || undefined}
          size={iconSize}
          enabledState={isReady ? 'enabled' : 'disabled'}
          accessibilityLabel={isActive(state) ? 'Pause' : 'Play'}
          onTap={() => transport.setPause(isActive(transport.playQueue.state) ? 'Pause' : 'Unpause')}
        />
      </CrossFadeSwitcher>
    </Labelled>
  )
}

/**
 * The keys are also the names of the transport methods that a tap calls, so a further key needs a
 * method of the same name.
 */
const ways = {
  previous: { icon: 'previous', label: 'Previous queue button', name: 'Previous' },
  next: { icon: 'next', label: 'Next queue button', name: 'Next' },
} as const

export interface PlayQueueNavigationIconProps extends PlayQueueIconProps {
  iconType: keyof typeof ways
}

/** Goes to the track before or after the playing one. */
export function PlayQueueNavigationIcon({
  iconType,
  iconSize,
  automationId,
  ...colors
}: PlayQueueNavigationIconProps) {
  const { transport } = useCore()
  const { icon, label, name } = ways[iconType]
  // After the last track, the radio's option decides.
  useListenable(transport.tarnRadio)
  // A tunnel changes nothing else of the queue.
  const isAllowed = usePlayer(
    ({ playQueue }) => playQueue.readyState === 'ready' && (iconType === 'previous' || playQueue.nextAllowed),
  )
  // Previous needs no more than a ready queue; next needs nextAllowed as well.
  return (
    <Labelled label={label} automationId={automationId}>
      <InteractiveIcon
        {...colors}
        iconWidget={<Icon name={icon} size={iconSize} turnsWithWriting />}
        enabledState={isAllowed ? 'enabled' : 'disabled'}
        accessibilityLabel={name}
        onTap={() => transport[iconType]()}
      />
    </Labelled>
  )
}

/** The old and the new icon are in it while one gives way to the other. */
function Labelled({
  label,
  automationId,
  isSelected,
  children,
}: {
  label: string
  automationId: string | undefined
  /**
   * The skip buttons leave it out, and their selected state is then undefined, not false.
   */
  isSelected?: boolean
  children: ReactNode
}) {
  return (
    <UiLogPoint itemDescription={label}>
      <View testID={automationId} accessibilityState={{ selected: isSelected }}>
        {children}
      </View>
    </UiLogPoint>
  )
}
