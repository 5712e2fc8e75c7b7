/*
 * Sets out the interactive controls of the design system on five gallery pages: toggles, switches
 * and checkboxes, sliders, tabs with tappable regions, and the signal path. Many samples are fixed
 * combinations of state and size, mapped from short lists; a few are wired to state so that they
 * can be tried. The slider and tab pages report what was done through the line from `useHeard`.
 * Only the slider page runs by itself, with a timer that moves a position, from which the played
 * time is worked out.
 */
import { useEffect, useRef, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import {
  PrimaryLightToggleIconButton,
  PrimaryToggleButton,
  PrimaryToggleIconButton,
  TransparentToggleButton,
} from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { SignalPathElementFrame } from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { PrimaryBasicSlider } from '#src/design_system/controls/inputs/basic_slider.tsx'
import { PrimaryCheckboxButton } from '#src/design_system/controls/inputs/checkbox.tsx'
import {
  PrimaryLargeSwitchButton,
  PrimarySwitchButton,
} from '#src/design_system/controls/inputs/switches.tsx'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator, TitledSeparator } from '#src/design_system/controls/separators.tsx'
import { TabController, TabNavigationBar } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { BaseDetailItemScrollView } from '#src/design_system/controls/tiles/detail_item_scroll_view.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Section, useHeard, wrapped } from './section.tsx'
import { themedPage } from './themed_page.tsx'

/**
 * Shared by the grids of toggle icons and switches, where each state makes a row.
 */
const states = ['enabled', 'disabled'] as const
/**
 * On and off for the switches. A boolean is no React key, hence the template strings around it
 * where it is used as one.
 */
const values = [true, false]

function Toggles() {
  const s = useS()
  // The codec now chosen. The three buttons derive their activation from it, which makes them
  // behave as one group with a single choice.
  const [codec, setCodec] = useState('FLAC')
  // Spread into the icon buttons, which take one icon for the activated state and one for the
  // other. The elements are immutable, so sharing them among many buttons does no harm.
  const heart = { children: <Icon name="favorite" />, deactivatedChild: <Icon name="notFavorite" /> }
  return (
    <>
      <Section title="PrimaryToggleButton">
        <View style={wrapped}>
          {['FLAC', 'MP3', 'AAC'].map(name => (
            <PrimaryToggleButton
              key={name}
              automationId={name}
              initialActivationState={codec === name ? 'activated' : 'deactivated'}
              stateChangeValidator={() => {
                // Rerenders the group: after a press on MP3, `codec` is "MP3", and FLAC and AAC
                // are passed "deactivated".
                setCodec(name)
                // The answer is "activated" whatever state was asked for, so pressing the chosen
                // button again does not leave the group without a choice. The buttons further down
                // answer `state => state` instead and can be switched both ways.
                return 'activated'
              }}
            >
              {name}
            </PrimaryToggleButton>
          ))}
        </View>
      </Section>
      <Section title="TransparentToggleButton">
        <View style={wrapped}>
          <TransparentToggleButton initialActivationState="activated" stateChangeValidator={state => state}>
            {s.artists}
          </TransparentToggleButton>
          <TransparentToggleButton
            marginless
            initialActivationState="deactivated"
            stateChangeValidator={state => state}
          >
            {s.albums}
          </TransparentToggleButton>
        </View>
      </Section>
      <Section title="Toggle icon buttons">
        {states.map(enabledState => (
          <View key={enabledState} style={wrapped}>
            {(['large', 'standard', 'small'] as const).map(sizeCategory =>
              (['activated', 'deactivated'] as const).map(state => (
                <PrimaryToggleIconButton
                  key={`${sizeCategory} ${state}`}
                  {...heart}
                  accessibilityLabel={s.favorite}
                  sizeCategory={sizeCategory}
                  enabledState={enabledState}
                  initialActivationState={state}
                  stateChangeValidator={state => state}
                />
              )),
            )}
          </View>
        ))}
        <View style={[wrapped, { padding: 8, backgroundColor: '#7574f3' }]}>
          {(['activated', 'deactivated'] as const).map(state => (
            <PrimaryLightToggleIconButton
              key={state}
              {...heart}
              accessibilityLabel={s.favorite}
              initialActivationState={state}
              stateChangeValidator={state => state}
            />
          ))}
        </View>
      </Section>
    </>
  )
}

