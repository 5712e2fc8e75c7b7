/*
 * Decides when a page shows that it is loading, and where. LongPageLoadingIndicator reads the page
 * state around it and works out from it, from the options of a LoadingIndicatorOptionsContainer
 * and from connectivity whether to show and after what delay. On narrow screens it draws the
 * indicator itself. On wide ones, inside a TabletPageLoadingHost, it mounts a reporter instead,
 * and the host draws one indicator for as long as at least one reporter is mounted.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { DelayedWidget } from '#src/design_system/controls/timed_displays.tsx'
import { LoadingIndicator, RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { coreKey, useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { type PageState, pageStateKey } from '#src/ui/page_states/page_state.ts'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'

// — What a page says about its loading —

interface LongPageLoadingIndicatorOptions {
  /** How long a page may load before that shows, in milliseconds. */
  readonly delay?: number | undefined
  /** Whether the tab that is seen still waits for what it is about. */
  readonly isTabContentLoading?: (() => boolean) | undefined
}

/**
 * The container makes a new value object each time it renders, so two values count as equal when
 * both their fields are.
 */
const optionsKey = inheritedKey<LongPageLoadingIndicatorOptions>(
  'loading options',
  (a, b) => a.delay === b.delay && a.isTabContentLoading === b.isTabContentLoading,
)

/** Rises from a page whose tabs load their content when they are selected. */
export class TabTarnContentLoadingNotification {
  /**
   * A function rather than a flag: Indicator calls it on each render and so gets the present
   * answer, though the notification was sent once.
   */
  readonly isLoading: () => boolean

  constructor(isLoading: () => boolean) {
    this.isLoading = isLoading
  }
}

/**
 * Keeps the latest notification from below and hands its function back down to the indicators;
 * until one has come, isTabContentLoading is undefined and counts as false.
 */
export function LoadingIndicatorOptionsContainer({
  delay,
  children,
}: Pick<LongPageLoadingIndicatorOptions, 'delay'> & { children?: ReactNode }) {
  // Holds the notification, not its function: React would take a bare function given to setTab for
  // an updater and call it.
  const [tab, setTab] = useState<TabTarnContentLoadingNotification>()
  const take = (notification: TabTarnContentLoadingNotification) => {
    setTab(notification)
    return true
  }
  return (
    <NotificationListener of={TabTarnContentLoadingNotification} onNotification={take}>
      <Inherited of={optionsKey} value={{ delay, isTabContentLoading: tab?.isLoading }}>
        {children}
      </Inherited>
    </NotificationListener>
  )
}

// — Wide screens have one indicator in the middle of the page —

/** Whether anything in a page is loading, whoever says so. */
class TabletPageLoadingReports extends ValueNotifier<boolean> {
  /**
   * Reporters are told apart by identity, so one that reports twice counts once, and the value
   * turns false only when the last has withdrawn.
   */
  readonly #loading = new Set<object>()

  report(reporter: object, isLoading: boolean): void {
    if (isLoading) this.#loading.add(reporter)
    else this.#loading.delete(reporter)
    this.value = this.#loading.size > 0
  }
}

const reportsKey = inheritedKey<TabletPageLoadingReports>('loading reports')

export function TabletPageLoadingHost({ children }: { children?: ReactNode }) {
  // Made once and kept for the life of the host, so that reporters and indicator share the same
  // set.
  const [reports] = useState(() => new TabletPageLoadingReports(false))
  return (
    <Inherited of={reportsKey} value={reports}>
      <View style={{ flex: 1 }}>
        {children}
        <TabletPageLoadingIndicator reports={reports} />
      </View>
    </Inherited>
  )
}

const TabletPageLoadingIndicator = ({ reports }: { reports: TabletPageLoadingReports }) =>
  useValue(reports) && (
    <View
      testID="tablet_page_loading_indicator"
      pointerEvents="none"
      style={[fill, { alignItems: 'center', justifyContent: 'center' }]}
    >
      <RoundLoadingIndicator />
    </View>
  )

/**
 * Being mounted is the report: it draws nothing, and its cleanup withdraws exactly the object that
 * its effect added.
 */
function TabletPageLoadingReporter({ reports }: { reports: TabletPageLoadingReports }) {
  useEffect(() => {
    const reporter = {}
    reports.report(reporter, true)
    return () => reports.report(reporter, false)
  }, [reports])
  return null
}

// — The indicator in a page's header —

const programmaticDelay = 1200
const momentaryTime = 300

/** Marches below a page's heading while what people come for is still on its way. */
export function LongPageLoadingIndicator({ isSuppressed = false }: { isSuppressed?: boolean }) {
  const state = useInherited(pageStateKey)
  // Indicator calls useCore, so without a core in the tree nothing below this line is rendered.
  if (!useInherited(coreKey)) return null
  return state && !isSuppressed ? <Indicator state={state} /> : <LoadingIndicator isVisible={false} />
}

function Indicator({ state }: { state: PageState }) {
  const { connectivity } = useCore()
  const options = useInherited(optionsKey)
  const reports = useInherited(reportsKey)
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(state)
  const { isLoading, loadInitiation, primaryContentReceived } = state
  // Once the primary content is there, further loading counts only if the selected tab says that
  // it still waits.
  const isWaiting = !primaryContentReceived || (options?.isTabContentLoading?.() ?? false)
  const isContentLoading =
    state.isExternalContentLoading ||
    (isLoading && !state.loadFailed && isWaiting && !connectivity.forcedOffline)
  // Needed only where the content indicator stays away, as when a page that has its content is
  // pulled.
  const isMomentary = useMomentary(isLoading && loadInitiation === 'interactive', !isContentLoading)
  const isShown = isContentLoading || isMomentary
  // A load that the program began gets 1200 ms before anything shows, one that the user began gets
  // none. A delay from the options wins over both, even 0, because ?? passes over only null and
  // undefined.
  const usualDelay = isShown && isLoading && loadInitiation === 'programmatic' ? programmaticDelay : 0
  const delay = options?.delay ?? usualDelay
  if (isWideScreen && reports)
    return (
      <DelayedWidget delay={delay}>
        {isShown && !primaryContentReceived && <TabletPageLoadingReporter reports={reports} />}
      </DelayedWidget>
    )
  return (
    <DelayedWidget delay={delay} placeholder={<LoadingIndicator isVisible={false} />}>
      <LoadingIndicator isVisible={isShown} />
    </DelayedWidget>
  )
}

/** Whoever pulls a page that has its content already sees for a moment that something happens: once for each load. */
function useMomentary(isPulled: boolean, isNeeded: boolean): boolean {
  const [status, setStatus] = useState<'inactive' | 'active' | 'completed'>('inactive')
  if (!isPulled && status !== 'inactive') setStatus('inactive')
  if (isPulled && isNeeded && status === 'inactive') setStatus('active')
  // The timer belongs to the active state alone. If the load ends before 300 have passed, the
  // status goes back to inactive and the cleanup cancels the timer; otherwise it becomes
  // completed, and stays so until isPulled is false, which keeps a long load from showing it
  // twice.
  useEffect(() => {
    if (status !== 'active') return
    const timer = clock.after(momentaryTime, () => setStatus('completed'))
    return () => timer.cancel()
  }, [status])
  return status === 'active'
}
