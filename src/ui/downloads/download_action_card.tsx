/*
 * Shows a row card that takes the user to a place where more downloads can be had or set up. The
 * caller picks an entry of a fixed table by its key, and that entry supplies the text, the image,
 * its colour and the destination, so the component has no branch for a particular action. Whatever
 * else the caller passes goes on to the row card beneath.
 */
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { BaseRowCard, type BaseRowCardProps } from '#src/ui/layout/row_card.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

interface Action {
  /**
   * A function of the strings, not a string, since the table is built when the module loads,
   * before a component can ask for the current language.
   */
  label: (s: S) => string
  image: TarnImageName
  /** Of the image. */
  colorId: string
  open: (context: ViewContext) => void
}

/**
 * `satisfies` checks the entries against Action yet keeps their literal keys, from which the type
 * of the action prop is made. Annotated as a Record<string, Action>, the table would let any
 * string through there.
 */
const actions = {
  findMusic: {
    label: s => s.findMusicToDownload,
    image: 'downloadIcon',
    colorId: colorIds.action,
    open: context => Navigate.albumBrowser(context, { downloadablesOnly: true }),
  },
  setUpSmartDownloads: {
    label: s => s.setUpSmartDownloads,
    image: 'smartDownloadIcon',
    colorId: colorIds.downloaded,
    open: Navigate.smartDownloadSettings,
  },
} satisfies Record<string, Action>

export type DownloadActionCardSize = 'standard' | 'large'

export interface DownloadActionCardProps extends BaseRowCardProps {
  action: keyof typeof actions
  size?: DownloadActionCardSize
}

/** A way to more downloads. */
export function DownloadActionCard({ action, size = 'standard', ...card }: DownloadActionCardProps) {
  const context = useViewContext()
  const s = useS()
  const { label, image, colorId, open }: Action = actions[action]
  // The large card is at least 80 high. The standard one takes its height from its content: with
  // text no taller than the image that is 16 + 32 + 16 = 64.
  const isLarge = size === 'large'
  const text = {
    colorId: colorIds.title,
    automationId: derivedAutomationId(card.automationId, 'label'),
    style: { flex: 1 },
  }
  // onTap stands after the spread, so the action's own destination wins over an onTap among the
  // card's props.
  return (
    <BaseRowCard {...card} onTap={() => open(context)}>
      <View
        style={[
          { flexDirection: 'row', alignItems: 'center' },
          isLarge
            ? { minHeight: 80, gap: 16, paddingHorizontal: 24 }
            : { gap: 16, padding: 16, paddingEnd: 8 },
        ]}
      >
        <TarnImage image={image} style={{ width: 32, height: 32, color: useThemeColor(colorId) }} />
        {isLarge ? (
          <HeadingText {...text} headingType="heading4">
            {label(s)}
          </HeadingText>
        ) : (
          <BodyText
            {...text}
            bodyTextType="bodyText1"
            highlightValue
            // Only where a word is wider than the card.
            shrinkToFit
            wordsMustFit
            minimumFontSize={12}
          >
            {label(s)}
          </BodyText>
        )}
      </View>
    </BaseRowCard>
  )
}
