/*
 * Lays a control for the playback measurement over a page's content when a feature flag allows it.
 * The control owns one PlaybackPerformanceTest, redraws when that notifies, and shows either a
 * button to start or a console with buttons to close and submit. Taps only call the test's
 * methods; what is shown follows from its state and text.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { FeatureFlags } from '#src/bits/feature_flags.ts'
import { ImperativeButton, PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAnswerOf, useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { PlaybackPerformanceTest } from './playback_performance_test.ts'

export interface PlaybackPerformanceTestingProps {
  trackIds: readonly string[]
  children?: ReactNode
}

/** For the page of a playlist: where it is switched on, testers can measure how fast its tracks start. */
export function PlaybackPerformanceTesting({ trackIds, children }: PlaybackPerformanceTestingProps) {
  // Returns the content without a wrapper. The hooks are in TestControl, so leaving early here
  // doesn't change their order.
  if (!FeatureFlags.enablePlaybackBenchmarking) return children
  return (
    <View style={{ flex: 1 }}>
      {children}
      <View style={{ position: 'absolute', start: 10, end: 30, top: 85 }} pointerEvents="box-none">
        <TestControl trackIds={trackIds} />
      </View>
    </View>
  )
}

function TestControl({ trackIds }: { trackIds: readonly string[] }) {
  const core = useCore()
  // Made in the initializer, so that redraws keep the same test and its progress.
  const [test] = useState(() => new PlaybackPerformanceTest(core))
  useListenable(test)
  // Leaving the page ends a running test; otherwise it would go on playing tracks.
  useEffect(() => () => test.dispose(), [test])
  // Closing brings the state back to 'idle' and thus this button, ready for another run.
  if (test.state === 'idle')
    return (
      <PrimaryButton
        sizeCategory="small"
        automationId="run_performance_test"
        onTap={() => unawaited(test.run(trackIds), 'a performance test')}
        style={{ margin: 5, opacity: 0.8 }}
      >
        Run Playback Performance Test
      </PrimaryButton>
    )
  // Stands for 'running' and 'finished' alike; a refused playlist stays 'running' and so offers
  // only to close.
  return (
    <View style={{ height: 200, padding: 10, borderRadius: 10, backgroundColor: '#ffffff', gap: 10 }}>
      <Console text={test.console} />
      <View style={{ flexDirection: 'row', gap: 10 }}>
        <ImperativeButton
          sizeCategory="small"
          automationId="close_performance_test"
          onTap={() => test.close()}
        >
          Close
        </ImperativeButton>
        {test.state === 'finished' && (
          <PrimaryButton
            sizeCategory="small"
            automationId="submit_performance_test"
            onTap={() => unawaited(test.submit(), 'reporting a performance test')}
          >
            Submit results
          </PrimaryButton>
        )}
      </View>
    </View>
  )
}

/** Shows its end. Lines aren't broken: some of them are rows of a table. */
function Console({ text }: { text: string }) {
  const [handle] = useState(() => new ScrollHandle())
  // Undefined while the handle has no position, before the view is laid out.
  const end = useAnswerOf(handle, () => handle.position?.maxExtent)
  // Runs when the extent changes, not at each redraw, so someone who scrolls up stays there until
  // the text grows taller.
  useEffect(() => {
    if (end !== undefined) handle.jumpTo(end)
  }, [handle, end])
  // The outer view scrolls down through the lines, the inner one sideways along rows that are too
  // wide.
  return (
    <ScrollView handle={handle} style={{ flex: 1 }}>
      <ScrollView horizontal>
        <Text
          testID="performance_test_console"
          style={{ fontFamily: 'Menlo', fontSize: 10, color: '#000000', whiteSpace: 'pre' }}
        >
          {text}
        </Text>
      </ScrollView>
    </ScrollView>
  )
}
