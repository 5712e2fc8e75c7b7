/*
 * Gives the duration and curve of an animation, and the display time of a passing message, by the
 * name of its kind. Two constant tables hold the numbers, and the name types are taken from their
 * keys, so a new row is at once a valid name and an unknown name does not compile.
 */
import { type Curve, easeInOut, easeInOutSine } from '#toolkit/curves.ts'

/**
 * The four numbers are the two control points of a cubic Bézier curve: x1, y1, x2, y2.
 */
const easeInOutQuad: Curve = [0.455, 0.03, 0.515, 0.955]
const easeInOutQuint: Curve = [0.83, 0, 0.17, 1]
const fastLinearToSlowEaseIn: Curve = [0.18, 1, 0.04, 1]
const lateStart: Curve = [0.5, 0, 0, 1]

/** How long each kind of animation takes, in milliseconds, and its curve: ease-in-out unless told otherwise. */
const animations = {
  generalWidgetStateTransition: [250],
  slowGeneralWidgetStateTransition: [550],
  activationStateTransition: [150, fastLinearToSlowEaseIn],
  deactivationStateTransition: [150, [0, 0, 0.5, 2]],
  proximityStateTransition: [300],
  generalHighlightPulsePeriod: [1000],
  regionContraction: [250],
  regionExpansion: [200],
  regionProportionalZoom: [125, 'linear'],
  verySlowGeneralColorTransition: [6000],
  slowGeneralColorTransition: [3000],
  generalColorTransition: [1200],
  fastGeneralColorTransition: [600, lateStart],
  veryFastGeneralColorTransition: [300, lateStart],
  slowGeneralWidgetPresentation: [1200, easeInOutQuint],
  generalWidgetPresentation: [700, easeInOutSine],
  slowGeneralCrossFade: [700, easeInOutQuad],
  generalCrossFade: [300],
  fastGeneralCrossFade: [200],
  veryFastGeneralCrossFade: [100],
  generalZoom: [250],
  slowGeneralWidgetSwap: [500, easeInOutQuad],
  mediumSlowGeneralWidgetSwap: [350],
  generalWidgetSwap: [250, lateStart],
  fastGeneralWidgetSwap: [125],
  generalWidgetRemoval: [250],
  fastGeneralWidgetRemoval: [125, lateStart],
  // The indicator knows itself how far it has to go, and how long that takes.
  largeLoadingIndicatorPan: [0, lateStart],
  autoScrollToPosition: [500, easeInOutSine],
  fastAutoScrollToPosition: [300, easeInOutSine],
} as const satisfies Record<string, readonly [number, Curve?]>

/**
 * Works because the table is checked with "satisfies": an annotation as Record would widen the
 * keys to any string.
 */
export type AnimationTypeSpecifier = keyof typeof animations

/** How long messages that go by themselves stay, in milliseconds. */
const displayEvents = {
  generalTransientMessageDisplay: 3000,
  generalTransientInteractiveMessageDisplay: 5000,
} as const

export type DisplayEventTypeSpecifier = keyof typeof displayEvents

export const durationOf = (type: AnimationTypeSpecifier): number => animations[type][0]
/**
 * A row with one entry has no curve of its own: generalZoom, [250], gets easeInOut, while
 * generalWidgetSwap, [250, lateStart], keeps lateStart.
 */
export const curveOf = (type: AnimationTypeSpecifier): Curve => animations[type][1] ?? easeInOut
export const displayTimeOf = (type: DisplayEventTypeSpecifier): number => displayEvents[type]
