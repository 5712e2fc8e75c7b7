/*
 * Wraps gallery pages in a theme, the English texts and a scrolling ground, with a row of buttons
 * above to change the theme. The chosen theme lives in one notifier outside the components: a
 * press writes it, and the components that follow it render again with the new colours. The theme
 * has to be set outside `Ground`, because `Ground` and the buttons read their colours from it
 * through hooks.
 */
import type { ReactNode } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData, LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { type TarnThemeTypes, tarnThemeTypes } from '#src/design_system/themes/tarn_themes.ts'
import { TarnTheme, useTheme, useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** Stays from page to page. */
const chosenTheme = new ValueNotifier<TarnThemeTypes>('light')
/**
 * Made once and shared by the pages, so that a new render hands the provider the same object
 * instead of a fresh one.
 */
const [lightData, darkData] = [new LightThemeData(), new DarkThemeData()]

/** A page of the gallery on the ground of a theme, which one chooses above it; with the application's texts. */
export function themedPage(name: string, render: () => ReactNode): GalleryPage {
  // `ThemedPage` is rendered as a component rather than called, since it uses a hook and `render`
  // may run outside any component.
  return { name, render: () => <ThemedPage render={render} /> }
}

/**
 * `render()` runs here, above the theme it is placed in. It should therefore only return elements,
 * as in `() => <Texts />`; a theme hook called directly in it would not see the `TarnTheme` below.
 */
function ThemedPage({ render }: { render: () => ReactNode }) {
  return (
    <TarnTheme type={useValue(chosenTheme)}>
      <Ground>{render()}</Ground>
    </TarnTheme>
  )
}

function Ground({ children }: { children: ReactNode }) {
  // Without a theme this is false and the light data is used.
  const isDark = useTheme()?.brightnessBias === 'dark'
  const ground = { backgroundColor: useThemeColor(colorIds.background), color: useThemeColor(colorIds.title) }
  return (
    <MainThemeProvider data={isDark ? darkData : lightData}>
      <Localizations locale={new Locale('en')}>
        <View style={[{ flex: 1 }, ground]}>
          <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8, padding: 12 }}>
            {tarnThemeTypes.map(type => (
              <ThemeChoice key={type} type={type} />
            ))}
          </View>
          <ScrollView style={{ flex: 1 }}>
            <View style={{ padding: 16, gap: 16 }}>{children}</View>
          </ScrollView>
        </View>
      </Localizations>
    </MainThemeProvider>
  )
}

function ThemeChoice({ type }: { type: TarnThemeTypes }) {
  const isChosen = useValue(chosenTheme) === type
  // The hooks run on each render and only their argument depends on the choice, which keeps their
  // order fixed as React requires.
  const text = useThemeSpec('text', isChosen ? styleIds.text.body3Bold : styleIds.text.body3)
  const fill = useThemeColor(isChosen ? colorIds.tintPressed : colorIds.tintDisabled)
  return (
    <Pressable
      testID={`theme_${type}`}
      accessibilityRole="button"
      accessibilityState={{ selected: isChosen }}
      style={{ paddingHorizontal: 12, paddingVertical: 8, borderRadius: 16, backgroundColor: fill }}
      onPress={() => {
        // Reaches `ThemedPage` and the other buttons through the notifier, so no callback has to
        // be passed down.
        chosenTheme.value = type
      }}
    >
      <Text style={text?.style}>{type}</Text>
    </Pressable>
  )
}
