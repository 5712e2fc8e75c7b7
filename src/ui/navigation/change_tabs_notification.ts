/** Rises from a view that wants the tab with the sound processing to be shown. */
export class ChangeTabsNotification {}
