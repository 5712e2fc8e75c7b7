import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'

/** Shows a page of the web in the phone's browser; nothing happens where there is none. */
export function openWebPage(address: string): void {
  const open = async () => {
    if (await phone.urlLauncher.canOpen(address)) await phone.urlLauncher.open(address)
  }
  unawaited(open(), 'opening a page of the web')
}
