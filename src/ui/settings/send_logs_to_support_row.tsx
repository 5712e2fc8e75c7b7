/*
 * Shows a row with a link that uploads the logs and then tells the outcome in a toast. A tap runs
 * `sendAndTell`, which waits for `send`; that finds the account's token and hands it to the
 * upload, or gives up early with a result of its own. Each result picks its words and icon from
 * `results`. While an upload runs, the link reads differently and can't be tapped.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import {
  accountForUserOf,
  type ConnectivityAppStart,
} from '#src/connectivity/launch/connectivity_app_start.ts'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { Logger } from '#src/logging/logger.ts'
import { type CustomerLogUploadResult, sendLogsToSupport } from '#src/support/customer_log_upload.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { useAppStart } from '#src/ui/connectivity_app_providers.tsx'
import { useLastBusEvent } from '#src/ui/layout/following.ts'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

const logger = Logger.named('SendLogsToSupportRow')

async function send(appStart: ConnectivityAppStart): Promise<CustomerLogUploadResult> {
  const user = await accountForUserOf(appStart)
  if (!user) {
    logger.warning('customer log upload: no connectivity root')
    return 'unavailable'
  }
  // An account that isn't stored gives an empty object here, so a missing account and a missing
  // token end in the same branch.
  const { token } = user.storedAccount ?? {}
  if (!token) {
    logger.warning('customer log upload: no signed-in account')
    return 'failed'
  }
  return sendLogsToSupport(token, appStart.cloudServices.supportUpload, SupportLogs)
}

/**
 * Keyed by the whole result type, so a new kind of result doesn't compile until it has a title and
 * an icon.
 */
const results: Record<CustomerLogUploadResult, { title: (s: S) => string; icon: IconName }> = {
  sent: { title: s => s.yourLogsWereSentToSupport, icon: 'check' },
  failed: { title: s => s.yourLogsCouldNotBeSent, icon: 'alert' },
  unavailable: { title: s => s.yourLogsCouldNotBeSentTryAgain, icon: 'alert' },
}

/** Lets the user send the logs of this phone to the maker's support, where that is offered. */
export function SendLogsToSupportRow() {
  const context = useViewContext()
  const s = useS()
  const appStart = useAppStart()
  const [isSending, setSending] = useState(false)
  // The shared flag also covers an upload that was started elsewhere; the row's own state covers
  // the time in which `send` is still looking for the account.
  const isBusy = useValue(SupportLogs.uploadInProgress) || isSending
  useLastBusEvent('bits.updated')
  // `isUploadByUserEnabled` is a plain read, so the row relies on the event above to look again.
  // The return has to come after all hooks, whose order must be the same on each render.
  if (!SupportLogs.isUploadByUserEnabled) return null
  const sendAndTell = async () => {
    setSending(true)
    // `finally` frees the link after a failure too. If `send` throws, no toast appears, and the
    // error goes on to `unawaited`.
    const result = await send(appStart).finally(() => setSending(false))
    const { title, icon } = results[result]
    // The page may have been left during the upload, and then there is no place to show a toast.
    if (context.mounted)
      new ToastBar('info', {
        title: title(s),
        isWrappingTitle: true,
        leadingIcon: <Icon name={icon} />,
      }).show(context)
  }
  return (
    <UiLogPoint itemDescription="Send logs to support">
      <View
        ref={context.ref}
        style={{
          flexDirection: 'row',
          alignItems: 'center',
          justifyContent: 'space-between',
          height: 40,
          marginBottom: 8,
        }}
      >
        <BodyText bodyTextType="bodyText2">{s.sendLogsToSupport}</BodyText>
        <PrimaryTextLink
          text={isBusy ? s.sending : s.send}
          automationId="settings_send_logs_to_support"
          accessibilityLabel={`${s.sendLogsToSupport}: ${isBusy ? s.sending : s.send}`}
          onTap={isBusy ? undefined : () => unawaited(sendAndTell(), 'sending logs to support')}
        />
      </View>
    </UiLogPoint>
  )
}
