import type { WindowFacts } from '../protocol.ts'
import { useValue } from './follow.ts'
import { useInherited } from './inherited.tsx'
import { screenKey } from './view_context.ts'

/** The window that a view is in, and its changes; none before the page has told its size. */
export const useWindow = (): WindowFacts | undefined => useValue(useInherited(screenKey)!.window)
