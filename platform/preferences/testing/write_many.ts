import { threadFunction } from '../../threads/codec.ts'
import { Preferences } from '../preferences.ts'

export const writesEach = 300

/** Writes keys of its own and one that all write. */
export const writeMany = threadFunction(
  import.meta.url,
  'writeMany',
  async (path: string, writer: string) => {
    const preferences = new Preferences(path)
    for (let index = 0; index < writesEach; index++) {
      await preferences.setInt(`${writer}.${index}`, index)
      await preferences.setText('last', writer)
    }
    preferences.close()
  },
)
