import { useTheme } from '#src/design_system/themes/theme.tsx'

/** The ground of cards in browsers on wide screens. */
export function useTabletCardStyle() {
  const isLight = useTheme()?.brightnessBias === 'light'
  return {
    borderRadius: 14,
    borderWidth: 1,
    backgroundColor: isLight ? '#f5f7fa' : '#242424',
    borderColor: isLight ? '#e5eaf3' : '#313131',
  }
}
