/** Where the maker's services are. */
export interface CloudEndpoints {
  /** With a slash at its end. */
  readonly mobileService: string
  readonly authService: string
  readonly accountsServer: string
  readonly ssoBase: string
  readonly messagingService: string
  readonly cloudSyncService: string
  readonly bitsService: string
  readonly analyticsService: string
  readonly bugReportingService: string
}