function Switches() {
  const s = useS()
  // Belongs to the first switch alone, which gets its value back through `valueChangeHandler`. The
  // switches in the grids have a constant value and no handler.
  const [isOn, setIsOn] = useState(true)
  // The two lists in a row of `PrimarySwitchButton` both use the keys "true" and "false". They
  // don't clash, because React compares keys within one array. In the next section sizes and
  // values end up in nested arrays, and the ids there spell out the combination, such as
  // `small_false_disabled`.
  return (
    <>
      <Section title="PrimarySwitchButton">
        <PrimarySwitchButton
          automationId="radio"
          value={isOn}
          valueChangeHandler={setIsOn}
          leadingWidget={
            <BodyText bodyTextType="bodyText1" style={{ marginEnd: 12 }}>
              {s.offlineMode}
            </BodyText>
          }
        />
        {states.map(enabledState => (
          <View key={enabledState} style={wrapped}>
            {values.map(value => (
              <PrimarySwitchButton
                key={`${value}`}
                accessibilityLabel={s.offlineMode}
                value={value}
                enabledState={enabledState}
              />
            ))}
            {values.map(value => (
              <PrimarySwitchButton
                key={`${value}`}
                accessibilityLabel={s.offlineMode}
                sizeCategory="large"
                value={value}
                enabledState={enabledState}
              />
            ))}
          </View>
        ))}
      </Section>
      <Section title="PrimaryLargeSwitchButton">
        {states.map(enabledState => (
          <View key={enabledState} style={wrapped}>
            {(['standard', 'small'] as const).map(sizeCategory =>
              values.map(value => (
                <PrimaryLargeSwitchButton
                  key={`${sizeCategory} ${value}`}
                  automationId={`${sizeCategory}_${value}_${enabledState}`}
                  accessibilityLabel={s.offlineMode}
                  sizeCategory={sizeCategory}
                  value={value}
                  enabledState={enabledState}
                />
              )),
            )}
          </View>
        ))}
      </Section>
      <Section title="PrimaryCheckboxButton">
        <View style={wrapped}>
          {(['activated', 'deactivated', 'indeterminate'] as const).map(state => (
            <PrimaryCheckboxButton key={state} accessibilityLabel={state} activationState={state} />
          ))}
        </View>
        <PrimaryCheckboxButton
          automationId="dont_ask"
          activationState="deactivated"
          label={s.dontShowMeThisAgain}
        />
      </Section>
    </>
  )
}

function Sliders() {
  // Reporting a change sets state and so renders `Sliders` again; what must outlast that is kept
  // in refs below.
  const [heard, hear] = useHeard()
  // The position in seconds, from 0 to 240, shared by the slider, the timer and the label.
  // `useRef` keeps the first notifier; those built by later renders are dropped. Being a notifier
  // and not state, it can change each second without rendering the whole page.
  const position = useRef(new ValueNotifier(42)).current
  // The text form of `position`. It starts as "0:42" to agree with 42, because `show` runs only on
  // a change and not at the start. The slider with steps uses it as its leading label too, so that
  // label counts along.
  const played = useRef(new ValueNotifier('0:42')).current
  // Both dependencies are refs' contents and stay the same objects, so a render caused by `hear`
  // neither restarts the timer nor adds a second listener.
  useEffect(() => {
    const show = () => {
      // Rounded down before it is split, since dragging can leave a fraction: 75.4 becomes 75 and
      // reads "1:15".
      const seconds = Math.floor(position.value)
      // The seconds are padded to two digits: 125 gives 2 minutes and 5 seconds, and reads "2:05"
      // rather than "2:5".
      played.value = `${Math.floor(seconds / 60)}:${`${seconds % 60}`.padStart(2, '0')}`
    }
    // Added before the timer starts, so that the first tick already reaches the label. A seek goes
    // the same way, as it writes to `position` as well.
    position.addListener(show)
    const timer = clock.every(1000, () => {
      // Wraps round at the end: 239 is followed by 0. From 240, which the slider can reach, the
      // next value is 1. The divisor has to match `maxValue` and the trailing label "4:00".
      position.value = (position.value + 1) % 240
    })
    return () => {
      // Without this the timer would go on writing to `position` after the page is left.
      timer.cancel()
      // Needs the very function that was added, which is why `show` is a constant of the effect.
      position.removeListener(show)
    }
  }, [position, played])
  return (
    <>
      {heard}
      <Section title="Playing">
        <PrimaryBasicSlider
          automationId="seek"
          accessibilityLabel="Position"
          minValue={0}
          maxValue={240}
          valueNotifier={position}
          valueChangeHandler={value => value}
          onChangedConcluded={value => {
            // Keeps the exact value, so the timer goes on from where the thumb was let go.
            position.value = value
            // Rounded to the nearest second, whereas the label rounds down: letting go at 61.6
            // reports "to 62" while the label reads "1:01".
            hear(`to ${Math.round(value)}`)
          }}
          sliderType="flatMono"
          labelPosition="bottom"
          labelVerticalAdjustment={-10}
          leadingLabelUpdater={played}
          initialTrailingLabel="4:00"
        />
      </Section>
      <Section title="Steps, labels at the sides, disabled">
        <PrimaryBasicSlider
          automationId="steps"
          accessibilityLabel="Quality"
          minValue={0}
          maxValue={1}
          minimumIncrement={0.25}
          initialValue={0.5}
          valueChangeHandler={value => value}
          onChangedConcluded={value => hear(`step ${value}`)}
          labelPosition="sides"
          leadingLabelUpdater={played}
          initialTrailingLabel="Best"
        />
        <PrimaryBasicSlider
          accessibilityLabel="Large"
          minValue={0}
          maxValue={1}
          initialValue={0.3}
          valueChangeHandler={value => value}
          sliderType="flatMonoLarge"
        />
        <PrimaryBasicSlider
          accessibilityLabel="Off"
          minValue={0}
          maxValue={1}
          initialValue={0.3}
          valueChangeHandler={value => value}
          enabledState="disabled"
          showSliderValueWhenDisabled
        />
      </Section>
    </>
  )
}

