/*
 * Shows a notice that the server could not be updated, with a link to help beneath it. The link is
 * exported by itself and takes its text style from whoever places it, so it also fits in other
 * notices. A tap asks the phone whether it can open the help address and then opens it; an error
 * on the way ends as a warning in the log.
 */
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/**
 * When the phone can't open the address, this ends without a message. The address is also read
 * inside the try, so an error there is logged like a failed launch.
 */
async function openUpdateHelp(): Promise<void> {
  try {
    const address = webLinks.updateHelp()
    if (await phone.urlLauncher.canOpen(address)) await phone.urlLauncher.open(address)
  } catch (error) {
    Logger.named('Connectivity.lockout').warning(`The update help did not open: ${errorNameOf(error)}`)
  }
}

/**
 * The automation id goes to the part that is tapped, the other two props go to the text.
 */
interface UpdateHelpLinkProps {
  bodyTextType: 'bodyText2' | 'bodyText3'
  colorId: string
  automationId?: string
}

/** Leads to where people read how a server is updated. */
export function UpdateHelpLink({ automationId, ...text }: UpdateHelpLinkProps) {
  const s = useS()
  return (
    <InteractionScaler
      automationId={automationId}
      onTap={() => unawaited(openUpdateHelp(), 'opening the help')}
    >
      <BodyText {...text} highlightValue>
        {s.moreInfo}
      </BodyText>
    </InteractionScaler>
  )
}

export function UpdateFailed() {
  const s = useS()
  return (
    <View style={{ alignItems: 'center', gap: 8 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <Icon name="alert" style={{ color: useThemeColor(colorIds.objectIcon) }} />
        <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
          {s.couldntUpdateYourTarnServer}
        </BodyText>
      </View>
      <UpdateHelpLink
        bodyTextType="bodyText2"
        colorId={colorIds.primaryText}
        automationId="update_more_info"
      />
    </View>
  )
}
