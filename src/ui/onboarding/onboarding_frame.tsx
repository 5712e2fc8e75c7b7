/*
 * Puts the surroundings of the onboarding steps about whatever page it is given: dark theme,
 * background, logo, and the language and help buttons at the foot. The frame works out the
 * measures from the window and the step, and passes the theme and a changed layout configuration
 * down the tree for the parts below to read. It also ties the phone's back to the current step.
 * pageInset is shared with the flow, so that page and foot line up on wide screens.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { WhiteTextButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { PrimaryStringPopupMenu } from '#src/design_system/controls/menus/popup_menus.tsx'
import { ShimmerGlow } from '#src/design_system/controls/shimmer_glow.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme, useThemeColor, WhiteForegroundTheme } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { OnboardingState } from '#src/onboarding/onboarding_state.ts'
import { ProfileSelectionState } from '#src/onboarding/profile_steps.ts'
import { areTermsAccepted, TermsState } from '#src/onboarding/start_steps.ts'
import { AnimatedCascadeVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { appUiConfigurationKey, useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { TarnLumoLogo } from '#src/ui/pictures/tarn_lumo_logo.tsx'
import { TabletContentColumn } from '#src/ui/sections/tablet_pieces.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon, Svg } from '#toolkit/views/picture.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { goBackFrom, isReversible, OnboardingBackground } from './onboarding_chrome.tsx'

/**
 * One object for the module, so that the provider gets the same data at every render.
 */
const darkTheme = new DarkThemeData()

/** What the steps before the main application have in common. They are dark, whatever theme the user has chosen. */
export function OnboardingFrame({ state, children }: { state: OnboardingState; children?: ReactNode }) {
  // Called here and not in the pages, so that the guard is there for each step that the frame
  // shows, also for those without an arrow.
  usePhonesBack(state)
  // There is no navigation yet.
  const configuration = { ...useAppUiConfiguration(), contentStartInset: 0 }
  // Without a window to measure, the height counts as 844. The space above the logo is what
  // exceeds 520, kept between 8 and 112: a height of 600 gives 80, 500 gives 8, and 844 gives 112.
  const { height = 844 } = useWindow() ?? {}
  // Low screens keep the room for what the page asks.
  const paddingTop = Math.min(112, Math.max(8, height - 520))
  // The order of nesting matters. OnboardingBackground reads its colour from the theme, so it has
  // to stand inside the dark one. The title and the foot read the configuration, so they stand
  // inside Inherited. BottomItems is outside the ScrollView and thus keeps its place while a long
  // page scrolls.
  return (
    <MainThemeProvider data={darkTheme}>
      <TarnTheme type="dark">
        <Inherited of={appUiConfigurationKey} value={configuration}>
          <OnboardingBackground>
            <AnimatedCascadeVisibility cascade="radial" style={{ flex: 1 }}>
              <ScrollView style={{ flex: 1 }}>
                <TabletContentColumn style={{ paddingTop, paddingBottom: 24 }}>
                  <OnboardingTitle />
                  <View
                    style={{ height: state instanceof TermsState || configuration.isLowScreen ? 16 : 32 }}
                  />
                  <WhiteForegroundTheme>{children}</WhiteForegroundTheme>
                </TabletContentColumn>
              </ScrollView>
            </AnimatedCascadeVisibility>
            <BottomItems inset={pageInset(state)} />
          </OnboardingBackground>
        </Inherited>
      </TarnTheme>
    </MainThemeProvider>
  )
}

/** What the page of a step keeps clear at its sides. */
export function pageInset(state: OnboardingState): number {
  // The profiles may run to the edge of the screen. On narrow screens their carousel brings its
  // own start padding of 40, to which an inset would be added.
  if (state instanceof ProfileSelectionState) return 0
  return state instanceof TermsState ? 24 : 40
}

