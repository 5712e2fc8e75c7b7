import { ValueNotifier } from '#common/change_notifier.ts'

/** The screen stays dark until it is known what comes first, so that nothing else flashes up. */
export const isFirstFrameAllowed = new ValueNotifier(false)
