/*
 * Draws the root of the view tree. It follows the theme, the language and the text scale, and
 * hands them down together with the connectivity services and a way to open the developer panel.
 * The onboarding flow is the home view, driven by the manager in `state`, so this component holds
 * no state of its own.
 */
import { phone } from '#platform/phone.ts'
import { textScaleKey } from '#src/design_system/controls/texts/styled_text.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { isFirstFrameAllowed } from '#src/onboarding/first_frame.ts'
import { TarnMobileAppMaterialApp } from '#src/ui/app_body/tarn_mobile_app_material_app.tsx'
import { ConnectivityAppProviders } from '#src/ui/connectivity_app_providers.tsx'
import { OnboardingFlow } from '#src/ui/onboarding/onboarding_flow.tsx'
import { developerPanelKey, type ShowDeveloperPanel } from '#src/ui/settings/developer/developer_panel.ts'
import { useStateOf, useValue } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import type { TarnMobileAppState } from './tarn_mobile_app_state.ts'

/**
 * Shared by all callers, since the module has just one panel to load.
 */
let isPanelLoading = false

/** It is loaded only when somebody opens it, who may tap twice meanwhile. */
const showDeveloperPanel: ShowDeveloperPanel = async (context, core) => {
  // Of two quick taps the first sets the flag and the second returns here.
  if (isPanelLoading) return
  isPanelLoading = true
  // The flag is cleared whether the import succeeds or fails, so a failed load can be tried again.
  // It covers the loading only, not the time for which the panel is shown.
  const { DeveloperModal } = await import('#src/dev_panel/developer_modal.tsx').finally(() => {
    isPanelLoading = false
  })
  await DeveloperModal.show(context, core)
}

/** The root view: what every screen of the application finds above it. */
export function TarnMobileApp({ state }: { state: TarnMobileAppState }) {
  const { type, data } = useStateOf(state.theme)
  const locale = useValue(state.locale)
  // The scale is 1 as long as the phone names none.
  const textScale = useValue(phone.window.textScale) ?? 1
  // Nothing is drawn until the first frame is allowed, and the change of that value draws the view
  // again. The return must stay below the other hooks, which have to run in the same order on each
  // drawing.
  if (!useValue(isFirstFrameAllowed)) return null
  return (
    <MainThemeProvider data={data}>
      <TarnTheme type={type}>
        <Inherited of={textScaleKey} value={textScale}>
          <ConnectivityAppProviders appStart={state.appStart}>
            <Inherited of={developerPanelKey} value={showDeveloperPanel}>
              <TarnMobileAppMaterialApp
                locale={locale}
                home={<OnboardingFlow manager={state.onboarding} />}
              />
            </Inherited>
          </ConnectivityAppProviders>
        </Inherited>
      </TarnTheme>
    </MainThemeProvider>
  )
}
