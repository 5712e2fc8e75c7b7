/*
 * Forms the base for the drawers of single sound functions: a header, a description, and factories
 * for dropdowns, push buttons and sliders. Values are read through inForce, which has the defaults
 * filled in, and written through settings, the record of the selected preset. Changing that record
 * announces nothing by itself, so handlers call updateSelectedPreset after their last change. init
 * has to run before the texts in s are used. Sliders also remember the preset on which a gesture
 * began.
 */
import type { ComponentProps, ReactNode } from 'react'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import {
  type DSPSettings,
  setEnabledStateByInteraction,
  withDefaults,
} from '#src/records/sound/dsp_settings.ts'
import { RadioPushButtonGroup } from '#src/ui/controls/radio_push_buttons.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { DspPresetChangeBuilder } from '../drawers/dsp_preset_change_builder.tsx'
import { DspSettingsDrawer } from '../drawers/dsp_settings_drawer.tsx'
import {
  DspChoiceButtonLabel,
  DspSettingsDrawerHeader,
  DspSettingsDrawerSection,
  DspSettingsDropdown,
  DspSettingsPageDescription,
} from '../drawers/dsp_settings_drawer_parts.tsx'
import {
  DspSettingsValueSlider,
  type DspSettingsValueSliderProps,
} from '../drawers/dsp_settings_value_slider.tsx'

type SwitchedFunction = 'balance' | 'crossfeed' | 'volumeLeveling'

interface Choice<Id extends string> {
  /** Of each choice, in the order in which they stand. */
  titles: Readonly<Partial<Record<Id, string>>>
  /**
   * Undefined when no choice fits the present values, as with a crossfeed tuned by hand.
   */
  selected: Id | undefined
  onChosen: (id: Id) => void
  automationId: string
}

type SliderOptions = Pick<
  DspSettingsValueSliderProps,
  | 'title'
  | 'value'
  | 'min'
  | 'max'
  | 'minimumIncrement'
  | 'valueType'
  | 'automationId'
  | 'isVisible'
  | 'headerAlignment'
> & { set: (value: number) => void }

/** One function of the sound processing. Its controls change the record of the selected preset in place. */
export abstract class DspFunctionDrawer extends DspSettingsDrawer {
  protected s!: S
  protected abstract readonly title: PlainMessage
  protected abstract readonly description: PlainMessage
  /** Has a switch in the header. Whoever moves another control wants to hear it, and so switches it on. */
  protected readonly switchedFunction: SwitchedFunction | undefined
  /** For which a value is being set. Headphones that are unplugged meanwhile take theirs away. */
  #presetBeingSet: string | undefined

  protected override init(context: ViewContext): void {
    this.s = S.of(context)
  }

  /** To be changed in place. */
  protected get settings(): DSPSettings {
    // Looks up the selection at each call, so a handler that outlives a change of preset writes to
    // the new one. There must be a manager by then, or this throws.
    return this.core.dspPresetsManager!.selectedPreset.dspSettings
  }

  protected get inForce() {
    return withDefaults(this.settings)
  }

  header(): ReactNode {
    const { isWideScreen, switchedFunction } = this
    const toggle = (isEnabled: boolean) => {
      const settings = this.settings[switchedFunction!]
      // A switch that reports the state already stored leaves the preset alone, and no update goes
      // out.
      if (settings.isEnabled === isEnabled) return
      setEnabledStateByInteraction(settings, isEnabled, { forceState: true })
      this.updateSelectedPreset()
    }
    // The switch's props are spread in only when there is a switchedFunction. That is also why
    // toggle can assert it: without one, toggle is never handed out.
    return (
      <DspSettingsDrawerHeader
        title={this.s[this.title]}
        indicatorSize={isWideScreen ? 'fullScreenHeader' : 'normal'}
        switchSize={isWideScreen ? 'large' : 'standard'}
        {...(switchedFunction && {
          changeSource: this.core.dspPresetsManager,
          isEnabled: () => this.settings[switchedFunction].isEnabled,
          onEnabledChanged: toggle,
        })}
      />
    )
  }