/** The phone's own way back does what the arrow does. */
function usePhonesBack(state: OnboardingState): void {
  // Without a route there is nothing to guard, and the effect does nothing. Otherwise the result
  // of addBackGuard goes to React as the effect's cleanup. The guard closes over the step, so it
  // has to be registered anew whenever that changes, or it would go back from an earlier one.
  const { route } = useViewContext()
  useEffect(
    () =>
      route?.addBackGuard(() => {
        // True leaves the press to the route, as on the terms or login step. False below keeps it
        // from the route, since goBackFrom has already dealt with it.
        if (!isReversible(state)) return true
        goBackFrom(state)
        return false
      }),
    [route, state],
  )
}

/**
 * On low screens the logo is 47 high and stands beside the wordmark, which leaves more height for
 * the page. Elsewhere it is 94 high and stands above it. Only the logo glows, not the wordmark.
 */
function OnboardingTitle() {
  // As long as the frame is there: accepting the terms doesn't put the light out.
  const [isFirstRun] = useState(() => !areTermsAccepted())
  const { isLowScreen } = useAppUiConfiguration()
  const logo = <TarnLumoLogo isWhite height={isLowScreen ? 47 : 94} />
  return (
    <View
      style={{
        flexDirection: isLowScreen ? 'row' : 'column',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 19.05,
      }}
    >
      {isFirstRun ? (
        <ShimmerGlow
          blurSigma={15}
          glowScale={1.05}
          pulseDurationMs={750}
          pulseRepeatCount={1}
          glowOpacity={0.55}
        >
          {logo}
        </ShimmerGlow>
      ) : (
        logo
      )}
      <Svg
        source="assets/images/onboarding_screen/vector/tarn_lumo_wordmark_icon.svg"
        accessibilityRole="image"
        accessibilityLabel="Tarn Lumo"
        style={{ color: useThemeColor(colorIds.white), width: 211, height: 30 }}
      />
    </View>
  )
}

// — At the foot of the screen —

/** `inset` is that of the page, which they line up with on wide screens. */
function BottomItems({ inset }: { inset: number }) {
  // On a wide screen the foot follows the page: 24 at the sides for the terms, 0 for the profiles,
  // 40 otherwise. On others it is 16 for each step, so the buttons don't move when the step
  // changes.
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <SafeArea sides={['left', 'right', 'bottom']}>
      <TabletContentColumn
        style={{
          flexDirection: 'row',
          justifyContent: 'space-between',
          paddingHorizontal: isWideScreen ? inset : 16,
          paddingBottom: isWideScreen ? 80 : 0,
        }}
      >
        <LanguageSelection />
        <Help />
      </TabletContentColumn>
    </SafeArea>
  )
}

/**
 * Offers the languages by their titles, while the identifiers are what the menu compares and hands
 * back. As long as no locale is set, English is marked as the chosen one.
 */
function LanguageSelection() {
  const { locale } = LocaleManager
  const items = [...TranslationHelpers.languages].map(([identifier, title]) => ({ identifier, title }))
  // Given to the menu as its validator, and the place where the choice takes effect: the locale is
  // set before the identifier goes back to the menu.
  const select = (identifier: string) => {
    const chosen = TranslationHelpers.localeFromString(identifier)
    LocaleManager.setLocale(chosen)
    Loggers.userInput.info(`Selected language ${chosen}`)
    return identifier
  }
  // Read here and not in anchorButton, because that is a function which the menu calls, and hooks
  // must run in the component's own body.
  const label = useS().language
  return (
    <PrimaryStringPopupMenu
      items={items}
      selectedItemIdentifier={locale?.toString() ?? 'en'}
      selectionValidator={select}
      anchorButton={open => (
        <WhiteTextButton automationId="onboarding_language" onTap={open}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
            <Icon name="language" size={20} />
            <Text>{label}</Text>
          </View>
        </WhiteTextButton>
      )}
    />
  )
}

/**
 * The address is asked for at the tap, not when the button is drawn.
 */
const Help = () => (
  <WhiteTextButton automationId="onboarding_help" onTap={() => openWebPage(webLinks.onboardingHelp())}>
    {useS().needHelp}
  </WhiteTextButton>
)
