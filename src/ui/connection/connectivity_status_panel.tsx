/*
 * Draws the state of the connection as a title with a hint, a mark on the phone, a dot each for
 * cloud and server, and the time of the last answer. The facts are reduced to a status, which has
 * to settle before `lookOf` turns it into a look, so short interruptions don't make the panel
 * flicker. The panel and its dots each take that look from the same hook. `LastSeen` reads the
 * facts directly instead and redraws itself by a timer, because its text ages even when no fact
 * changes.
 */
import { type ReactNode, useEffect, useReducer } from 'react'
import { clock } from '#common/clock.ts'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { PlainMessage } from '#src/l10n/s.ts'
import { formatTimeAgoDetailed } from '#src/l10n/time_ago.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { useSettledValue } from '#src/ui/layout/following.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { type ConnectionDot, connectionStatusOf, lookOf } from './connection_status.ts'

/** What is over in a moment isn't shown. */
const useConnectionLook = () => lookOf(useSettledValue(useConnectivity(connectionStatusOf)))

/** Explains how the phone reaches its server now, and what helps when it doesn't. */
export function ConnectivityStatusPanel() {
  const s = useS()
  // The defaults stand in for statuses without texts: `unpaired` has neither title nor hint, so
  // both come out empty and the hint stays hidden.
  const { phone, title = () => '', hint = () => '', hasLastSeen = false } = useConnectionLook()
  // It is also the key of the text below, so a new title mounts a new element for the switcher to
  // fade to. `poorLink` and `poorConnectivity` share a title, so going from one to the other keeps
  // the element.
  const titleText = title(s)
  return (
    <View testID="connectivity_status_panel" style={{ gap: 15 }}>
      <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
        {inCapitals(s.lumoConnectionStatus)}
      </BodyText>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 14 }}>
        <View style={{ color: useThemeColor(colorIds.objectIcon) }}>
          <TarnImage image="genericDeviceIcon" style={{ width: 15, height: 22 }} />
          <View style={{ position: 'absolute', end: -4, bottom: -3 }}>
            <PhoneMark dot={phone} />
          </View>
        </View>
        <View style={{ flex: 1 }}>
          <CrossFadeSwitcher rate="slow" alignment="centerStart">
            <BodyText key={titleText} bodyTextType="bodyText1" highlightValue>
              {titleText}
            </BodyText>
          </CrossFadeSwitcher>
          <AnimatedVisibility visible={hint(s) !== ''}>
            <BodyText bodyTextType="bodyText2" style={{ paddingTop: 2 }}>
              {hint(s)}
            </BodyText>
          </AnimatedVisibility>
        </View>
      </View>
      <View>
        <ConnectivityStatusDots />
        <AnimatedVisibility visible={hasLastSeen}>
          <LastSeen />
        </AnimatedVisibility>
      </View>
    </View>
  )
}

/**
 * `connecting` is left out on purpose of the type `Partial`: the phone then bears no mark.
 */
const marks: Partial<Record<ConnectionDot, { icon: IconName; size: number; colorId: string }>> = {
  connected: { icon: 'check', size: 10, colorId: colorIds.action },
  notConnected: { icon: 'close', size: 12, colorId: colorIds.alert },
  notApplicable: { icon: 'close', size: 12, colorId: colorIds.emptyContent },
}

function PhoneMark({ dot }: { dot: ConnectionDot }) {
  const mark = marks[dot]
  // Hooks must run in the same order on each render, so the colours are read before the early
  // return, with transparent in place of a missing mark's colour.
  const backgroundColor = useThemeColor(mark?.colorId ?? colorIds.transparent)
  const color = useThemeColor(colorIds.white)
  if (!mark) return null
  return (
    <View
      style={{
        width: 12,
        height: 12,
        borderRadius: 6,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor,
        color,
      }}
    >
      <Icon name={mark.icon} size={mark.size} />
    </View>
  )
}

/** Whether the cloud and the server answer. */
function ConnectivityStatusDots() {
  const s = useS()
  const { cloud, server } = useConnectionLook()
  const heading = (text: string) => <BodyText bodyTextType="bodyText2">{text}</BodyText>
  return (
    <View style={{ gap: 12 }}>
      <Line start={heading(s.connection)} end={heading(s.status)} />
      <Line start={<Leg name={s.cloud} image="cloudIcon" />} end={<StatusDot dot={cloud} />} />
      <Line
        start={<Leg name={s.tarnServer} image="tarnMoonIcon" shift={-3} />}
        end={<StatusDot dot={server} />}
      />
    </View>
  )
}

