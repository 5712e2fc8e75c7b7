/*
 * Lays out the button controls in their kinds, sizes and enabled states, so that they can be
 * compared side by side. Most sections come from nested loops over shared lists of sizes and
 * states, so a value added there appears for several kinds at once. The composed buttons run on
 * local state instead, where one tap changes what other controls on the page show.
 */
import { type ComponentType, useState } from 'react'
import type { ButtonProps } from '#src/design_system/controls/buttons/buttons.tsx'
import * as buttons from '#src/design_system/controls/buttons/buttons.tsx'
import * as composed from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { MarchingDashLoadingIndicator } from '#src/design_system/controls/indicators/marching_dash_loading_indicator.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import type { WidgetSizeCategory } from '#src/design_system/controls/interaction_state.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Section, useHeard, wrapped } from './section.tsx'
import { themedPage } from './themed_page.tsx'

/**
 * Order matters: the icon buttons append 'tiny' to this list and look up their icon size by
 * position.
 */
const sizes: WidgetSizeCategory[] = ['large', 'standard', 'small']
const states = ['enabled', 'disabled'] as const

/**
 * Taken out of the namespace because these are used by bare name in several places; the icon
 * buttons are reached through the namespace itself.
 */
const { PrimaryButton, SecondaryButton, TransparentButton, ImperativeButton, WhiteTextButton } = buttons

/**
 * Renders 30 buttons: five kinds, two states and three sizes. Each identifier joins label, size
 * and state, so it follows the localized label and changes with the language.
 */
function TextButtons() {
  const s = useS()
  const [heard, hear] = useHeard()
  // Pairs a component with its label. The label is also the key of the section, so no two kinds
  // may have the same one.
  const kinds: [ComponentType<ButtonProps>, string][] = [
    [PrimaryButton, s.save],
    [SecondaryButton, s.cancel],
    [TransparentButton, s.more],
    [ImperativeButton, s.delete],
    [WhiteTextButton, s.done],
  ]
  // The section title is the name of the component function itself, so renaming a component
  // renames its section. White text would be lost on a light page, hence the dark ground for that
  // one kind; for the others the condition yields false, which adds no style.
  return (
    <>
      {heard}
      {kinds.map(([Kind, label]) => (
        <Section key={label} title={Kind.name}>
          {states.map(enabledState => (
            <View
              key={enabledState}
              style={[wrapped, Kind === WhiteTextButton && { backgroundColor: '#444' }]}
            >
              {sizes.map(sizeCategory => (
                <Kind
                  key={sizeCategory}
                  automationId={`${label}_${sizeCategory}_${enabledState}`}
                  sizeCategory={sizeCategory}
                  enabledState={enabledState}
                  onTap={() => hear(`${label} pressed`)}
                  onLongPress={() => hear(`${label} held`)}
                >
                  {label}
                </Kind>
              ))}
            </View>
          ))}
        </Section>
      ))}
    </>
  )
}

/** Longer than there is room, and as wide as their place. */
function OtherWidths() {
  const s = useS()
  // The long label has to fit into 200, and the button under it takes that full width by
  // percentage. In the row, both buttons have flex 1 and split what remains after the gap of 12
  // evenly, whatever the length of their labels.
  return (
    <Section title="Other widths">
      <View style={{ width: 200, gap: 12 }}>
        <PrimaryButton>{s.alwaysAllowDownloadsOnCellular}</PrimaryButton>
        <SecondaryButton style={{ width: '100%' }}>{s.cancel}</SecondaryButton>
      </View>
      <View style={{ flexDirection: 'row', gap: 12 }}>
        <SecondaryButton style={{ flex: 1 }}>{s.cancel}</SecondaryButton>
        <PrimaryButton style={{ flex: 1 }}>{s.save}</PrimaryButton>
      </View>
    </Section>
  )
}

/**
 * Returns an array of sections without a wrapper, so each needs its own key. That key is the
 * component's name, which must therefore differ between the kinds.
 */
