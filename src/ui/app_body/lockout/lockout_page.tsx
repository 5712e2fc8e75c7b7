/*
 * Lays out the frame that the lockout pages share: background, safe area, a scrolling column with
 * the message, and the controls below it. The pages pass their message and controls in, and build
 * the message from the heading and text defined here, which share one rule for their colour.
 * Developer controls come before the page's own controls whenever the remote bit allows them.
 * Clearing a forced lockout there only writes to the shared notifier; the gate listens to it and
 * decides whether the page goes away.
 */
import type { ReactNode } from 'react'
import { SecondaryButton, TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText, type BodyTextType, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { always } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { ButtonStyle } from '#src/design_system/themes/theme_specs.ts'
import { AppBackground } from '#src/ui/backgrounds/app_background_color.tsx'
import { BackgroundAccent } from '#src/ui/backgrounds/background_accent.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { TabletContentColumn } from '#src/ui/sections/tablet_pieces.tsx'
import { showDeveloperPanel } from '#src/ui/settings/developer/developer_panel.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'
import { SafeArea } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { forcedLockout } from './lockout_type.ts'

/**
 * One generator serves each lockout page, so a change from one page to another keeps the same
 * object.
 */
const accent = new HomeBackgroundAccentContentGenerator()

interface LockoutPageProps {
  message: ReactNode
  /** For pages of tablets that say much: the message stands higher, what can be done nearer to it, and all is larger. */
  isSpread?: boolean
  children?: ReactNode
}

/** A page that stands in place of the application: its message in the middle, what can be done below. */
export function LockoutPage({ message, isSpread = false, children }: LockoutPageProps) {
  // Spread pages divide the spare height 1 : 4 : 1. With 600 to spare, 100 goes above the message,
  // 400 between message and controls, and 100 below them. Otherwise the message's own box takes
  // all the spare height and centres its content, which pushes the controls to the bottom with 32
  // beneath them.
  return (
    <AppBackground>
      <BackgroundAccent generator={accent} />
      <SafeArea style={{ flex: 1 }}>
        <ScrollView contentContainerStyle={{ paddingHorizontal: 16 }}>
          <TabletContentColumn style={[{ flexGrow: 1 }, isSpread && { paddingVertical: 44 }]}>
            {isSpread && <View style={{ flexGrow: 1 }} />}
            <View
              style={[
                { alignItems: 'center', justifyContent: 'center' },
                !isSpread && { flexGrow: 1, paddingVertical: 24 },
              ]}
            >
              {message}
            </View>
            {isSpread && <View style={{ flexGrow: 4 }} />}
            <View style={{ alignItems: 'center', gap: 16, paddingBottom: isSpread ? 0 : 32 }}>
              <DeveloperButtons isLarge={isSpread} />
              {children}
            </View>
            {isSpread && <View style={{ flexGrow: 1 }} />}
          </TabletContentColumn>
        </ScrollView>
      </SafeArea>
    </AppBackground>
  )
}

interface LockoutTextProps {
  children: string
  /** For pages that only tell of something, and ask nobody to do anything. */
  isQuiet?: boolean
}

/**
 * Leaving `isQuiet` out counts as false and gives the primary colour.
 */
const colorIdOf = (isQuiet: boolean | undefined) => (isQuiet ? colorIds.secondaryText : colorIds.primaryText)

export const LockoutHeading = ({ children, isQuiet }: LockoutTextProps) => (
  <HeadingText headingType="heading2" alignment="center" colorId={colorIdOf(isQuiet)}>
    {children}
  </HeadingText>
)

/**
 * `isQuiet` affects the colour alone; size comes from `bodyTextType` and emphasis from `isStrong`,
 * so these can be combined freely.
 */
export const LockoutText = ({
  children,
  bodyTextType = 'bodyText2',
  isStrong,
  isQuiet,
}: LockoutTextProps & { bodyTextType?: BodyTextType; isStrong?: boolean }) => (
  <BodyText
    bodyTextType={bodyTextType}
    highlightValue={isStrong}
    alignment="center"
    colorId={colorIdOf(isQuiet)}
  >
    {children}
  </BodyText>
)

/** Its outline and its icon stay in the background. */
function useLargeButtonStyle(): ButtonStyle {
  // One colour is used for both the foreground and the border, so the two can't drift apart when
  // the theme changes.
  const color = useThemeColor(colorIds.tertiaryText)
  const shape = useThemeSpec('button', styleIds.button.secondaryLarge)?.buttonStyle.shape
  // Without the colour no part of the style is overridden, and the button keeps the look of its
  // own theme.
  if (!color) return {}
  return {
    foregroundColor: always(color),
    // The theme's shape is spread first, so its other properties survive for each state while the
    // width and colour of the border are replaced. If the theme has no shape, the border alone is
    // given.
    shape: states => ({ ...shape?.(states), borderWidth: 1, borderColor: color }),
  }
}

/** For developers who wanted to see the page, or what the panel says about it. */
function DeveloperButtons({ isLarge }: { isLarge: boolean }) {
  const context = useViewContext()
  // Worked out for small buttons too, because hooks must run in the same order at each render; it
  // is applied only when `isLarge` is true.
  const largeStyle = useLargeButtonStyle()
  const forced = useValue(forcedLockout)
  // Only an explicit true shows the buttons; a bit without a value hides them. This return has to
  // stay below the hooks above, or their number would change when the bit does.
  if (useBit('tarnmobile.dev_modal.enabled').value !== true) return null
  return (
    <>
      {forced && (
        <TransparentButton
          onTap={() => {
            // The gate computes its types anew from the facts. The application comes back only if
            // they give no lockout; otherwise the page for the real reason takes over.
            forcedLockout.value = undefined
          }}
        >
          {forced === 'coreSyncVersionMismatch'
            ? 'Clear force core sync mismatch lockout'
            : 'Clear force lockout'}
        </TransparentButton>
      )}
      <SecondaryButton
        automationId="dev_fab"
        onTap={() => showDeveloperPanel(context)}
        // The page keeps another 16 between what stands here.
        {...(isLarge && { sizeCategory: 'large', buttonStyle: largeStyle, style: { marginBottom: 15 } })}
      >
        <View ref={context.ref} style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
          <Svg source="assets/images/image_icons/vector/bug_icon.svg" style={{ width: 20, height: 20 }} />
          <BodyText bodyTextType="bodyText2" colorId={isLarge ? colorIds.secondaryText : undefined}>
            Developer panel
          </BodyText>
        </View>
      </SecondaryButton>
    </>
  )
}
