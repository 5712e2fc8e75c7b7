import { type ReactNode, useMemo } from 'react'
import { type Curve, easeInOut } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { carried } from '#toolkit/views/carried.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { colorIds } from './colors.ts'
import {
  TarnThemeClassicDarkMode,
  TarnThemeClassicLightMode,
  TarnThemeDarkMode,
  TarnThemeLightMode,
  type TarnThemeTypes,
} from './tarn_themes.ts'
import { TargetedThemeDefinition, type ThemeDefinition } from './theme_definition.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'
import type { AnimationTypeSpecifier } from './timing.ts'

/** The theme in force. Presenters and handlers read it with `context.read(themeKey)`; dialogs and menus take it along. */
export const themeKey = carried(inheritedKey<ThemeDefinition>('theme'))

export function ThemeDefinitionContainer({
  theme,
  children,
}: {
  theme: ThemeDefinition
  children?: ReactNode
}) {
  return (
    <Inherited of={themeKey} value={theme}>
      {children}
    </Inherited>
  )
}

// — What views ask for. Without a theme above them there is no style and no colour, and animations take no time. —

export const useTheme = (): ThemeDefinition | undefined => useInherited(themeKey)

/** The style of a control, by the type of control and the identifier of the style. */
export function useThemeSpec<T extends ThemeSpecWidgetType>(
  type: T,
  id: string,
): WidgetThemeSpecs[T] | undefined {
  return useTheme()?.themeSpecWithIdentifier(type, id)
}

export function useThemeColor(id: string | undefined): Color | undefined {
  const theme = useTheme()
  return id === undefined ? undefined : theme?.themeColorsMap.get(id)
}

export function useThemeMotion(type: AnimationTypeSpecifier): Motion & { curve: Curve } {
  const theme = useTheme()
  return {
    duration: theme?.durationForAnimationType(type) ?? 0,
    curve: theme?.curveForAnimationType(type) ?? easeInOut,
  }
}

// — Themes for the whole application, and for parts of it —

const modes = {
  light: TarnThemeLightMode,
  dark: TarnThemeDarkMode,
  classicLight: TarnThemeClassicLightMode,
  classicDark: TarnThemeClassicDarkMode,
}

/** Gives everything below it the theme that the user chose. A new theme means that every control is drawn anew. */
export function TarnTheme({ type, children }: { type: TarnThemeTypes; children?: ReactNode }) {
  const mode = useThemeMode(type)
  const theme = useMemo(() => new modes[mode](), [mode])
  return <ThemeDefinitionContainer theme={theme}>{children}</ThemeDefinitionContainer>
}

/** The automatic choice follows the phone. */
function useThemeMode(type: TarnThemeTypes): keyof typeof modes {
  const isPhoneDark = useWindow()?.dark
  if (type !== 'autoBrightness') return type
  return isPhoneDark === false ? 'light' : 'dark'
}

/** Gives one type of control the same style everywhere below it, whatever style it asks for. */
export function TargetedTheme<T extends ThemeSpecWidgetType>({
  type,
  spec,
  children,
}: {
  type: T
  spec: WidgetThemeSpecs[T]
  children?: ReactNode
}) {
  const ancestor = useTheme()
  const theme = useMemo(
    () => new TargetedThemeDefinition(ancestor).addThemeSpecForWidgetType(type, spec),
    [ancestor, type, spec],
  )
  return <ThemeDefinitionContainer theme={theme}>{children}</ThemeDefinitionContainer>
}

const whiteForeground = new Map([
  [colorIds.caption, '#ffffffcc'],
  [colorIds.sectionTitle, '#ffffff'],
])

/** White texts for what lies over a picture. */
export function WhiteForegroundTheme({ children }: { children?: ReactNode }) {
  const ancestor = useTheme()
  const theme = useMemo(() => new TargetedThemeDefinition(ancestor, whiteForeground), [ancestor])
  return <ThemeDefinitionContainer theme={theme}>{children}</ThemeDefinitionContainer>
}
