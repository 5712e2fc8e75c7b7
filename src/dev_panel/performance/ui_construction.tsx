import { PrimarySwitchButton } from '#src/design_system/controls/switches.tsx'
import { CommonEphemeralStore } from '#src/ui/performance/common_ephemeral_store.ts'
import { frameBuildTimeDisplayFlag } from '#src/ui/performance/frame_build_time_display.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'

const label = 'Enable build/raster build time overlay'

export function UiConstructionDevPanelSection() {
  const store = CommonEphemeralStore.instance
  useListenable(store)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
      <Text style={{ flex: 1 }}>{label}</Text>
      <PrimarySwitchButton
        value={store?.value(frameBuildTimeDisplayFlag) === true}
        valueChangeHandler={isOn => store?.put(isOn, frameBuildTimeDisplayFlag)}
        accessibilityLabel={label}
      />
    </View>
  )
}
