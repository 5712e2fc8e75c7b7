import { type ElementProps, element } from './basic.ts'

export interface WebViewProps extends ElementProps {
  /** Of a page on an origin of its own; the phone relays those of the web (`phone.webViews`). */
  source: string
  /** What a screen reader calls it. */
  accessibilityLabel: string
  /** The page is there, or what stands in its place when it can't be had. */
  onLoad?: () => void
}

/** A page from elsewhere. It runs its scripts and sends its forms, but can't reach the application around it. */
export const WebView = element<WebViewProps>('web_view')
