import { type ElementProps, element } from './basic.ts'

export interface FittedTextProps extends ElementProps {
  children: string
  /** It has so many lines even where they don't fit. */
  leastLines?: number
}

/**
 * A text that shows as many whole lines as its own box is high. Its content doesn't decide the height of that: give it a
 * place from top to bottom of something else, such as what stands beside it.
 */
export const FittedText = element<FittedTextProps>('fitted_text')
