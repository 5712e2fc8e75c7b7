/** The kind of a failure, for logs that must not repeat what another side or a secret put into its text. */
export const errorNameOf = (error: unknown): string => (error instanceof Error ? error.name : typeof error)