/**
 * Counted from zero, 5 is the last of the six titles in `Bars`; a change to the number of titles
 * has to be carried over here. It is made outside the component so that renters of the page don't
 * build a new controller.
 */
const atTheEnd = new TabController(5)

function Bars() {
  const s = useS()
  // Tabs, cards, the icons on the cards and the scaled tile all report to this one line. Since a
  // card and the icon within it send different words, the line tells which of them answered a tap.
  const [heard, hear] = useHeard()
  // The titles also serve as React keys and as parts of the automation ids, such as `tab_`
  // followed by the title. They must therefore differ from each other, and a change in the wording
  // of the texts changes the ids.
  const titles = [s.overview, s.albums, s.tracks, s.compositions, s.credits, s.playlists]
  return (
    <>
      {heard}
      <TabNavigationBar
        type="standard"
        titles={titles}
        automationIds={titles.map(title => `tab_${title}`)}
        onTabSelected={index => hear(`tab ${index}`)}
      />
      <StandardSeparator />
      <TabNavigationBar
        type="heading"
        titles={titles}
        controller={atTheEnd}
        automationIds={titles.map(title => `heading_${title}`)}
        selectedLabelColorId={colorIds.sectionTitle}
        unselectedLabelColorId={colorIds.caption}
      />
      <StandardSeparator type="heavy" indent={24} endIndent={24} />
      <TitledSeparator title={s.discography} />
      <BaseDetailItemScrollView
        itemWidth={120}
        items={titles.map(title => (
          <InteractionHighlighter
            key={title}
            automationId={`card_${title}`}
            width={120}
            shape={{ borderRadius: 8 }}
            defaultColor="#7574f333"
            activatedColor="#7574f366"
            onTap={() => hear(`${title} tapped`)}
            onLongPress={() => hear(`${title} held`)}
          >
            <View style={{ height: 120, padding: 12, justifyContent: 'space-between' }}>
              <BodyText bodyTextType="bodyText2">{title}</BodyText>
              <InteractiveIcon
                automationId={`more_${title}`}
                accessibilityLabel={s.more}
                icon="more"
                hitAreaPadding={{ padding: 10 }}
                onTap={() => hear(`more about ${title}`)}
              />
            </View>
          </InteractionHighlighter>
        ))}
      />
      <InteractionScaler automationId="tile" onTap={() => hear('tile tapped')}>
        <InteractionHighlighter highlightCompositingMode="overlay" shape={{ borderRadius: 8 }}>
          <View
            style={{
              height: 80,
              justifyContent: 'center',
              padding: 16,
              borderRadius: 8,
              backgroundColor: '#f2453733',
            }}
          >
            <BodyText bodyTextType="bodyText1">Shrinks and grows, and is highlighted with it</BodyText>
          </View>
        </InteractionHighlighter>
      </InteractionScaler>
    </>
  )
}

function SignalPath() {
  // In order: connection type, quality, title, detail and icon. Titles are used as keys and must
  // differ. An `undefined` icon passes through `icon && …` and leaves the frame without one. `as
  // const` keeps the literal types, which plain strings would lose.
  const steps = [
    ['source', 'lossless', 'Source', 'FLAC 96kHz 24bit 2ch', 'track'],
    ['intermediate', 'enhanced', 'Sample rate conversion', '96kHz to 192kHz', undefined],
    ['intermediate', 'clipping', 'Volume leveling', '+3.2 dB', undefined],
    ['output', 'high', 'Living room', 'Streamer', 'volume'],
    ['output', 'low', 'Kitchen', 'Bluetooth', 'volume'],
  ] as const
  return (
    <View>
      {steps.map(([connectionType, quality, title, detail, icon]) => (
        <SignalPathElementFrame
          key={title}
          connectionType={connectionType}
          quality={quality}
          titleText={
            <BodyText bodyTextType="bodyText2" highlightValue>
              {title}
            </BodyText>
          }
          detailText={
            <BodyText bodyTextType="bodyText3" colorId={colorIds.caption}>
              {detail}
            </BodyText>
          }
          icon={icon && <Icon name={icon} />}
        />
      ))}
    </View>
  )
}

/**
 * The components are created inside the functions, so their state and the slider's timer begin
 * when a page is mounted and not when the module loads.
 */
export const togglePages = [
  themedPage('toggles', () => <Toggles />),
  themedPage('switches', () => <Switches />),
  themedPage('sliders', () => <Sliders />),
  themedPage('tabs and regions', () => <Bars />),
  themedPage('signal path', () => <SignalPath />),
]
