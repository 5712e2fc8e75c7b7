import type { ReactNode } from 'react'
import { sheetMaxWidthKey } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { appUiConfigurationKey, uiConfigurationFor } from './app_ui_configuration.ts'
import { useTabletLayoutsEnabled } from './use_bit.ts'

/** Tells the views below how to lay themselves out. They hear of it when the screen or the layouts for tablets change. */
export function TabletLayoutsScope({ children }: { children?: ReactNode }) {
  const window = useWindow()
  useTabletLayoutsEnabled()
  const configuration = uiConfigurationFor(window ?? { width: 390, height: 844 }, window?.insets.bottom)
  return (
    <Inherited of={appUiConfigurationKey} value={configuration}>
      <Inherited of={sheetMaxWidthKey} value={configuration.sheetMaxWidth}>
        {children}
      </Inherited>
    </Inherited>
  )
}
