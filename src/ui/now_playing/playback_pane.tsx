/*
 * Stacks the phone player in one column: an upper area that cross-fades between the playing view
 * and an empty message, and a foot bar with the accessory buttons that stays in both cases. One
 * predicate, read through usePlayer, picks the view and with it the share of the free height that
 * the upper area claims. The seek slider and the transport controls sit inside the playing view,
 * so they come and go with it.
 */
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { FootBar } from '#src/ui/overlays/overlays.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { useAccessoryButtons } from './accessory_buttons.tsx'
import { MediaDetails } from './media_details.tsx'
import { NowPlayingBarRules } from './now_playing_bar_rules.ts'
import { SeekSlider } from './seek_slider.tsx'
import { TransportControls } from './transport_controls.tsx'

/** The player of phones: what plays, and under it everything to steer that with. */
export function NowPlayingPlaybackPane({ topInset = 24 }: { topInset?: number }) {
  // Nothing is taken from the result; the call is here so that a change of the radio renders the
  // pane again.
  useListenable(useCore().transport.tarnRadio)
  // While something plays, the upper area grows by 212, the sum of the 200 and the 12 inside
  // Playing. Against the 9 of the foot bar this keeps the shares in one scale across both levels,
  // so a change to one of these numbers has to be carried over to the sum.
  const plays = usePlayer(NowPlayingBarRules.showsPlaybackUi)
  return (
    <View style={{ flex: 1, paddingTop: topInset }}>
      <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={plays ? shareOf(212) : { flex: 200 }}>
        {plays ? <Playing key="Playing" /> : <NothingPlaying key="Nothing Playing" />}
      </CrossFadeSwitcher>
      <FootBar style={shareOf(9)}>
        <View style={{ flex: 7 }} />
        <View style={{ flexDirection: 'row', justifyContent: 'space-evenly', alignItems: 'center' }}>
          {useAccessoryButtons({ hasQueuePanel: false })}
        </View>
        <View style={{ flex: 2 }} />
      </FootBar>
    </View>
  )
}

/** So much of the height that the controls leave free, beside their own. */
const shareOf = (share: number): Style => ({ flexGrow: share, flexShrink: 1, flexBasis: 'auto' })

/**
 * The spacers of 5 and 7 divide the spare height around the transport controls: of 24 pixels, 10
 * lie above them and 14 below.
 */
const Playing = () => (
  <View style={{ flex: 1 }}>
    <View style={{ flex: 200 }}>
      <MediaDetails />
    </View>
    <FootBar style={shareOf(12)}>
      <View style={{ paddingHorizontal: 16 }}>
        <SeekSlider />
      </View>
      <View style={{ flex: 5 }} />
      <TransportControls layout="phone" />
      <View style={{ flex: 7 }} />
    </FootBar>
  </View>
)

/**
 * With spacers of 4 and 7 the message sits above the middle: of 110 free pixels, 40 are over it
 * and 70 under it.
 */
function NothingPlaying() {
  const s = useS()
  return (
    <View style={{ flex: 1, alignItems: 'center' }}>
      <View style={{ flex: 4 }} />
      <HeadingText headingType="heading4" automationId="nowplaying_empty_title">
        {s.nothingPlaying}
      </HeadingText>
      <BodyText bodyTextType="bodyText1" automationId="nowplaying_empty_subtitle">
        {s.goFindSomethingToPlay}
      </BodyText>
      <View style={{ flex: 7 }} />
    </View>
  )
}
