/*
 * Stores a user profile under the server's id, with a name and an optional picture. `profileId` is
 * marked as queried but isn't declared a natural key, so nothing here rules out two records with
 * the same one.
 */
import { entity, fill, type Given, integer, optional, queried, text } from './entity.ts'

/** One of the server's user profiles. */
export class Profile {
  id = 0
  profileId = ''
  name = ''
  imageUri: string | undefined

  constructor(fields?: Given<Profile, 'profileId' | 'name'>) {
    fill(this, fields)
  }
}

export const profileEntity = entity(import.meta.url, Profile, 19, '7463076453019332923', [
  integer('id', 1, '2384775150324545287'),
  text('profileId', 2, '6271508760602235882', queried),
  text('name', 3, '4901775322613091901'),
  text('imageUri', 4, '8365415426645749279', optional),
])
