import type { GradientThemeSpec } from './theme_specs.ts'

/** As a view's `backgroundImage`: from where one begins to read to the other side. */
export const asGradient = ({ colors }: GradientThemeSpec) =>
  `linear-gradient(calc(90deg * var(--way)), ${colors.join(', ')})`
