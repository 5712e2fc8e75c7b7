import * as z from 'zod'
import { orElse, orNone } from '#common/json_records.ts'

/** The signed-in user as the phone stores them. */
export const TarnAccount = z.object({
  /** The login token. */
  token: z.string(),
  userId: z.string(),
  tokenExpiration: z.string(),
  email: orNone(z.string()),
  firstName: orNone(z.string()),
  lastName: orNone(z.string()),
  /** Ends the single sign-on. */
  logoutToken: orNone(z.string()),
  /** Whether the login token is to be exchanged now and then; not one of the single sign-on. */
  requiresTokenRefresh: orElse(z.boolean(), () => true),
})
export type TarnAccount = z.infer<typeof TarnAccount>
