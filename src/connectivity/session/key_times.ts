const seconds = 1000
/** A renewal comes this long before the time that it guards. */
export const renewalLead = 600 * seconds
const shortestPlannedWait = 300 * seconds
const longestPlannedWait = 86_400 * seconds
/** How long past its end a key still counts. */
export const runOutGrace = 60 * seconds

// All of these are times of day, in milliseconds.

export const isRenewalDue = (end: number, now: number): boolean => now >= end - renewalLead

export const renewalWait = (end: number, now: number): number =>
  Math.min(Math.max(end - renewalLead - now, shortestPlannedWait), longestPlannedWait)

export const hasRunOut = (end: number, now: number): boolean => now > end + runOutGrace
