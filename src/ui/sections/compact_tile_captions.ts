import { inheritedKey } from '#toolkit/tree/inherited.tsx'

/** The most lines that the titles of the tiles below take, where they stand in rows that should be of one height. */
export const compactTileCaptionsKey = inheritedKey<number>('compact tile captions')
