/*
 * Shows a gallery page with one button that opens the headphone equaliser's drawer over made-up
 * data. Makers lead to models and models to presets, and the three lists fill a database that a
 * sample core hands out without loading anything. The page makes that core once, puts it in scope
 * and passes it to the button.
 */
import { useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { TarnOpenHeadphonesDatabase } from '#src/dsp/headphones/open_headphones_database.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { SampleSoundCore } from '../testing/sample_sound_core.ts'
import { DspHeadphoneEqSettingsDrawer } from './headphone_eq_settings_drawer.tsx'

const vendors = ['Alder', 'Birch & Sons', 'Cedar', 'Dogwood Acoustics', 'Elm'].map(name => ({
  id: name,
  name,
}))
/**
 * Makers at odd places skip the first model, so five makers give 3 + 2 + 3 + 2 + 3 = 13 models.
 * The id holds the maker because model names repeat between makers.
 */
const products = vendors.flatMap(({ id }, maker) =>
  ['One', 'Two', 'Two with a name that takes more than a line'].slice(maker % 2).map(name => ({
    id: `${id} ${name}`,
    vendorId: id,
    name,
    type: 'headphones' as const,
    subType: 'onEar' as const,
  })),
)
/**
 * The index modulo 4 sets how many presets a model gets: 3, 2, 1, none, then 3 again. 'Birch &
 * Sons Two', at index 3, has none and so shows the empty list.
 */
const equalizers = products.flatMap(({ id: productId }, index) =>
  ['Ada', 'Somebody who measures', 'bert'].slice(index % 4).map((author, place) => ({
    id: `${productId} ${author}`,
    productId,
    author,
    details:
      place === 1 ? 'On an artificial head, average of eleven units and three kinds of pads' : undefined,
    type: 'parametricEq' as const,
    parameters: {
      gainDb: -6,
      bands: [
        { type: 'lowShelf' as const, frequency: 100, gainDb: 6 - 3 * place, q: 0.7 },
        { type: 'peakDip' as const, frequency: 3000, gainDb: index - 6, q: 2 },
      ],
    },
  })),
)

function sampleCore(): SampleSoundCore {
  const core = new SampleSoundCore()
  const database = new TarnOpenHeadphonesDatabase(vendors, products, equalizers)
  // The address passed to loadDatabase is ignored, so any repository typed into the drawer yields
  // these same lists.
  Object.assign(core, { openHeadphonesDatabaseManager: { loadDatabase: async () => database } })
  Object.assign(core.connectivity, { isOnline: true })
  core.plugIn()
  return core
}

function Opener({ core }: { core: SampleSoundCore }) {
  const context = useViewContext()
  return (
    <View ref={context.ref} style={{ padding: 16 }}>
      <PrimaryButton
        automationId="open_headphones"
        onTap={() => void new DspHeadphoneEqSettingsDrawer(core as unknown as Core).show(context)}
      >
        The headphones' equaliser
      </PrimaryButton>
    </View>
  )
}

function Headphones() {
  const [core] = useState(sampleCore)
  return (
    <TabletLayoutsScope>
      <SampleCoreScope core={core}>
        <Opener core={core} />
      </SampleCoreScope>
    </TabletLayoutsScope>
  )
}

export const headphonePages = routedPages('headphones', () => <Headphones />)
