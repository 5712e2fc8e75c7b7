import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { FocusCubit } from './focus_cubit.ts'

/** Lets a person choose a focus; `onApply` is called when it holds. There is no such dialog yet. */
export function showFocusDialog(_context: ViewContext, _cubit: FocusCubit, _onApply: () => void): void {}
