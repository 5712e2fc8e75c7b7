import { ValueNotifier } from '#common/change_notifier.ts'
import type { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'

/** While it is set, music plays against a clock alone. */
export const drellLumoNullOutputOverride = new ValueNotifier<VOSKNullOutput | undefined>(undefined)
