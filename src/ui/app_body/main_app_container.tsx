import { useEffect, useRef } from 'react'
import type { NullableObjValueWrapper } from '#common/change_notifier.ts'
import { phone } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { Bits } from '#src/bits/bits.ts'
import type { Core } from '#src/core/core.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { AppBody } from '#src/ui/app_body/app_body.tsx'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { objectMenusKey } from '#src/ui/menus/object_menus.ts'
import { allObjectMenus } from '#src/ui/object_menus/all_object_menus.tsx'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'

// One element for good: it isn't rendered again when the `Core` tells of a change.
const appBody = (
  <Inherited of={objectMenusKey} value={allObjectMenus}>
    <AppBody />
  </Inherited>
)

/** The main application. It shows as soon as the `Core` has its library and knows who listens, and while there is a `Core`. */
export function MainAppContainer({ activeCore }: { activeCore: NullableObjValueWrapper<Core> }) {
  useEffect(passOnLifecycle, [])
  const core = useReadyCore(activeCore)
  useRoutesEndWith(core)
  return core && <CoreScope core={core}>{appBody}</CoreScope>
}

function useReadyCore(activeCore: NullableObjValueWrapper<Core>): Core | undefined {
  useListenable(activeCore)
  const core = activeCore.value
  useListenable(core)
  const shown = useRef<Core>(undefined)
  if (core?.initialSyncCompleted && core.profile) shown.current = core
  return shown.current === core ? core : undefined
}

/** Sheets, menus and the like stand above the application. They speak of its `Core`, and go with it. */
function useRoutesEndWith(core: Core | undefined): void {
  const context = useViewContext()
  useEffect(() => {
    const overlays = Overlays.of(context)
    return core && (() => overlays?.clear())
  }, [core, context])
}

/** Tells the rest of the application when it comes to the foreground and leaves it. */
function passOnLifecycle(): () => void {
  const { state } = phone.lifecycle
  const listener = () => {
    const { value } = state
    if (!value) return
    bus.emit(new Event('MusicAppSharedEvent.appLifecycleChanged', value))
    Bits.notifyDidChangeAppLifecycleState(value)
    Analytics.notifyDidChangeAppLifecycleState(value)
  }
  state.addListener(listener)
  return () => state.removeListener(listener)
}
