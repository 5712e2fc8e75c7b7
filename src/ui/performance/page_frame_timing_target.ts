/** `setTarget`: frames belong to this page from now on. Drawers pause that while they cover it. */
export type PageFrameTimingTargetChangeOperation = 'setTarget' | 'pauseCurrent' | 'resumeCurrent'

/** Rises from pages and drawers to whoever measures how smoothly each page is drawn. */
export class PageFrameTimingTargetChangeNotification {
  readonly operation: PageFrameTimingTargetChangeOperation
  readonly targetName: string | undefined

  constructor(operation: PageFrameTimingTargetChangeOperation, targetName?: string) {
    this.operation = operation
    this.targetName = targetName
  }
}
