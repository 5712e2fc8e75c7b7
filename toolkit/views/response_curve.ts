import type { IirSos } from '#common/iir_filter.ts'
import type { GradientFill } from '../drawing.ts'
import type { Motion } from '../motion.ts'
import type { ResponseRange } from '../response_line.ts'
import { type ElementProps, element } from './basic.ts'

export interface ResponseCurveProps extends ElementProps {
  /** The filters that a tone passes, one after the other. */
  sections: readonly IirSos[]
  range: ResponseRange
  fill?: GradientFill
  /** How the curve goes over to that of other filters; left out, it is there at once, as it must be under a finger. */
  blend?: Pick<Motion, 'duration' | 'curve'>
}

/**
 * How much louder or softer filters make each frequency, in the colour of the text around. The page works it out for its
 * own pixels, so that a curve that follows a finger takes no more than a few numbers from the phone.
 */
export const ResponseCurve = element<ResponseCurveProps>('response_curve')
