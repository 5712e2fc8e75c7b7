import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppStart } from '../../connectivity_app_providers.tsx'

/** The way back for who has chosen to go on without a connection. */
export function GoOnlineButton() {
  const { port } = useAppStart()
  return (
    <PrimaryButton
      automationId="banner_go_online"
      sizeCategory="small"
      onTap={() => port.setForcedOffline(false)}
    >
      {useS().goOnline}
    </PrimaryButton>
  )
}
