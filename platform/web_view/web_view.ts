import { type NavigationHandler, WebRelay } from './web_relay.ts'

export interface WebViewPage {
  /** Where the phone's screen shows it: for a `WebView`. */
  readonly address: string
  close(): Promise<void>
}

/** Shows pages of the web inside the application. */
export interface WebViews {
  /** The page at this web address, with its scripts. Where an answer sends it is loaded only if `mayGo` agrees. */
  open(address: URL, mayGo: NavigationHandler): Promise<WebViewPage>
}

export class WebViewsStandIn implements WebViews {
  async open(address: URL, mayGo: NavigationHandler): Promise<WebViewPage> {
    const relay = new WebRelay(mayGo)
    return { address: await relay.open(address), close: () => relay.close() }
  }
}
