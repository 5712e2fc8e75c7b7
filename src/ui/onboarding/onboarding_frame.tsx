import { type ReactNode, useEffect, useState } from 'react'
import { webLinks } from '#src/app/web_links.ts'
import { WhiteTextButton } from '#src/design_system/controls/buttons.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryStringPopupMenu } from '#src/design_system/controls/popup_menus.tsx'
import { ShimmerGlow } from '#src/design_system/controls/shimmer_glow.tsx'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme, useThemeColor, WhiteForegroundTheme } from '#src/design_system/themes/theme.tsx'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { CoreInitializingState } from '#src/onboarding/core_steps.ts'
import type { OnboardingState } from '#src/onboarding/onboarding_state.ts'
import { ProfileSelectionState } from '#src/onboarding/profile_steps.ts'
import { areTermsAccepted, TermsState } from '#src/onboarding/start_steps.ts'
import { AnimatedCascadeVisibility } from '#src/ui/scaffold/animated_visibility.tsx'
import { useAppUiConfiguration } from '#src/ui/scaffold/app_ui_configuration.ts'
import { TabletContentColumn } from '#src/ui/scaffold/tablet_pieces.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { PageFrame } from '#toolkit/views/page_frame.tsx'
import { Icon, Svg } from '#toolkit/views/picture.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import {
  type ContentPaddingType,
  goBackFrom,
  isReversible,
  LoginControl,
  OnboardingBackground,
  OnboardingHorizontalPadding,
  TarnLumoLogo,
} from './onboarding_chrome.tsx'
import { openWebPage } from './terms_page.tsx'

const darkTheme = new DarkThemeData()
const bottomItemsHeight = 56

/** What all steps before the main application have around their page. It is dark, whatever theme the user has chosen. */
export function OnboardingFrame({ state, children }: { state: OnboardingState; children?: ReactNode }) {
  return (
    <MainThemeProvider data={darkTheme}>
      <TarnTheme type="dark">
        <OnboardingBackground>
          <Frame state={state}>{children}</Frame>
        </OnboardingBackground>
      </TarnTheme>
    </MainThemeProvider>
  )
}

function Frame({ state, children }: { state: OnboardingState; children?: ReactNode }) {
  const { isWideScreen } = useAppUiConfiguration()
  const padding: ContentPaddingType = state instanceof ProfileSelectionState ? 'none' : 'interiorAndExterior'
  const isTerms = state instanceof TermsState
  usePhonesBack(state)
  return (
    <PageFrame avoidsKeyboard>
      <AnimatedCascadeVisibility cascade="radial" style={{ flex: 1 }}>
        <ScrollView style={{ flex: 1 }}>
          <SafeArea sides={['left', 'right', 'bottom']}>
            <TabletContentColumn
              style={{ paddingTop: 24 + 88, paddingBottom: isWideScreen ? 24 : bottomItemsHeight }}
            >
              <OnboardingHorizontalPadding type={padding}>
                <OnboardingTitle />
              </OnboardingHorizontalPadding>
              <View style={{ height: isTerms ? 16 : 32 }} />
              {isReversible(state) && <LoginControl state={state} />}
              <OnboardingHorizontalPadding type={padding}>
                <ContentContainer padding={padding} hasSurface={state instanceof CoreInitializingState}>
                  <View style={padding !== 'none' && !isTerms && { marginHorizontal: 16 }}>{children}</View>
                </ContentContainer>
              </OnboardingHorizontalPadding>
            </TabletContentColumn>
          </SafeArea>
        </ScrollView>
      </AnimatedCascadeVisibility>
      <BottomItems isTerms={isTerms} padding={padding} />
    </PageFrame>
  )
}
