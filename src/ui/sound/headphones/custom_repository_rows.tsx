/*
 * Draws two rows for a custom headphone repository: one shows its address, the other says why it
 * couldn't be loaded. Neither keeps any state. They hand taps back through onTap and onClear, and
 * it is up to the caller to change or remove the repository. The error row first turns the error
 * into a readable reason, then logs it and puts it into its sentence.
 */
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import {
  DatabaseFileNotFoundException,
  InvalidJsonLDatabaseFileException,
  InvalidJsonSchemaException,
} from '#src/dsp/headphones/open_headphones_repository.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { Logger } from '#src/logging/logger.ts'
import { PrimaryBodyTextLink } from '#src/ui/toasts/body_text_links.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

const logger = Logger.named('DspHeadphoneCustomRepoError')
/**
 * Shared by both rows. The const assertion keeps 'row' and 'center' as literal types; as plain
 * strings they wouldn't fit a style that accepts only certain words.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

export interface DspHeadphoneCustomRepoRowProps {
  repositoryUrl: string
  onTap: () => void
  onClear: () => void
}

/** Says that the presets aren't those of the maker. */
export function DspHeadphoneCustomRepoRow({ repositoryUrl, onTap, onClear }: DspHeadphoneCustomRepoRowProps) {
  const s = useS()
  const backgroundColor = useThemeColor(colorIds.tint)
  // The close icon stands beside the tappable part, not inside it, so clearing doesn't also count
  // as a tap on the row. In the tappable part, minWidth 0 lets it shrink below the width of its
  // text, so a long address ends in an ellipsis instead of pushing the icon out.
  return (
    <View style={[row, { paddingStart: 8, borderRadius: 8, backgroundColor }]}>
      <InteractionScaler
        onTap={onTap}
        automationId="dsp_headphone_custom_repo"
        style={{ flex: 1, minWidth: 0, paddingVertical: 8 }}
      >
        <BodyText
          bodyTextType="bodyText3"
          highlightValue
          colorId={colorIds.title}
          overflowType="ellipsis"
          automationId="dsp_headphone_custom_repo_label"
        >
          {inCapitals(s.customRepo)}
        </BodyText>
        <BodyText
          bodyTextType="bodyText2"
          colorId={colorIds.title}
          wrapText={false}
          overflowType="ellipsis"
          automationId="dsp_headphone_custom_repo_value"
        >
          {repositoryUrl}
        </BodyText>
      </InteractionScaler>
      <InteractiveIcon
        icon="close"
        size={24}
        onTap={onClear}
        accessibilityLabel={s.clear}
        automationId="dsp_headphone_custom_repo_clear"
        style={{ minWidth: 40, minHeight: 44 }}
      />
    </View>
  )
}

export interface DspHeadphoneCustomRepoErrorProps {
  isOnline: boolean
  /**
   * Can be of any type, since whatever was thrown may arrive here; reasonOf narrows it by class.
   */
  error: unknown
  onClear: () => void
}

/**
 * The order matters: being offline wins over the error, so even a DatabaseFileNotFoundException
 * then reads as a connection problem. Online, a missing file and the two kinds of invalid content
 * have texts of their own, and anything else, including a value that isn't an Error, gets the
 * general one.
 */
function reasonOf(s: S, isOnline: boolean, error: unknown): string {
  if (!isOnline) return s.checkYourConnection
  if (error instanceof DatabaseFileNotFoundException) return s.databaseFileNotFound
  const isInvalid =
    error instanceof InvalidJsonSchemaException || error instanceof InvalidJsonLDatabaseFileException
  return isInvalid ? s.invalidDatabaseFile : s.cantLoadRepository
}

export function DspHeadphoneCustomRepoError({ isOnline, error, onClear }: DspHeadphoneCustomRepoErrorProps) {
  const s = useS()
  const reason = reasonOf(s, isOnline, error)
  // Keeps the error itself in the log, since the row shows only the reason. It runs at each
  // render, so one failure can be logged several times.
  logger.info(`Custom headphone repo error: ${error}: ${reason}`)
  // The icon's colour comes from a hook called within the JSX, so no early return or condition may
  // be put before it.
  return (
    <View style={[row, { paddingTop: 8 }]}>
      <Icon name="alert" size={32} style={{ color: useThemeColor(colorIds.alert) }} />
      <BodyText
        bodyTextType="bodyText2"
        colorId={colorIds.alert}
        automationId="dsp_headphone_custom_repo_error"
        style={{ flex: 1, marginEnd: 8 }}
      >
        {s.thereWasAProblemLoadingYourCustomRepoX(reason)}
      </BodyText>
      <PrimaryBodyTextLink
        text={inCapitals(s.clear)}
        bodyTextType="bodyText3"
        highlightValue
        onTap={onClear}
        automationId="dsp_headphone_custom_repo_error_clear"
        style={{ marginEnd: 16 }}
      />
    </View>
  )
}
