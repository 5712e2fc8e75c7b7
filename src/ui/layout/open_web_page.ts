import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'

/** Shows a page of the web in the phone's browser. Where there is none, only `onRefused` hears of it. */
export function openWebPage(address: string, onRefused?: () => void): void {
  const open = async () => {
    const { urlLauncher } = phone
    const isOpened = (await urlLauncher.canOpen(address)) && (await urlLauncher.open(address))
    if (!isOpened) onRefused?.()
  }
  unawaited(open(), 'opening a page of the web')
}
