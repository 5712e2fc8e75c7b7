import { ValueNotifier } from '#common/change_notifier.ts'
import { Answer } from '../answer.ts'
import { PlatformException } from '../platform_exception.ts'
import { WebViewsStandIn } from '../web_view/web_view.ts'

export interface WebAuthentication {
  /**
   * Lets a person sign in on the page at this web address, in a browser over the application. Gives the address of
   * `callbackScheme` that the page ends with. Fails with the code "CANCELED" when the browser is closed before.
   */
  authenticate(address: string, callbackScheme: string): Promise<string>
}

/** The browser as the phone's screen shows it. */
export interface AuthenticationBrowser {
  /** Of the site, for people to see whom they give their password. */
  readonly host: string
  /** Where the screen finds the page. */
  readonly address: string
  /** Somebody has closed it. */
  cancel(): void
}

export class WebAuthenticationStandIn implements WebAuthentication {
  /** None while it is closed. */
  readonly browser = new ValueNotifier<AuthenticationBrowser | undefined>(undefined)
  readonly answer = new Answer<[address: string, callbackScheme: string], string>(
    'webAuthentication',
    (address, callbackScheme) => this.#browse(new URL(address), callbackScheme),
  )
  readonly authenticate = this.answer.ask

  async #browse(address: URL, callbackScheme: string): Promise<string> {
    const end = Promise.withResolvers<string>()
    const page = await new WebViewsStandIn().open(address, target => {
      const isEnd = target.protocol === `${callbackScheme}:`
      if (isEnd) end.resolve(target.href)
      return !isEnd
    })
    const cancel = () => end.reject(new PlatformException('CANCELED', 'The browser was closed'))
    this.browser.value?.cancel()
    const browser = { host: address.host, address: page.address, cancel }
    this.browser.value = browser
    try {
      return await end.promise
    } finally {
      if (this.browser.value === browser) this.browser.value = undefined
      await page.close()
    }
  }
}
