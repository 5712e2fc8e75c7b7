import type { GradientThemeSpec } from './theme_specs.ts'

/** As a view's `backgroundImage`: from one side to the other. */
export const asGradient = ({ colors }: GradientThemeSpec) => `linear-gradient(to right, ${colors.join(', ')})`
