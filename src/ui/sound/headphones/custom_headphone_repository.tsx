/*
 * Asks for the address of a custom repository in a text dialog and checks it while it is typed.
 * The check adds a missing scheme for itself only, so the result may lack one, and whoever needs a
 * full URL passes it through appendMissingScheme. Wide screens get the wide layout and larger
 * explanatory text.
 */
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { Logger } from '#src/logging/logger.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

const logger = Logger.named('CommonHeadphoneBehaviors')

/** Where equaliser curves of headphones come from, if not from the maker's database. */
export const CommonHeadphoneBehaviors = {
  /** Settles with the address as it was typed, or none. */
  getCustomHeadphoneRepoUrl(context: ViewContext, url = ''): Promise<string | undefined> {
    const s = S.of(context)
    const { isWideScreen } = appUiConfigurationOf(context)
    return new StringInputModal(s.useCustomRepo, {
      subtitleWidget: <Explanation isLarge={isWideScreen} />,
      confirmationString: s.save,
      hintText: s.enterRepoUrl,
      initialText: url,
      textCapitalization: 'none',
      textInputType: 'url',
      constrainHeight: false,
      layout: isWideScreen ? 'wide' : 'compact',
      acceptanceEnabledCallback: isWebAddress,
    }).show(context)
  },

  appendMissingScheme: (text: string): string => (text.includes('://') ? text : `https://${text}`),
}

/** Its host has at least two parts. */
function isWebAddress(text: string): boolean {
  const url = URL.parse(CommonHeadphoneBehaviors.appendMissingScheme(text.trim()))
  // Text that doesn't parse has no parts and is refused by the length test.
  const parts = url?.hostname.split('.') ?? []
  // A number alone would be read as the address of a machine.
  const isAccepted = text.includes('.') && parts.length > 1 && parts.every(part => part !== '')
  if (!isAccepted) logger.info(`Custom headphone database: Invalid web URL: ${url ?? 'URI is null'}`)
  return isAccepted
}

function Explanation({ isLarge }: { isLarge: boolean }) {
  const s = useS()
  const textThemeId = textThemeIds.body(isLarge ? 'bodyText1' : 'bodyText2')
  const colorId = colorIds.title
  const help = () => openWebPage(webLinks.customRepositoryHelp())
  // The full stop is a run of its own so that it stays outside the link; only the middle run can
  // be tapped.
  return (
    <MultiRunStyledText
      alignment="start"
      styleRunSpecs={[
        { text: s.ifYoudLikeToImportEqCurvesFromADifferentRepository, textThemeId, colorId },
        { text: s.helpCenter, textThemeId, linkThemeId: styleIds.textLink.primary, onTap: help },
        { text: '.', textThemeId, colorId },
      ]}
    />
  )
}
