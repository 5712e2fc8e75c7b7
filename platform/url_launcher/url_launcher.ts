import { Answer } from '../answer.ts'
import { hasPageActions, pageActions } from '../page_actions.ts'
import { PlatformException } from '../platform_exception.ts'

export interface UrlLauncher {
  /** True for absolute web addresses while a page is there to open them. */
  canOpen(url: string): Promise<boolean>
  /** Whether it was opened. Fails for an address that `canOpen` refuses. */
  open(url: string): Promise<boolean>
}

function webAddress(url: string): string | undefined {
  const parsed = URL.parse(url)
  return parsed?.protocol === 'https:' || parsed?.protocol === 'http:' ? parsed.href : undefined
}

export class UrlLauncherStandIn implements UrlLauncher {
  readonly canOpenAnswer = new Answer<[url: string], boolean>(
    'urlLauncher.canOpen',
    url => webAddress(url) !== undefined && hasPageActions(),
  )
  readonly openAnswer = new Answer<[url: string], boolean>('urlLauncher.open', url => {
    const address = webAddress(url)
    if (!address) throw new PlatformException('unsupported-address', 'Only web addresses can be opened')
    return pageActions().openAddress(address)
  })
  readonly canOpen = this.canOpenAnswer.ask
  readonly open = this.openAnswer.ask
}
