/*
 * Shows indicators, loaders, surfaces and timed effects on two pages. The first is driven by a
 * single counter: one button raises it, and the samples derive their state from it by remainder,
 * so one tap moves many of them at once. The second page is nearly static and opens a dialog from
 * its last section. Keys carry meaning on the first page, as they decide which samples start
 * afresh and which carry on.
 */
import { useState } from 'react'
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { CustomColorFilterBox } from '#src/design_system/controls/color_filter_box.tsx'
import { MessageModal } from '#src/design_system/controls/drawers/message_modal.tsx'
import {
  AnimatedPseudoSpectrumBars,
  type AnimatedPseudoSpectrumBarsPlayState,
} from '#src/design_system/controls/indicators/animated_pseudo_spectrum_bars.tsx'
import {
  AnimatedLoadingBar,
  ThreeDotsLoader,
} from '#src/design_system/controls/indicators/loading_displays.tsx'
import {
  LetterRatingBadge,
  RatingIndicator,
} from '#src/design_system/controls/indicators/rating_displays.tsx'
import { PressableScaler } from '#src/design_system/controls/pressable_scaler.tsx'
import { ShimmerGlow } from '#src/design_system/controls/shimmer_glow.tsx'
import { DropShadowContainer, SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { HeightMatchedRow } from '#src/design_system/controls/tiles/height_rows.tsx'
import {
  AnimatedBlurContentSwapper,
  AnimatedTileDismiss,
  DelayedWidget,
} from '#src/design_system/controls/timed_displays.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import { Svg } from '#toolkit/views/picture.tsx'
import { Cover } from './covers.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, wrapped } from './section.tsx'

/**
 * The order is the order in which the changing bars go through the states. The same list also
 * yields one fixed sample per state to compare them with.
 */
const playStates: AnimatedPseudoSpectrumBarsPlayState[] = ['active', 'loading', 'paused']

/**
 * Keeps no state besides the counter, so what is on show follows from the number of taps, apart
 * from effects still running. Remainders by 2, 3 and 5 are in use, so the whole combination
 * repeats after 30 taps.
 */
function Activity() {
  const s = useS()
  // Grows without limit and is never used as an index directly; each use takes the remainder that
  // fits its own list or range.
  const [step, setStep] = useState(0)
  // Step 4 gives 4 % 3 = 1, so 'loading'. The remainder stays within the list, which is what makes
  // the non-null assertion hold.
  const playState = playStates[step % playStates.length]!
  // The changing bars have no key tied to the step, so they stay mounted and pass from one state
  // to the next. The glow that pulses once has the step in its key, '1 0' and then '1 1', so each
  // tap mounts it anew and it pulses again; the endless one keeps the key 'undefined undefined'
  // and is not disturbed. The delayed widget is keyed by step as well, so its wait of 1500 and its
  // placeholder start over. The third loading bar runs through 0, 0.25, 0.5, 0.75 and 1.
  return (
    <>
      <SecondaryButton automationId="next" onTap={() => setStep(step + 1)}>
        {s.change}
      </SecondaryButton>
      <Section title="AnimatedPseudoSpectrumBars">
        <View style={[wrapped, { gap: 32 }]}>
          <View testID="changing_bars">
            <AnimatedPseudoSpectrumBars playState={playState} />
          </View>
          {playStates.map(state => (
            <AnimatedPseudoSpectrumBars key={state} playState={state} />
          ))}
          <AnimatedPseudoSpectrumBars playState="paused" alignment="center" />
        </View>
      </Section>
      <Section title="AnimatedLoadingBar">
        <AnimatedLoadingBar isLoading={step % 2 === 0} progress={0.4} />
        <AnimatedLoadingBar isLoading={false} progress={0} minWidth={8} />
        <AnimatedLoadingBar isLoading={false} progress={(step % 5) / 4} />
      </Section>
      <Section title="ThreeDotsLoader">
        <View style={wrapped}>
          <PrimaryButton>
            <View style={{ flexDirection: 'row', alignItems: 'center' }}>
              <BodyText bodyTextType="bodyText1" color="#ffffff">{`${s.apply}  (`}</BodyText>
              <ThreeDotsLoader />
              <BodyText bodyTextType="bodyText1" color="#ffffff">
                )
              </BodyText>
            </View>
          </PrimaryButton>
        </View>
      </Section>
      <Section title="ShimmerGlow">
        <View
          style={[
            wrapped,
            { padding: 32, gap: 32, justifyContent: 'center', color: '#ffffff', backgroundColor: '#0e131c' },
          ]}
        >
          {[1, undefined].map(count => (
            <ShimmerGlow
              key={`${count} ${count && step}`}
              blurSigma={15}
              glowScale={1.05}
              pulseDurationMs={750}
              pulseRepeatCount={count}
              glowOpacity={0.55}
            >
              <Svg
                source="assets/images/onboarding_screen/vector/lumo_logo_icon.svg"
                style={{ width: 200, height: 94 }}
              />
            </ShimmerGlow>
          ))}
        </View>
      </Section>
      <Section title="AnimatedBlurContentSwapper">
        <AnimatedBlurContentSwapper style={{ width: 'fit-content' }}>
          <BodyText key={playState} bodyTextType="bodyText1">
            {[s.headroomManagement, s.crossfeed, s.equalizer][step % 3]!}
          </BodyText>
        </AnimatedBlurContentSwapper>
      </Section>
      <Section title="AnimatedTileDismiss">
        <AnimatedTileDismiss dismissState={step % 2 === 0 ? 'normal' : 'dismissed'}>
          <SurfaceContainer surfaceStyle="standard" style={{ padding: 16 }}>
            <BodyText bodyTextType="bodyText1">{s.thisWillResetTheEqualizerToDefaultSettings}</BodyText>
          </SurfaceContainer>
        </AnimatedTileDismiss>
      </Section>
      <Section title="DelayedWidget">
        <DelayedWidget
          key={step}
          delay={1500}
          placeholder={<BodyText bodyTextType="bodyText1">{s.connectingToYourTarnServerDots}</BodyText>}
        >
          <BodyText bodyTextType="bodyText1">{s.done}</BodyText>
        </DelayedWidget>
      </Section>
    </>
  )
}

