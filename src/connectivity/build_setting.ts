import { environmentValue } from '#src/environment/env_config.ts'

/** A key that the build shares with the maker's services. */
type BuildKey =
  | 'CLOUD_CLIENT_ID'
  | 'CLOUD_SIGNING_KEY'
  | 'SSO_CLIENT_ID'
  | 'KEYPAIR_SENDER_PUBLIC_KEY'
  | 'KEYPAIR_RECIPIENT_SECRET_KEY'
  | 'ENTITLEMENT_SENDER_PUBLIC_KEY'

export function buildSetting(key: BuildKey): string {
  const value = environmentValue(key)
  if (!value) throw new Error(`This build has no ${key}`)
  return value
}
