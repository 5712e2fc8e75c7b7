import * as z from 'zod'

/** A place in one of the server's storage locations. */
export const FolderContentLocation = z.object({ locationId: z.string(), relativePath: z.string() })
export type FolderContentLocation = z.infer<typeof FolderContentLocation>