  descriptionSliver(): ReactNode {
    return (
      <DspSettingsDrawerSection logSectionName="Description">
        <DspSettingsPageDescription text={this.s[this.description]} textSize={this.textSize} />
      </DspSettingsDrawerSection>
    )
  }

  /**
   * Changes the record without announcing it, so a button or switch handler calls
   * updateSelectedPreset afterwards. Does nothing in a drawer that has no switchedFunction.
   */
  protected switchOnByUse(): void {
    if (this.switchedFunction) setEnabledStateByInteraction(this.settings[this.switchedFunction], true)
  }

  // — What drawers are made of —

  /** Its content is built again whenever the preset changes. */
  protected section(name: string, build: () => ReactNode, padding?: Partial<Insets>): ReactNode {
    return (
      <DspPresetChangeBuilder core={this.core}>
        {() => (
          <DspSettingsDrawerSection logSectionName={name} padding={padding}>
            {build()}
          </DspSettingsDrawerSection>
        )}
      </DspPresetChangeBuilder>
    )
  }

  protected dropdown<Id extends string>({ label, ...choice }: Choice<Id> & { label: string }): ReactNode {
    return <ChoiceDropdown {...choice} label={label} textSize={this.textSize} />
  }

  protected pushButtons<Id extends string>({
    titles,
    selected,
    onChosen,
    automationId,
  }: Choice<Id>): ReactNode {
    // The value type includes undefined so that the group can stand with nothing selected; an
    // undefined id coming back is dropped before it reaches onChosen.
    return (
      <RadioPushButtonGroup<Id | undefined>
        sizeCategory={this.choiceButtonSize}
        value={selected}
        onValueChange={id => id && onChosen(id)}
        items={idsOf(titles).map(id => ({
          value: id,
          contentBuilder: () => <DspChoiceButtonLabel text={titles[id]!} textSize={this.textSize} />,
          automationId: `${automationId}_${id}`,
        }))}
      />
    )
  }

  protected slider({ set, ...props }: SliderOptions): ReactNode {
    // Used while the slider moves: stores the value, then switches the function on. The end of the
    // gesture gets plain set, which doesn't touch the switch.
    const use = (value: number) => {
      set(value)
      this.switchOnByUse()
    }
    // Lets a change through only while the preset on which the gesture began is still selected.
    // Say it began on preset A at -3 and B is selected halfway: a move to -6 then skips the
    // handler and returns the value the slider was built with, so B's record isn't overwritten.
    const forItsPreset = (change: (value: number) => number) => (value: number) =>
      this.#presetBeingSet === this.#presetId ? change(value) : props.value
    return (
      <DspSettingsValueSlider
        {...props}
        textSize={this.textSize}
        onChangeStart={() => {
          this.#presetBeingSet = this.#presetId
        }}
        onChanged={forItsPreset(this.standardValueChangeHandler(use, true))}
        onChangeEnd={forItsPreset(this.standardValueChangeHandler(set, false))}
      />
    )
  }

  get #presetId(): string | undefined {
    return this.core.dspPresetsManager?.selectedPreset.dspPresetId
  }
}

/**
 * Object.keys keeps the order of writing for ordinary names, and the controls show it. Ids that
 * look like whole numbers would be moved to the front in ascending order, so they don't suit as
 * ids here.
 */
const idsOf = <Id extends string>(titles: Readonly<Partial<Record<Id, string>>>) =>
  Object.keys(titles) as Id[]

/** A dropdown with a text for each choice. */
export const ChoiceDropdown = <Id extends string>({
  titles,
  selected,
  onChosen,
  ...props
}: Choice<Id> & Pick<ComponentProps<typeof DspSettingsDropdown>, 'label' | 'textSize'>) => (
  <DspSettingsDropdown
    {...props}
    selectedId={selected}
    items={idsOf(titles).map(identifier => ({ identifier, title: titles[identifier]! }))}
    onChanged={identifier => {
      // The cast holds as long as the dropdown reports one of its own items, since their
      // identifiers are the keys of titles.
      onChosen(identifier as Id)
      return identifier
    }}
  />
)
