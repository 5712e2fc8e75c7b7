/**
 * Milliseconds, after which something will never come. This only ends what hangs, and says nothing of how fast anything
 * is: a busy machine may take fifty times as long as a free one.
 */
export const patience = 120_000
/** For a whole test, and for what stands before and after it. */
export const testPatience = 5 * patience
