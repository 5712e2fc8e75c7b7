import { useState } from 'react'
import { easeInOut } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { LookProps } from '#toolkit/views/looks.ts'
import type { Style } from '#toolkit/views/style.ts'
import type { StateFlag, StateFlags } from '../themes/state_property.ts'
import type { ThemeDefinition } from '../themes/theme_definition.ts'

export type WidgetEnabledState = 'enabled' | 'disabled'
/** Pressed, selected or on. What is indeterminate shows neither. */
export type WidgetActivationState = 'activated' | 'deactivated' | 'indeterminate'
/** Each control has sizes of its own for these. */
export type WidgetSizeCategory = 'large' | 'standard' | 'small' | 'tiny'

/** What the phone knows of a control. Whether it is pressed, hovered over or focused is the page's business. */
export interface WidgetStateData {
  enabledState?: WidgetEnabledState
  activationState?: WidgetActivationState
}

export function stateFlagsOf({ enabledState, activationState }: WidgetStateData): StateFlags {
  const flags = new Set<StateFlag>()
  if (enabledState === 'disabled') flags.add('disabled')
  if (activationState === 'activated') flags.add('selected').add('pressed')
  return flags
}

/**
 * What an `InteractionScaler` or `InteractionHighlighter` tells the controls in it, which then behave as it does. That
 * they look pressed and hovered over along with it is up to the page, by `mirrorsPress`.
 */
export const interactionStateKey = inheritedKey<WidgetEnabledState>('interaction state')

/** A view's style at rest, and what the page lays over it by itself. */
export interface Looks extends LookProps {
  style: Style
}

/** `states` are those that hold anyway. */
export function looksOf(styleOf: (states: StateFlags) => Style, states: StateFlags): Looks {
  return {
    style: styleOf(states),
    hoveredStyle: styleOf(new Set([...states, 'hovered'])),
    pressedStyle: styleOf(new Set([...states, 'hovered', 'pressed'])),
  }
}

/**
 * A value that the owner of a control gives, and that the control may change by itself. The owner's holds again
 * whenever `word` is another one: the value itself, or the control's `props` for each time that the owner renders it.
 */
export function useGivenValue<T>(given: T, word: unknown): [value: T, change: (value: T) => void] {
  const [own, setOwn] = useState<{ value: T; word: unknown }>()
  const holds = own !== undefined && Object.is(own.word, word)
  // Forgotten at once, since the owner may come back to what it said before.
  if (own && !holds) setOwn(undefined)
  return [holds ? own.value : given, value => setOwn({ value, word })]
}

/** How a control goes over from one state to another, without a theme at once. */
export interface InteractionMotions {
  motion: Motion
  lookMotions: Required<LookProps>['lookMotions']
}

const motionsOf = new WeakMap<ThemeDefinition, InteractionMotions>()
const atOnce: Motion = { duration: 0, curve: easeInOut }
const withoutTheme: InteractionMotions = {
  motion: atOnce,
  lookMotions: { press: atOnce, release: atOnce, hover: atOnce },
}

export function interactionMotions(theme: ThemeDefinition | undefined): InteractionMotions {
  if (!theme) return withoutTheme
  let motions = motionsOf.get(theme)
  if (!motions) {
    motions = {
      motion: theme.motionForAnimationType('generalWidgetStateTransition'),
      lookMotions: {
        press: theme.motionForAnimationType('activationStateTransition'),
        release: theme.motionForAnimationType('deactivationStateTransition'),
        hover: theme.motionForAnimationType('proximityStateTransition'),
      },
    }
    motionsOf.set(theme, motions)
  }
  return motions
}
