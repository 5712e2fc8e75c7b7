import { useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { messagesKey } from '#toolkit/views/message_host.tsx'

/** Says what it has done. */
type Deed = () => string | Promise<string>

const logger = Logger.named('DeveloperInfo')

/** Gives a function that does what a button is for, and tells the person what became of it: "Copy failed: …". Never fails. */
export function useDeeds(): (name: string, deed: Deed) => Promise<void> {
  const messages = useInherited(messagesKey)
  const backgroundColor = useThemeColor(colorIds.alert)
  return (name, deed) =>
    Promise.try(deed).then(
      text => messages?.show({ text }),
      error => {
        logger.warning(`${name} failed`, error, stackOf(error))
        const reason = error instanceof Error ? error.message : String(error)
        messages?.show({ text: hideSecrets(`${name} failed: ${reason}`), style: { backgroundColor } })
      },
    )
}

/** Whether some work goes on, and what begins it. Until it has ended it isn't begun again: two taps in place of one are one. */
export function useWork(what: string, work: () => Promise<void>): [goesOn: boolean, begin: () => void] {
  const [goesOn, setGoesOn] = useState(false)
  const hasBegun = useRef(false)
  const run = async () => {
    if (hasBegun.current) return
    hasBegun.current = true
    setGoesOn(true)
    try {
      await work()
    } finally {
      hasBegun.current = false
      setGoesOn(false)
    }
  }
  return [goesOn, () => unawaited(run(), what)]
}

/** Puts a text on the clipboard, without anything that must stay secret. */
export const copyText = (text: string): Promise<void> => phone.clipboard.setText(hideSecrets(text))
