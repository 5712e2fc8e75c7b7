/*
 * Tappable cards for a row, and two ready-made ones that lead to places where downloads are found
 * or set up. BaseRowCard supplies the width, the surface and the tap, while
 * DownloadActionCardContent lays out a picture beside a label. The ready-made cards join the two:
 * they keep size for the content, pass their other props on to the base and go through Navigate
 * when tapped.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/styled_text.tsx'
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** So much of the screen's width a card takes in a row that scrolls sideways: the next one peeps in. */
const widthFraction = 302 / 414

export interface BaseRowCardProps {
  /** As wide as it is made, instead of going by the screen. */
  fixedWidth?: boolean
  /**
   * Goes on the card itself; the ready-made cards derive the id of their label from it.
   */
  automationId: string
}

/** A card in a row of them that does something. */
export function BaseRowCard({
  fixedWidth = false,
  automationId,
  onTap,
  children,
}: BaseRowCardProps & { onTap: () => void; children?: ReactNode }) {
  // Without a window the width falls back to 414, which gives a card of 302. A screen of 390 gives
  // one of about 284.
  const screenWidth = useWindow()?.width ?? 414
  const widthMotion = useThemeMotion('generalWidgetStateTransition')
  const colorMotion = useThemeMotion('fastGeneralColorTransition')
  const backgroundColor = useThemeColor(colorIds.dialogSurface)
  return (
    <View
      testID={automationId}
      motion={fixedWidth ? undefined : widthMotion}
      style={fixedWidth ? { flex: 1 } : { width: screenWidth * widthFraction }}
    >
      <InteractionScaler onTap={onTap} style={{ flexGrow: 1 }}>
        <DropShadowContainer radius={8} style={{ flexGrow: 1 }}>
          <View motion={colorMotion} style={{ flexGrow: 1, justifyContent: 'center', backgroundColor }}>
            {children}
          </View>
        </DropShadowContainer>
      </InteractionScaler>
    </View>
  )
}

/**
 * Picks the layout and the text style of the content, and has no effect on the card's width.
 */
export type DownloadActionCardSize = 'standard' | 'large'

interface DownloadActionCardContentProps {
  image: TarnImageName
  /** Of the image. */
  colorId: string
  /**
   * Required here, whereas the ready-made cards fall back to 'standard'.
   */
  size: DownloadActionCardSize
  automationId: string | undefined
  /**
   * Only a string, as it becomes the content of a single text view.
   */
  children: string
}

export function DownloadActionCardContent({
  image,
  colorId,
  size,
  automationId,
  children,
}: DownloadActionCardContentProps) {
  // Tints the picture alone; the label has the title colour in both sizes. White stands in when
  // the theme gives no colour for the id.
  const color = useThemeColor(colorId) ?? '#ffffff'
  const picture = <TarnImage image={image} style={{ width: 32, height: 32, color }} />
  const row = { flexDirection: 'row', alignItems: 'center', gap: 16 } as const
  // The large form sets a minimum height of 80 and pads only the sides, so a label that needs more
  // room can make the card taller.
  if (size === 'large')
    return (
      <View style={[row, { minHeight: 80, paddingHorizontal: 24 }]}>
        {picture}
        <HeadingText
          headingType="heading4"
          colorId={colorIds.title}
          automationId={automationId}
          style={{ flex: 1 }}
        >
          {children}
        </HeadingText>
      </View>
    )
  // The standard form gets its height from its padding: with a picture of 32 it is at least 16 +
  // 32 + 16 = 64 high.
  return (
    <View style={[row, { padding: 16 }]}>
      {picture}
      <BodyText
        bodyTextType="bodyText1"
        highlightValue
        colorId={colorIds.title}
        automationId={automationId}
        style={{ flex: 1 }}
      >
        {children}
      </BodyText>
    </View>
  )
}

/**
 * Leaves out onTap and children, because each ready-made card brings its own.
 */
type ActionCardProps = BaseRowCardProps & { size?: DownloadActionCardSize }

/** Leads to the albums that can be downloaded. */
export function FindMusicToDownloadCard({ size = 'standard', ...card }: ActionCardProps) {
  // The context is taken during render, as hooks must be, and used later by the tap to navigate
  // from this card's place in the tree.
  const context = useViewContext()
  return (
    <BaseRowCard {...card} onTap={() => Navigate.albumBrowser(context, { downloadablesOnly: true })}>
      <DownloadActionCardContent
        image="downloadIcon"
        colorId={colorIds.action}
        size={size}
        automationId={derivedAutomationId(card.automationId, 'label')}
      >
        {useS().findMusicToDownload}
      </DownloadActionCardContent>
    </BaseRowCard>
  )
}

/**
 * Leads to the settings of smart downloads. It is built like FindMusicToDownloadCard and differs
 * in its target, picture, colour and text, so a change to the layout belongs in
 * DownloadActionCardContent, where both get it.
 */
export function SetUpSmartDownloadsCard({ size = 'standard', ...card }: ActionCardProps) {
  const context = useViewContext()
  return (
    <BaseRowCard {...card} onTap={() => Navigate.smartDownloadSettings(context)}>
      <DownloadActionCardContent
        image="smartDownloadIcon"
        colorId={colorIds.downloaded}
        size={size}
        automationId={derivedAutomationId(card.automationId, 'label')}
      >
        {useS().setUpSmartDownloads}
      </DownloadActionCardContent>
    </BaseRowCard>
  )
}
