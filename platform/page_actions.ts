import { PlatformException } from './platform_exception.ts'

export interface SharedLink {
  url: string
  title?: string
  /** Of the button for the clipboard, in the user's language, where there is no other way to share. */
  copyLabel?: string
}

export type ShareResult = 'success' | 'dismissed' | 'unavailable'

export type HapticKind = 'selectionClick' | 'lightImpact'

export interface ShownNotification {
  id: number
  title: string
  body: string
  payload?: string
  playSound?: boolean
}

/** What only the page can do for the phone. The view toolkit fills this in while a page is connected. */
export interface PageActions {
  /** Opens a new tab without an opener. False when the browser refuses. */
  openAddress(url: string): Promise<boolean>
  /** Saves what the phone serves at this address where the browser keeps such files. */
  saveFile(address: string, name: string): Promise<void>
  writeClipboard(text: string): Promise<void>
  share(link: SharedLink): Promise<ShareResult>
  haptic(kind: HapticKind): Promise<void>
  keepAwake(on: boolean): Promise<void>
  /** A tap is reported through `phoneControl.notifications.tap`. */
  showNotification(notification: ShownNotification): Promise<void>
}

let current: PageActions | undefined

/** The page that acts from now on, or none when it has gone. */
export function setPageActions(actions: PageActions | undefined): void {
  current = actions
}

export function hasPageActions(): boolean {
  return current !== undefined
}

export function pageActions(): PageActions {
  if (!current) throw new PlatformException('no-page', 'No page is connected')
  return current
}
