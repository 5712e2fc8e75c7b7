import type { ReactNode } from 'react'
import { sheetWidthIn } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Route } from '#toolkit/views/route.ts'
import { showSheet } from '#toolkit/views/sheet.tsx'

/** Leaves so much free below the status bar. */
const gapAbove = 56

interface FocusSheetOptions {
  label: string
  /** It is so much lower than the one that a second sheet rises over. */
  lowerBy?: number
}

/** A sheet over the whole application, nearly as high as the screen. It settles when it is closed, in whatever way. */
export async function showFocusSheet(
  context: ViewContext,
  build: (route: Route) => ReactNode,
  { label, lowerBy = 0 }: FocusSheetOptions,
): Promise<void> {
  await showSheet(context, route => <Frame lowerBy={lowerBy}>{build(route)}</Frame>, {
    label,
    style: sheetWidthIn(context),
  })
}

export const useKeyboardHeight = (): number => useWindow()?.keyboardInset ?? 0

function Frame({ lowerBy, children }: { lowerBy: number; children: ReactNode }) {
  const { height = 844, insets, keyboardInset = 0 } = useWindow() ?? {}
  return (
    <View
      testID="sheet_content_column"
      style={{
        height: height - (insets?.top ?? 0) - gapAbove - lowerBy,
        // The keyboard lies over the sheet's end.
        paddingBottom: keyboardInset,
        overflow: 'hidden',
        borderTopStartRadius: 10,
        borderTopEndRadius: 10,
        backgroundColor: useColorTheme().dialogSurface,
      }}
    >
      {children}
    </View>
  )
}
