/*
 * Renders one switch row for each entry of a small flag table. The switches hold no state of their
 * own: they show what the ephemeral store has under the flag, a flip writes back to it, and
 * following the store renders the section again.
 */
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { holdRootScreenFlag } from '#src/car/carplay/host/host_calls.ts'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { frameBuildTimeDisplayFlag } from '#src/ui/performance/frame_build_time_display.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'

const switches = [
  { flag: frameBuildTimeDisplayFlag, label: 'Enable build/raster build time overlay' },
  { flag: holdRootScreenFlag, label: 'Hold the CarPlay root screen' },
]

export function UiConstructionDevPanelSection() {
  // The store may be absent. Then the switches all read as off, and flipping one writes nothing.
  const store = CommonEphemeralStore.instance
  useListenable(store)
  return (
    <View style={{ gap: 8 }}>
      {switches.map(({ flag, label }) => (
        <View key={flag} style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
          <Text style={{ flex: 1 }}>{label}</Text>
          <PrimarySwitchButton
            value={store?.value(flag) === true}
            valueChangeHandler={isOn => store?.put(isOn, flag)}
            accessibilityLabel={label}
          />
        </View>
      ))}
    </View>
  )
}
