/*
 * Finds, writes and removes profile rows by profileId, in a box that the caller hands in. Reading
 * an unknown profile throws, while removing one does nothing.
 */
import type { Box } from '#platform/object_store/box.ts'
import { Profile } from '#src/database/profile.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ProfileJson } from '#src/records/profile_json.ts'

type Profiles = Box<Profile>

export class ProfileNotFound extends Error {
  override name = 'ProfileNotFound'

  constructor(profileId: string) {
    super(`Profile with id ${profileId} not found`)
  }
}

/** The server's profiles, as stored on the phone. */
export const StoredProfiles = {
  fromProfileId(profileId: string, profiles: Profiles): Profile {
    const profile = profiles.query({ profileId }).findFirst()
    if (!profile) throw new ProfileNotFound(profileId)
    return profile
  },

  removeProfile(profileId: string, profiles: Profiles): void {
    profiles.query({ profileId }).remove()
  },

  /** Stores what the server says of a profile, whether or not it was known. */
  updatedProfile({ profileId, name, imageUri }: ProfileJson, profiles: Profiles): void {
    // Looking for the row first is what keeps a profile to one row: a known one is changed and put
    // back, and only an unknown one gets a new object.
    const profile = profiles.query({ profileId }).findFirst() ?? new Profile({ profileId, name })
    profile.name = name
    // An answer without a picture overwrites the stored one with undefined.
    profile.imageUri = imageUri
    Loggers.dbOperation.fine(`Update profile ${profileId}`)
    profiles.put(profile)
  },
}
