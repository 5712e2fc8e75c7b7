/*
 * Two components that draw nothing of their own but set the phone's chrome: one picks the status
 * bar style from the theme, the other the allowed orientations from the sizes of display and
 * window.
 */
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { SystemChrome } from '#toolkit/views/system_chrome.ts'
import { isWideScreenSize } from './app_ui_configuration.ts'
import { useBit } from './use_bit.ts'

/** Keeps the phone's status bar readable on the theme around. */
export function AppThemeStatusBarBrightnessSync() {
  const theme = useTheme()
  // Without a theme around it nothing is set; a theme that isn't light gets light content.
  return theme ? (
    <SystemChrome barStyle={theme.brightnessBias === 'light' ? 'dark-content' : 'light-content'} />
  ) : null
}

/** Tablets may be turned; phones stay upright. */
export function DeviceOrientationPolicy() {
  useBit('tarnmobile.tablet_layouts.enabled.prod')
  const window = useValue(useInherited(screenKey)!.window)
  // Until both display sides are above zero, no orientation is decided.
  if (!window || !(window.displayWidth > 0 && window.displayHeight > 0)) return null
  // One wide size is enough, so a narrow window on a wide display may still turn.
  const isWide = [
    { width: window.displayWidth, height: window.displayHeight },
    { width: window.width, height: window.height },
  ].some(isWideScreenSize)
  return <SystemChrome orientations={isWide ? 'any' : 'portrait'} />
}
