import type { ReactNode } from 'react'
import { TransparentButton } from '#src/design_system/controls/buttons.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { AppBackground } from '#src/ui/scaffold/app_background_color.tsx'
import { BackgroundAccent } from '#src/ui/scaffold/background_accent.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/scaffold/home_background_accent.tsx'
import { TabletContentColumn } from '#src/ui/scaffold/tablet_pieces.tsx'
import { useBit } from '#src/ui/scaffold/use_bit.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { forcedLockout } from './lockout_type.ts'

const accent = new HomeBackgroundAccentContentGenerator({ mayScaleToWindow: true })

/** A page that stands in place of the application: its message in the middle, what can be done below. */
export function LockoutPage({ message, children }: { message: ReactNode; children?: ReactNode }) {
  return (
    <AppBackground>
      <BackgroundAccent generator={accent} />
      <SafeArea style={{ flex: 1 }}>
        <ScrollView contentContainerStyle={{ paddingHorizontal: 16 }}>
          <TabletContentColumn style={{ flexGrow: 1 }}>
            <View
              style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: 24 }}
            >
              {message}
            </View>
            <View style={{ alignItems: 'center', gap: 16, paddingBottom: 32 }}>
              <ClearForcedLockoutButton />
              {children}
            </View>
          </TabletContentColumn>
        </ScrollView>
      </SafeArea>
    </AppBackground>
  )
}

export const LockoutHeading = ({ children }: { children: string }) => (
  <HeadingText headingType="heading2" alignment="center" colorId={colorIds.primaryText}>
    {children}
  </HeadingText>
)

export const LockoutText = ({ children, isStrong }: { children: string; isStrong?: boolean }) => (
  <BodyText
    bodyTextType="bodyText1"
    highlightValue={isStrong}
    alignment="center"
    colorId={colorIds.primaryText}
  >
    {children}
  </BodyText>
)

/** For developers who wanted to see the page. */
function ClearForcedLockoutButton() {
  const isForced = useValue(forcedLockout) !== undefined
  const isDeveloper = useBit('tarnmobile.dev_modal.enabled').value === true
  if (!isForced || !isDeveloper) return null
  return (
    <TransparentButton
      onTap={() => {
        forcedLockout.value = undefined
      }}
    >
      Clear force lockout
    </TransparentButton>
  )
}
