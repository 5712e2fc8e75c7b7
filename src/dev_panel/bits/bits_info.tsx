/*
 * Lists the bits with the value of the service on the left and a control for the override on the
 * right. BitsInfo reads the current bits from Bits at each render, filters and orders them, and
 * leaves each row to BitInfo. Changes go straight to Bits, and the bus event "bits.updated" brings
 * them back into the view, so the filter text is the only state kept here.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Bit } from '#src/bits/bit.ts'
import { BitOverrideView } from '#src/bits/bit_override_view.ts'
import { Bits } from '#src/bits/bits.ts'
import { SearchTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { useLastBusEvent } from '#src/ui/layout/following.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { PanelButton } from '../panel_button.tsx'
import { monospaced } from '../read_out.tsx'
import { BitOverrideControl, reportOverrideWriteFailure } from './override_controls.tsx'
import { bitValueText } from './override_text.ts'

/** Whether the name has the letters of the filter, in their order. */
export function fuzzyMatch(filter: string, name: string): boolean {
  // Both sides are put in lower case, so case does not matter. An empty filter has no letters to
  // fail and matches every name.
  const letters = name.toLowerCase()
  let place = 0
  return [...filter.toLowerCase()].every(letter => {
    // The search for the next letter starts just after the last hit, so "ll" needs two of them. A
    // miss gives -1 + 1 = 0, which ends the search.
    place = letters.indexOf(letter, place) + 1
    return place > 0
  })
}

const hasOverride = (bit: Bit) => new BitOverrideView(bit).hasOverride

/** All values that the maker sets from afar; those that a developer has overridden come first. */
export function BitsInfo() {
  const [filter, setFilter] = useState('')
  // Called for the new render it brings; the lists below are worked out from Bits each time.
  useLastBusEvent('bits.updated')
  const all = Bits.sortedBits
  // Must stay below the hooks, which React needs in the same order at each render.
  if (all.length === 0) return <Text style={{ textAlign: 'center' }}>no bits loaded</Text>
  const matching = all.filter(({ name }) => fuzzyMatch(filter, name))
  // Both halves keep the order of sortedBits. A bit moves between them when its override is set or
  // cleared, and the rows are keyed by name so that React can tell them apart by bit, not by
  // place.
  const shown = [...matching.filter(hasOverride), ...matching.filter(bit => !hasOverride(bit))]
  // Counted over all bits, not just the matching ones, because "Reset all" also clears overrides
  // that the filter hides.
  const overridden = all.filter(hasOverride).length
  // With 3 of 40 bits matching this reads "3 / 40", without a filter just "40".
  const count = matching.length === all.length ? all.length : `${matching.length} / ${all.length}`
  return (
    <View style={{ gap: 8 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <Text numberOfLines={1} style={{ flex: 1 }}>{`${count} bits · overrides: ${overridden}`}</Text>
        <PanelButton
          enabledState={overridden > 0 ? 'enabled' : 'disabled'}
          onTap={() => reportOverrideWriteFailure(Bits.clearAllOverrides())}
        >
          Reset all
        </PanelButton>
      </View>
      <SearchTextField hintText="filter bits" automationId="dev_panel_bits_filter" onChanged={setFilter} />
      {shown.length === 0 && <Text>no bits match the filter</Text>}
      <LazyList
        count={shown.length}
        render={index => <BitInfo key={shown[index]!.name} bit={shown[index]!} />}
        estimatedRowExtent={80}
      />
    </View>
  )
}

/** Long names go on in the next line after a dot or an underscore. */
const wrappableName = (name: string) => name.replace(/[._]/g, '$&\u200b')

/** Some names say that their value is for nobody's eyes. */
const shownValue = (name: string, value: unknown) =>
  value === undefined ? '—' : hideSecrets(`${name}: ${bitValueText(value)}`).slice(name.length + 2)

/**
 * The value goes through hideSecrets together with its name, which is then cut off again: for
 * "a.b" and 5 the text is "a.b: 5", and dropping 3 + 2 characters leaves "5". The stripe at the
 * start keeps its width without an override and only turns transparent, so the content does not
 * shift.
 */
function BitInfo({ bit }: { bit: Bit }) {
  const { hasOverride, serverValue } = new BitOverrideView(bit)
  const mark = useThemeColor(colorIds.accent)
  const line = useThemeColor(colorIds.separator)
  return (
    <View
      style={{
        paddingVertical: 8,
        paddingStart: 8,
        gap: 4,
        borderStartWidth: 3,
        borderStartColor: hasOverride ? mark : 'transparent',
        borderBottomWidth: 1,
        borderBottomColor: line,
      }}
    >
      <Text style={[monospaced, { fontWeight: 700 }]}>{wrappableName(bit.name)}</Text>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <Text numberOfLines={1} style={[monospaced, { flex: 2 }]}>
          {shownValue(bit.name, serverValue)}
        </Text>
        <Text>→</Text>
        <BitOverrideControl bit={bit} style={{ flex: 3 }} />
      </View>
    </View>
  )
}

/** Has the values fetched anew. */
export const RefreshBits = () => (
  <PanelButton
    automationId="dev_panel_bits_refresh"
    onTap={() => unawaited(Bits.update(), 'fetching the bits')}
  >
    Refresh
  </PanelButton>
)
