/*
 * Asks the phone for the package name once after mounting, makes the store address from it and
 * hands that to the views below.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'

/** The application's page in the phone's store; none until it is known. */
export const appStoreUriKey = carried(inheritedKey<string | undefined>('store address'))

export function AppStoreUriContainer({ children }: { children?: ReactNode }) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    // An effect may return only a cleanup function, so the waiting is done in an async function of
    // its own.
    const find = async () => setAddress(webLinks.store((await phone.device.packageInformation()).packageName))
    unawaited(find(), 'finding the page in the store')
  }, [])
  return (
    <Inherited of={appStoreUriKey} value={address}>
      {children}
    </Inherited>
  )
}
