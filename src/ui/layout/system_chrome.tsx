/*
 * Two components that draw nothing of their own and set the phone's chrome while they are mounted:
 * one derives the bar style from the theme, the other the allowed orientations from the sizes of
 * display and window.
 */
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { SystemChrome } from '#toolkit/views/system_chrome.ts'
import { isWideScreenSize } from './app_ui_configuration.ts'
import { useTabletLayoutsEnabled } from './use_bit.ts'

/** Keeps the phone's status bar readable on the theme around. */
export function AppThemeStatusBarBrightnessSync() {
  const theme = useTheme()
  return theme ? (
    <SystemChrome barStyle={theme.brightnessBias === 'light' ? 'dark-content' : 'light-content'} />
  ) : null
}

/** Tablets may be turned; phones stay upright. */
export function DeviceOrientationPolicy() {
  useTabletLayoutsEnabled()
  const window = useWindow()
  // Sizes can be unknown or zero; no orientation is asked for until both are positive.
  if (!window || !(window.displayWidth > 0 && window.displayHeight > 0)) return null
  // Either size is enough, so a narrow window on a large display may still turn.
  const isWide = [
    { width: window.displayWidth, height: window.displayHeight },
    { width: window.width, height: window.height },
  ].some(isWideScreenSize)
  return <SystemChrome orientations={isWide ? 'any' : 'portrait'} />
}
