import type { ReactNode } from 'react'
import {
  ImperativeButton,
  PrimaryButton,
  SecondaryButton,
} from '#src/design_system/controls/buttons/buttons.tsx'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { PrimaryCheckboxButton } from '#src/design_system/controls/inputs/checkbox.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { appUiSessionPreferencesKey } from '#src/ui/layout/app_ui_session_preferences.tsx'
import { FootBar } from '#src/ui/overlays/overlays.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Route } from '#toolkit/views/navigator.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

export interface WarningPrompt {
  /** `alert` is for what destroys something. */
  type: 'standard' | 'alert'
  title: string
  icon?: IconName
  /** Below the title. */
  body: ReactNode
  confirmText: string
  /** Told whether the prompt may come again; none when nobody has said. */
  onConfirm: (showPromptAgain: boolean | undefined) => void
  /** "Cancel" unless told otherwise. */
  cancelText?: string
  /** Also when the drawer is left in any other way. */
  onCancel?: () => void
  /** A third way. */
  middleButton?: { text: string; onPress: () => void }
  /** Of a box to tick by those who don't want to be asked again. */
  checkboxText?: string
  /** Parts of the screen that it takes, on the smallest phones and on others; more where its texts need it. */
  height?: readonly [small: number, usual: number]
}

type Answer = 'confirmed' | 'middle'

const openCountKey = '_WarningPromptDrawerOpenCount'

/** How many prompts are open stands in the preferences of the session. */
function countOpenPrompts(context: ViewContext, change: 1 | -1): void {
  const preferences = context.read(appUiSessionPreferencesKey)
  preferences?.set(openCountKey, ((preferences.get(openCountKey) as number | undefined) ?? 0) + change)
}

/** Asks before something happens. Settles with whether it did, once the drawer has closed. */
export async function showWarningPrompt(context: ViewContext, prompt: WarningPrompt): Promise<boolean> {
  let showPromptAgain: boolean | undefined
  const drawer = new PrimaryDrawer<Answer>(
    route => (
      // Toasts mustn't hide what it warns of.
      <FootBar style={{ flexShrink: 1 }}>
        <Content
          prompt={prompt}
          route={route}
          onCheck={isChecked => {
            showPromptAgain = !isChecked
          }}
        />
      </FootBar>
    ),
    { autoSizeToContent: true, useCloseButton: false, isDismissibleWhileAnimating: false },
  )
  countOpenPrompts(context, 1)
  const answer = await drawer.show(context)
  countOpenPrompts(context, -1)
  if (answer === 'confirmed') prompt.onConfirm(showPromptAgain)
  else if (answer === 'middle') prompt.middleButton?.onPress()
  else prompt.onCancel?.()
  return answer !== undefined
}

interface ContentProps {
  prompt: WarningPrompt
  route: Route<Answer>
  onCheck: (isChecked: boolean) => void
}

function Content({ prompt, route, onCheck }: ContentProps) {
  const { icon, title, body, checkboxText, height = [0.5, 0.3] } = prompt
  const { isSmallScreen } = useAppUiConfiguration()
  const { height: screen = 0, insets } = useWindow() ?? {}
  const minHeight = height[isSmallScreen ? 0 : 1] * (screen - (insets?.bottom ?? 0))
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <View style={{ minHeight, flexShrink: 1, paddingHorizontal: 16, paddingTop: 24, paddingBottom: 16 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 3, paddingBottom: 24 }}>
        {icon && <Icon name={icon} style={{ color }} />}
        <BodyText bodyTextType="bodyText1" highlightValue style={{ flex: 1 }}>
          {title}
        </BodyText>
      </View>
      <ScrollView style={{ flexGrow: 1, flexShrink: 1, marginBottom: checkboxText ? 24 : 40 }}>
        {body}
      </ScrollView>
      {checkboxText && (
        <PrimaryCheckboxButton
          activationState="deactivated"
          label={checkboxText}
          stateChangeValidator={state => onCheck(state === 'activated')}
          style={{ paddingBottom: 40 }}
        />
      )}
      <Buttons prompt={prompt} close={answer => route.close(answer)} />
    </View>
  )
}

function Buttons({ prompt, close }: { prompt: WarningPrompt; close: (answer?: Answer) => void }) {
  const s = useS()
  const { type, cancelText = s.cancel, middleButton, confirmText } = prompt
  const Confirm = type === 'alert' ? ImperativeButton : PrimaryButton
  return (
    <View
      style={{
        flexDirection: 'row',
        // Long words stand below each other on narrow screens.
        flexWrap: 'wrap',
        justifyContent: middleButton ? 'space-between' : 'flex-end',
        gap: middleButton ? 8 : 16,
      }}
    >
      <SecondaryButton sizeCategory="standard" automationId="prompt_cancel" onTap={() => close()}>
        {cancelText}
      </SecondaryButton>
      {middleButton && (
        <SecondaryButton
          sizeCategory="standard"
          automationId="prompt_middle"
          onTap={() => close('middle')}
          style={{ flexShrink: 1 }}
        >
          {middleButton.text}
        </SecondaryButton>
      )}
      <Confirm
        sizeCategory="standard"
        automationId="prompt_confirm"
        onTap={() => close('confirmed')}
        style={{ flexShrink: 1 }}
      >
        {confirmText}
      </Confirm>
    </View>
  )
}
