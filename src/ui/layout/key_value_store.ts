import { isEqual } from '#common/equality.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'

/** What a page tells the views, and the menus opened from them, by name. */
export const keyValueStoreKey = inheritedKey<Readonly<Record<string, unknown>>>('values of the page', isEqual)
