import { memo, type ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import type { TransitionProps } from '../transitions.ts'
import { Contained } from '../tree/contained.tsx'
import { useListenable } from '../tree/follow.ts'
import { Inherited } from '../tree/inherited.tsx'
import { routeKey } from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'
import { keptValuesKey } from './kept_values.ts'
import type { Route } from './route.ts'
import { Seen } from './seen.tsx'

interface RouteElementProps extends ElementProps, TransitionProps {
  barrier?: { color?: string; blur?: number }
  /** Nothing of it is painted. */
  isCovered: boolean
  /** It takes no touches and no focus, and a screen reader passes it over. */
  isInert: boolean
  /** The same at any moment, for the phone. */
  takesTouches: () => boolean
  onBarrierPress?: () => void
  swipesBack: boolean
  /** A finger begins to move it away; it lies in its place again. */
  onSwipeStart: () => void
  onSwipeEnd: () => void
  onSwipedBack: () => void
  children?: ReactNode
}
const RouteElement = element<RouteElementProps>('route')

/** A route on its navigator. `view` takes the place of what the route itself would build. */
export function RouteView({
  route,
  isCovered,
  view,
}: {
  route: Route
  isCovered: boolean
  view?: ReactNode
}) {
  useListenable(route)
  const { navigator, barrier, dialogLabel } = route
  const goBack = () => unawaited(navigator!.maybePop(), 'Going back')
  return (
    <RouteElement
      transition={route.transition}
      status={route.status.value}
      barrier={barrier && { color: barrier.color, blur: barrier.blur }}
      isCovered={isCovered}
      isInert={!route.isCurrent}
      takesTouches={() => route.isCurrent}
      accessibilityRole={dialogLabel === undefined ? undefined : 'dialog'}
      accessibilityLabel={dialogLabel}
      onMoved={direction => navigator?.transitionEnded(route, direction)}
      onBarrierPress={barrier?.isDismissible ? goBack : undefined}
      swipesBack={route.swipesBack && !route.isFirst}
      onSwipeStart={() => navigator?.swipe(route, true)}
      onSwipeEnd={() => navigator?.swipe(route, false)}
      onSwipedBack={goBack}
    >
      <Inherited of={routeKey} value={route}>
        <Inherited of={keptValuesKey} value={route.kept}>
          <Seen when={!isCovered}>
            {(!isCovered || route.maintainState) && (
              <Contained what={`The route ${route.name ?? 'without a name'}`}>
                {view ?? <Built route={route} builds={route.builds} />}
              </Contained>
            )}
          </Seen>
        </Inherited>
      </Inherited>
    </RouteElement>
  )
}

/** Builds the route's view once, and again only when the route says so. */
const Built = memo(({ route }: { route: Route; builds: number }) => route.build())