function IconButtons() {
  const kinds = [
    buttons.PrimaryIconButton,
    buttons.PrimaryOutlinedIconButton,
    buttons.SecondaryIconButton,
    buttons.GreyOneBoxIconButton,
  ]
  // The index links size category and icon size: large 28, standard 24, small 18, tiny 10. Both
  // lists must keep the same order and length, or icons get the wrong size or none. The const
  // assertion on 'tiny' keeps its literal type; without it the array would widen to plain strings,
  // which the size prop does not take.
  return kinds.map(Kind => (
    <Section key={Kind.name} title={Kind.name}>
      {states.map(enabledState => (
        <View
          key={enabledState}
          style={[wrapped, Kind === buttons.GreyOneBoxIconButton && { backgroundColor: '#444' }]}
        >
          {[...sizes, 'tiny' as const].map((sizeCategory, index) => (
            <Kind
              key={sizeCategory}
              accessibilityLabel="Shuffle"
              sizeCategory={sizeCategory}
              enabledState={enabledState}
            >
              <Icon name="shuffle" size={[28, 24, 18, 10][index]} />
            </Kind>
          ))}
        </View>
      ))}
    </Section>
  ))
}

/**
 * Holds two independent states, one for the waiting button and one for visibility. The second
 * reaches further than its own section, as it also switches the dash indicators at the end of the
 * page.
 */
function ComposedButtons() {
  const s = useS()
  // Goes round in a circle, one step per tap handled: ready, waiting, done, ready. No timer is
  // involved, so waiting lasts until the button passes on another tap.
  const [phase, setPhase] = useState<'ready' | 'waiting' | 'done'>('ready')
  const [isVisible, setIsVisible] = useState(true)
  // In the done phase the label gives way to a check icon and squareContent is set along with it,
  // so the two must change together. The indicator without a value gets the key 'turning'. That
  // fallback uses ?? and not ||, because 0 is a real value here and has to keep its own key.
  return (
    <>
      <Section title="ActionWaitButton">
        <View style={wrapped}>
          <composed.ActionWaitButton
            automationId="download"
            waiting={phase === 'waiting'}
            squareContent={phase === 'done'}
            accessibilityLabel={s.download}
            onTap={() => setPhase(phase === 'ready' ? 'waiting' : phase === 'waiting' ? 'done' : 'ready')}
          >
            {phase === 'done' ? <Icon name="check" size={20} /> : s.download}
          </composed.ActionWaitButton>
          {sizes.map(sizeCategory => (
            <composed.ActionWaitButton
              key={sizeCategory}
              waiting
              squareContent={false}
              accessibilityLabel={s.download}
              sizeCategory={sizeCategory}
            />
          ))}
        </View>
      </Section>
      <Section title="ZoomVisibilityPrimaryButton">
        <View style={[wrapped, { height: 48 }]}>
          <SecondaryButton automationId="zoom" onTap={() => setIsVisible(!isVisible)}>
            {isVisible ? s.hide : s.show}
          </SecondaryButton>
          <composed.ZoomVisibilityPrimaryButton visible={isVisible}>
            {s.done}
          </composed.ZoomVisibilityPrimaryButton>
        </View>
      </Section>
      <Section title="Play buttons">
        <View style={wrapped}>
          <composed.PrimaryPlayButton label={s.playNow} />
          {([...sizes, 'tiny'] as const).map(sizeCategory => (
            <composed.PrimaryPlayIconButton
              key={sizeCategory}
              accessibilityLabel={s.playNow}
              sizeCategory={sizeCategory}
            />
          ))}
        </View>
      </Section>
      <Section title="Activity">
        {([undefined, 0, 0.3, 1] as const).map(value => (
          <View key={value ?? 'turning'} style={{ width: 32 }}>
            <RoundProgressIndicator value={value} backgroundColor="#8886" accessibilityLabel={s.download} />
          </View>
        ))}
        {(['shortInline', 'longHeading', 'errorHeading'] as const).map(indicatorType => (
          <MarchingDashLoadingIndicator
            key={indicatorType}
            indicatorType={indicatorType}
            active={isVisible}
          />
        ))}
      </Section>
    </>
  )
}

/**
 * Unlike a routed page, a themed page is one entry of the list, so nothing is spread here.
 */
export const buttonPages = [
  themedPage('button widths', () => <OtherWidths />),
  themedPage('buttons', () => <TextButtons />),
  themedPage('icon buttons', () => <IconButtons />),
  themedPage('more buttons', () => <ComposedButtons />),
]
