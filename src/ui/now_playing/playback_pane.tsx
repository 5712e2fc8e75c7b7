import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { FootBar } from '#src/ui/overlays/overlays.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import { useAccessoryButtons } from './accessory_buttons.tsx'
import { MediaDetails } from './media_details.tsx'
import { NowPlayingBarRules } from './now_playing_bar_rules.ts'
import { SeekSlider } from './seek_slider.tsx'
import { TransportControls } from './transport_controls.tsx'

/** The player of phones: what plays, and under it everything to steer that with. */
export function NowPlayingPlaybackPane({ topInset = 24 }: { topInset?: number }) {
  useListenable(useCore().transport.tarnRadio)
  const plays = usePlayer(NowPlayingBarRules.showsPlaybackUi)
  return (
    <View style={{ flex: 1, paddingTop: topInset }}>
      <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
        {plays ? <Playing key="Playing" /> : <NothingPlaying key="Nothing Playing" />}
      </CrossFadeSwitcher>
      <FootBar>
        <Space share={7} />
        <View style={{ flexDirection: 'row', justifyContent: 'space-evenly', alignItems: 'center' }}>
          {useAccessoryButtons({ hasQueuePanel: false })}
        </View>
        <Space share={2} />
      </FootBar>
    </View>
  )
}

/** In 400ths of the screen's height. */
const Space = ({ share }: { share: number }) => (
  <View style={{ height: ((useWindow()?.height ?? 0) * share) / 400 }} />
)

const Playing = () => (
  <View style={{ flex: 1 }}>
    <MediaDetails />
    <FootBar>
      <View style={{ paddingHorizontal: 16 }}>
        <SeekSlider />
      </View>
      <Space share={5} />
      <View style={{ paddingHorizontal: 8 }}>
        <TransportControls layout="phone" />
      </View>
      <Space share={7} />
    </FootBar>
  </View>
)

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