/**
 * The headings and the rows below them share the proportion 7 to 3, which lines up the states in
 * one column without a table.
 */
const Line = ({ start, end }: { start: ReactNode; end: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center' }}>
    <View style={{ flex: 7 }}>{start}</View>
    <View style={{ flex: 3, alignItems: 'center' }}>{end}</View>
  </View>
)

/**
 * The image sits in a box of fixed width, so `shift` moves the image alone and the names stay
 * aligned beneath each other.
 */
const Leg = ({ name, image, shift = 0 }: { name: string; image: TarnImageName; shift?: number }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center' }}>
    <View style={{ width: 30 }}>
      <TarnImage
        image={image}
        style={{ width: 20, height: 15, marginStart: shift, color: useThemeColor(colorIds.objectIcon) }}
      />
    </View>
    <BodyText bodyTextType="bodyText2" highlightValue>
      {name}
    </BodyText>
  </View>
)

/**
 * `connecting` is drawn as a loading indicator and never reaches `ColoredDot`; excluding it here
 * makes the compiler demand a colour and a meaning for each state that does.
 */
type SettledDot = Exclude<ConnectionDot, 'connecting'>

const dots = {
  connected: { colorId: colorIds.connected, meaning: 'connected' },
  notConnected: { colorId: colorIds.errorToast, meaning: 'offline' },
  notApplicable: { colorId: colorIds.tint, meaning: 'unavailable' },
} as const satisfies Record<SettledDot, { colorId: string; meaning: PlainMessage }>

/**
 * The key changes with the state, so the swapper gets a new child to animate to, also between two
 * coloured dots.
 */
const StatusDot = ({ dot }: { dot: ConnectionDot }) => (
  <AnimatedContentSwapper>
    {dot === 'connecting' ? (
      <RoundLoadingIndicator key={dot} size={14} />
    ) : (
      <ColoredDot key={dot} dot={dot} />
    )}
  </AnimatedContentSwapper>
)

function ColoredDot({ dot }: { dot: SettledDot }) {
  const { colorId, meaning } = dots[dot]
  // The classic themes lack the colour of a connection.
  const [own, green] = [useThemeColor(colorId), useThemeColor(colorIds.succeeded)]
  return (
    <View
      testID={dot}
      accessibilityRole="image"
      accessibilityLabel={useS()[meaning]}
      style={{ width: 8, height: 8, borderRadius: 4, backgroundColor: own ?? green }}
    />
  )
}

const minute = 60_000

/** How long ago the server last answered. It stays true. */
function LastSeen() {
  const s = useS()
  const isReachable = useConnectivity(({ connection }) => connection.verdict === 'reachable')
  const lastSuccessAt = useConnectivity(({ connection }) => connection.lastSuccessAt)
  // The count itself is of no interest; raising it forces a render in which the elapsed time is
  // worked out anew.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  // While the server is reachable, the last answer counts as just now, whatever time was recorded.
  const since = isReachable ? clock.now() : lastSuccessAt
  // Without a dependency list this runs after every render: the old timer is cancelled and the
  // next one set, so each redraw arranges its successor.
  useEffect(() => {
    if (since === undefined) return
    // Waits until the next full minute of age rather than a minute from now. If the answer came
    // 150,000 ms ago, the remainder is 30,000 and the timer fires after another 30,000 ms, just as
    // the age reaches three minutes.
    const timer = clock.after(minute - ((clock.now() - since) % minute), redraw)
    return () => timer.cancel()
  })
  // Nothing is known of an earlier answer, so nothing is said. The return has to stay below the
  // hooks.
  if (since === undefined) return null
  return (
    <BodyText
      bodyTextType="bodyText2"
      colorId={colorIds.primaryText}
      style={{ width: '70%', paddingStart: 30, paddingTop: 4 }}
    >
      {s.coreStateCantConnect(formatTimeAgoDetailed(s, new Date(since)))}
    </BodyText>
  )
}
