import { type ReactNode, useEffect, useRef } from 'react'
import { clock } from '#common/clock.ts'
import { phone } from '#platform/phone.ts'
import { bus } from '#src/events/event_bus.ts'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { ScrollToTopEvent } from '#src/ui/navigation/scroll_to_top_event.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TouchWatch } from '#toolkit/views/touch_area.ts'

/** Tablets tell of touches near their status bar a second time, as taps on it. */
const echoTime = 500

/** A tap on the phone's status bar leads back to the top of the page. */
export function StatusBarScrollToTop({ children }: { children?: ReactNode }) {
  const context = useViewContext()
  const lastRelease = useRef(0)
  useEffect(() => {
    const onTap = () => {
      const isEcho = clock.now() - lastRelease.current <= echoTime
      if (!(appUiConfigurationOf(context).isWideScreen && isEcho))
        bus.emit(new ScrollToTopEvent('iosStatusBarTapped'))
    }
    const subscription = phone.statusBar.taps.subscribe(onTap)
    return () => subscription.unsubscribe()
  }, [context])
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <TouchWatch
        onRelease={time => {
          lastRelease.current = time
        }}
      />
      {children}
    </View>
  )
}