/**
 * Collects displays that need no shared state, each with values from both ends of its range and
 * between. The view context is there for the dialog alone.
 */
function SmallDisplays() {
  const s = useS()
  // Has to be attached to a view through its ref, which the outermost view does; the dialog is
  // opened from this context.
  const context = useViewContext()
  // One size for the shadow sample and the four colour filter samples, so they can be compared
  // directly.
  const box = { width: 104, height: 72 }
  // The round shadow sample has radius 36 on a side of 72, exactly half, so a change of size needs
  // a change of radius. The filter boxes pair two blend modes with one colour, once opaque and
  // once with alpha 80 in hex, about half; mode and colour together make the key. The matched row
  // sets a short text beside a long one, since equal heights show only when the contents differ.
  // Both ways out of the dialog close its route with no result, and void drops what showDialog
  // returns.
  return (
    <View ref={context.ref}>
      <Section title="RatingIndicator">
        <View style={[wrapped, { columnGap: 24 }]}>
          {[0, 0.4, 0.5, 0.9, 1].map(rating => (
            <RatingIndicator key={rating} rating={rating} />
          ))}
          <RatingIndicator rating={0.7} color="#e0a030" />
        </View>
      </Section>
      <Section title="LetterRatingBadge">
        <View style={wrapped}>
          {[0.75, 1, 2].map(scale => (
            <LetterRatingBadge
              key={scale}
              letter={s.explicitOneLetterAbbreviation}
              letterColor="#ffffff"
              backgroundColor="#2c2c2e"
              scale={scale}
            />
          ))}
        </View>
      </Section>
      <Section title="SurfaceContainer">
        {(['standard', 'neutral', 'outlined'] as const).map(surfaceStyle => (
          <SurfaceContainer
            key={surfaceStyle}
            surfaceStyle={surfaceStyle}
            borderWidth={1}
            style={{ padding: 16 }}
          >
            <BodyText bodyTextType="bodyText1">Sonata for Piano No. 14 in C-sharp minor</BodyText>
          </SurfaceContainer>
        ))}
      </Section>
      <Section title="DropShadowContainer">
        <View style={wrapped}>
          <DropShadowContainer radius={8} style={box}>
            <Cover index={2} />
          </DropShadowContainer>
          <PressableScaler>
            <DropShadowContainer radius={36} style={{ width: 72, height: 72 }}>
              <Cover index={5} />
            </DropShadowContainer>
          </PressableScaler>
        </View>
      </Section>
      <Section title="CustomColorFilterBox">
        <View style={wrapped}>
          {(['multiply', 'saturation'] as const).map(blendMode =>
            ['#4040f0', '#4040f080'].map(color => (
              <CustomColorFilterBox key={blendMode + color} blendMode={blendMode} color={color} style={box}>
                <Cover index={1} />
              </CustomColorFilterBox>
            )),
          )}
        </View>
      </Section>
      <Section title="HeightMatchedRow">
        <HeightMatchedRow>
          {[s.crossfeed, s.thisWillResetTheEqualizerToDefaultSettings].map(text => (
            <SurfaceContainer
              key={text}
              surfaceStyle="outlined"
              borderWidth={1}
              style={{ flex: 1, padding: 12, marginEnd: 12 }}
            >
              <BodyText bodyTextType="bodyText2">{text}</BodyText>
            </SurfaceContainer>
          ))}
        </HeightMatchedRow>
      </Section>
      <Section title="MessageModal">
        <SecondaryButton
          automationId="message"
          onTap={() =>
            void showDialog(context, route => (
              <MessageModal
                title="New: your year in music"
                message="See which artists, albums and genres you have listened to most since January."
                buttonLabel={s.explore}
                onButtonPressed={() => route.close(undefined)}
                onClose={() => route.close(undefined)}
                titlePadding={{ paddingStart: 32, paddingEnd: 32, paddingTop: 0, paddingBottom: 16 }}
                messagePadding={{ paddingStart: 32, paddingEnd: 32, paddingTop: 0, paddingBottom: 24 }}
                buttonPadding={{ paddingStart: 32, paddingEnd: 32, paddingTop: 0, paddingBottom: 32 }}
              />
            ))
          }
        >
          {s.show}
        </SecondaryButton>
      </Section>
    </View>
  )
}

/**
 * Spread because each call returns a list of its own; the order here is the order of the entries.
 */
export const displayPages = [
  ...routedPages('activity', () => <Activity />),
  ...routedPages('small displays', () => <SmallDisplays />),
]
