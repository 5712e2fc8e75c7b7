/*
 * Counts the stored objects on demand and shows either the report or the failure. A tap starts the
 * work through `useWork`, whose flag disables the button meanwhile. `askApart` passes on the
 * directory of the store, and the other thread attaches and closes a store of its own there.
 */
import { useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { errorNameOf } from '#src/logging/error_name.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { View } from '#toolkit/views/basic.ts'
import { useWork } from '../deeds.ts'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'
import { askApart } from './ask_apart.ts'
import { countStoredObjects } from './count_stored_objects.ts'

/** How much of the library the phone knows, counted when somebody asks for it. */
export function DatabaseDebugInfo({ core: { store } }: { core: Core }) {
  // Empty until the first count. An earlier report stays on the screen while a new one is being
  // made.
  const [report, setReport] = useState<readonly string[]>([])
  const [isCounting, count] = useWork('counting the stored objects', async () => {
    try {
      setReport(await askApart(store, countStoredObjects))
    } catch (error) {
      // The log gets the error with its stack, the screen only its name. As the error goes no
      // further, the work ends normally and another tap can count again.
      Loggers.dbOperation.severe('counting the stored objects failed', error, stackOf(error))
      setReport([`Counting failed: ${errorNameOf(error)}`])
    }
  })
  return (
    <View style={{ gap: 8 }}>
      <BodyText bodyTextType="bodyText1" highlightValue>
        CoreObjectState Summary
      </BodyText>
      <PanelButton enabledState={isCounting ? 'disabled' : 'enabled'} onTap={count}>
        {isCounting ? 'Refreshing...' : 'Refresh'}
      </PanelButton>
      <ReadOut lines={report} />
    </View>
  )
}
