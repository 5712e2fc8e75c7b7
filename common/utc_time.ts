import { clock } from './clock.ts'

/** The present time as ISO 8601 text in UTC, such as "2031-05-04T08:15:30.250Z". Such texts sort by time. */
export const utcNow = (): string => new Date(clock.now()).toISOString()
