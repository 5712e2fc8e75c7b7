import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { phone } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { OneBoxCubit, oneBoxCubitKey } from '#src/design_system/controls/tiles/one_box.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useBackgroundColorRequest } from '#src/ui/backgrounds/app_background_color.tsx'
import type { BackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { type PageState, pageStateKey } from '#src/ui/page_states/page_state.ts'
import { PageFrameTimingTargetChangeNotification } from '#src/ui/performance/page_frame_timing_target.ts'
import { ToastInitiatorBusEventListener } from '#src/ui/toasts/toast_initiator.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { PullToRefresh } from '#toolkit/views/pull_to_refresh.tsx'
import { useSeen } from '#toolkit/views/seen.tsx'
import { LoadingIndicatorOptionsContainer, TabletPageLoadingHost } from './page_loading_indicators.tsx'
import { PageReloadPromptHost } from './page_reload_prompt.tsx'

/** What the nearest page has behind its content. */
export const pageAccentKey = inheritedKey<BackgroundAccentContentGenerator | undefined>('page accent')

/** The state of the page around, if it is of this kind, and its changes. */
export function usePageState<State extends PageState>(
  kind: abstract new (...parameters: never[]) => State,
): State | undefined {
  const nearest = useInherited(pageStateKey)
  const state = nearest instanceof kind ? nearest : undefined
  useListenable(state)
  return state
}

/** Rises from a page whenever its data, or their loading, have changed. */
class PageStateChangeNotification {}

export interface BasePageProps<State extends PageState> {
  /** Names it in logs. */
  pageLabel: string
  /** Called once; the page disposes it. It usually begins to load in its constructor. */
  createPageState: (core: Core) => State
  /** Whether it can be pulled, and loads again by itself after a failure. */
  isSupportingInteractiveRefresh?: boolean
  /** Whether the views below find the state. Without it nobody is told that loading has failed. */
  providesPageState?: boolean
  /** Loads again whenever somebody comes back to it, instead of only after a failure. */
  refreshesOnReturn?: boolean
  /** Done besides loading again, when the page above has gone. */
  onReturn?: (state: State) => void
  /** … and when it is pulled. */
  onRefresh?: (state: State) => void
  /** Called once, when there is a state. */
  createAccent?: (state: State, core: Core) => BackgroundAccentContentGenerator
  /** Whether the page shows classical music, which changes its colours. Without an answer they stay as they are. */
  isClassical?: (state: State) => boolean | undefined
  /** The one with which its panels begin to take turns, in `OneBoxCubit`. */
  firstPanelColor?: number
  /** How long the page may load before that shows, in milliseconds, where the usual time isn't right. */
  loadingIndicatorDelay?: number
  /** Isn't called again when the state changes: what the views show of it they follow themselves. */
  children: (state: State) => ReactNode
}

/** The frame of a page: it keeps the page's state, loads it again when there is reason to, and says when that fails. */
export function BasePage<State extends PageState>(props: BasePageProps<State>) {
  const { pageLabel, isSupportingInteractiveRefresh = true, providesPageState = true } = props
  const s = useS()
  const core = useCore()
  const context = useViewContext()
  const { state, accent, panelColors } = usePageParts(props, core)
  const latest = useRef(props)
  latest.current = props

  const needsRefresh = () => !state.isLoading && state.loadFailed && !core.connectivity.isOffline
  useReturn(context, () => {
    if (isSupportingInteractiveRefresh && (props.refreshesOnReturn || needsRefresh())) state.reload()
    props.onReturn?.(state)
  })
  useValueHandler(phone.lifecycle.state, lifecycle => {
    const isMeant = isSupportingInteractiveRefresh && lifecycle === 'resumed' && context.route?.isCurrent
    if (isMeant && needsRefresh()) state.reload()
  })

  const refresh = useCallback(() => {
    state.reload('interactive')
    latest.current.onRefresh?.(state)
    return state.refreshFinished
  }, [state])
  const mayRefresh = useCallback(() => {
    const { isOnline, showsOfflineContent } = core.connectivity
    return isOnline && !showsOfflineContent
  }, [core])

  const content = (
    <Inherited of={oneBoxCubitKey} value={panelColors}>
      {props.children(state)}
    </Inherited>
  )
  const color = useThemeColor(colorIds.white)
  const backgroundColor = useThemeColor(colorIds.action)
  return (
    <Inherited of={pageStateKey} value={providesPageState ? state : undefined}>
      <Inherited of={pageAccentKey} value={accent}>
        <UiLogPoint pageName={pageLabel}>
          <FrameTimingTarget name={pageLabel} />
          {providesPageState && <Follower state={state} accent={accent} isClassical={props.isClassical} />}
          <LoadingIndicatorOptionsContainer delay={props.loadingIndicatorDelay}>
            <TabletPageLoadingHost>
              <PageReloadPromptHost state={providesPageState ? state : undefined}>
                <TabletPageMargin>
                  {isSupportingInteractiveRefresh ? (
                    <PullToRefresh
                      distance={40}
                      strokeWidth={2.5}
                      color={color}
                      backgroundColor={backgroundColor}
                      indicatorLabel={s.loadingDots}
                      mayRefresh={mayRefresh}
                      onRefresh={refresh}
                      style={{ flex: 1 }}
                    >
                      <ToastInitiatorBusEventListener>{content}</ToastInitiatorBusEventListener>
                    </PullToRefresh>
                  ) : (
                    content
                  )}
                </TabletPageMargin>
              </PageReloadPromptHost>
            </TabletPageLoadingHost>
          </LoadingIndicatorOptionsContainer>
        </UiLogPoint>
      </Inherited>
    </Inherited>
  )
}

/** Made before anything is shown, and gone with the page. */
function usePageParts<State extends PageState>(
  { createPageState, createAccent, firstPanelColor: startingIndex }: BasePageProps<State>,
  core: Core,
) {
  const [parts] = useState(() => {
    // The page itself comes first.
    core.preventSync()
    const state = createPageState(core)
    return {
      state,
      accent: createAccent?.(state, core),
      panelColors: new OneBoxCubit({ startingIndex }),
    }
  })
  useEffect(
    () => () => {
      parts.accent?.dispose()
      parts.state.dispose()
    },
    [parts],
  )
  return parts
}

/** While the page is seen, the times that frames take are its own. */
function FrameTimingTarget({ name }: { name: string }) {
  const context = useViewContext()
  const isSeen = useSeen()
  useEffect(() => {
    if (isSeen) context.notify(new PageFrameTimingTargetChangeNotification('setTarget', name))
  }, [context, isSeen, name])
  return null
}

/** Tells what is above and behind the page of each change, without building the page again. */
function Follower<State extends PageState>({
  state,
  accent,
  isClassical,
}: {
  state: State
  accent: BackgroundAccentContentGenerator | undefined
  isClassical: ((state: State) => boolean | undefined) | undefined
}) {
  const context = useViewContext()
  useListenable(state)
  const { version } = state
  const known = useRef(false)
  known.current = isClassical?.(state) ?? known.current
  const isClassicalNow = known.current
  useBackgroundColorRequest(context, isClassicalNow ? 'classical' : 'standard')
  useEffect(() => accent?.setIsClassical(isClassicalNow), [accent, isClassicalNow])
  useEffect(() => {
    if (version > 0) context.notify(new PageStateChangeNotification())
  }, [context, version])
  return null
}

/** Calls `handler`, as it is by then, whenever the route above the view's own has gone. */
function useReturn(context: ViewContext, handler: () => void): void {
  const latest = useRef(handler)
  latest.current = handler
  useEffect(() => {
    const { navigator, route } = context
    if (!navigator || !route) return
    let wasCurrent = route.isCurrent
    const follow = () => {
      const { isCurrent } = route
      const hasReturned = isCurrent && !wasCurrent
      wasCurrent = isCurrent
      if (hasReturned) latest.current()
    }
    navigator.addListener(follow)
    return () => navigator.removeListener(follow)
  }, [context])
}
