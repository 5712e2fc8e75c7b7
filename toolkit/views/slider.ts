import { type ElementProps, element } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface SliderProps extends ElementProps {
  /**
   * While a person holds the thumb it follows the finger; what the owner then gives as the value corrects it as soon as
   * the finger rests.
   */
  value: number
  minimumValue?: number
  maximumValue?: number
  /** Into how many equal steps the range is divided; none or 0 makes it continuous. */
  steps?: number
  /** It takes no input and shows no thumb. */
  disabled?: boolean
  /** With the value before the change. */
  onSlidingStart?: (value: number) => void
  onValueChange?: (value: number) => void
  onSlidingComplete?: (value: number) => void
  trackStyle?: StyleProp
  filledStyle?: StyleProp
  thumbStyle?: StyleProp
  /** Laid over that while a person holds it. */
  heldThumbStyle?: StyleProp
}

export const Slider = element<SliderProps>('slider')
