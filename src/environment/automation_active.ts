import { ValueNotifier } from '#common/change_notifier.ts'

/** While a test runner drives the application, what floats over its screens stands aside. */
export const drellLumoAutomationActive = new ValueNotifier(false)
