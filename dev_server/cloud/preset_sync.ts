/*
 * Keeps each user's sound presets in step between phones. A phone sends its edits with the token
 * of its last sync; the edits are applied first, then the changes since that token are collected
 * and returned with a new one. The token is the user's revision number, shared by both kinds of
 * presets.
 */
import { z } from 'zod'
import { Changes, entriesSchema } from '../changes.ts'
import { json } from '../http/answers.ts'
import { Stored } from '../stored.ts'
import { openTo } from './guards.ts'

const data = z.record(z.string(), z.unknown())
const dspPreset = z.object({ dspPresetId: z.string(), data })
const equalizerPreset = z.object({ equalizerPresetId: z.string(), data })

const stateSchema = z.object({
  revision: z.number(),
  dsp: entriesSchema(dspPreset),
  equalizer: entriesSchema(equalizerPreset),
})

/** The sound-processing presets of one user. */
class UserPresets {
  readonly dsp: Changes<z.infer<typeof dspPreset>>
  readonly equalizer: Changes<z.infer<typeof equalizerPreset>>
  readonly stored: Stored<z.infer<typeof stateSchema>>

  constructor(folder: string | undefined, userId: string) {
    // Characters other than letters, digits, underscore and dash become underscores in the store's
    // name: "a.b@c" gives "presets-a_b_c".
    this.stored = new Stored(folder, `presets-${userId.replace(/[^\w-]/g, '_')}`, stateSchema, () => ({
      revision: 0,
      dsp: {},
      equalizer: {},
    }))
    const { value } = this.stored
    // One counter for both lists, kept inside the stored value so that it is saved along with
    // them. At revision 4 the next call makes it 5 and returns 5. With separate counters a single
    // token could not stand for both lists.
    const next = () => ++value.revision
    this.dsp = new Changes(value.dsp, next)
    this.equalizer = new Changes(value.equalizer, next)
  }
}

export class Presets {
  readonly #folder: string | undefined
  readonly #users = new Map<string, UserPresets>()

  constructor(folder: string | undefined) {
    this.#folder = folder
  }

  of(userId: string): UserPresets {
    // One instance per user for as long as the program runs; a second would count revisions on its
    // own and write to the same store.
    const presets = this.#users.get(userId) ?? new UserPresets(this.#folder, userId)
    this.#users.set(userId, presets)
    return presets
  }

  flush(): void {
    for (const { stored } of this.#users.values()) stored.flush()
  }
}

const mutation = z.discriminatedUnion('type', [
  z.looseObject({ type: z.literal('dspPreset.update'), dspPresetId: z.string(), data }),
  z.looseObject({ type: z.literal('dspPreset.remove'), dspPresetId: z.string() }),
  z.looseObject({ type: z.literal('equalizerPreset.update'), equalizerPresetId: z.string(), data }),
  z.looseObject({ type: z.literal('equalizerPreset.remove'), equalizerPresetId: z.string() }),
])

const request = z.object({
  application: z.string(),
  token: z.string().nullable(),
  registryPaths: z.array(z.string()),
  mutations: z.array(mutation),
})

export const presetRoutes = [
  openTo.sessions.post('/2/lumo/sync', request, ({ home, body, userId = '' }) => {
    const { dsp, equalizer, stored } = home.presets.of(userId)
    for (const edit of body.mutations) {
      switch (edit.type) {
        case 'dspPreset.update':
          dsp.set(edit.dspPresetId, { dspPresetId: edit.dspPresetId, data: edit.data })
          break
        case 'dspPreset.remove':
          dsp.remove(edit.dspPresetId)
          break
        case 'equalizerPreset.update':
          equalizer.set(edit.equalizerPresetId, {
            equalizerPresetId: edit.equalizerPresetId,
            data: edit.data,
          })
          break
        case 'equalizerPreset.remove':
          equalizer.remove(edit.equalizerPresetId)
          break
      }
    }
    stored.changed()
    // A missing token or one that is not a number counts as 0, so the phone is told everything
    // from the beginning; "7" asks for what came after revision 7.
    const known = Number(body.token) || 0
    // `until` is read after the edits were applied, so the span reaches up to the revision given
    // out as the new token. Added and updated presets are told alike, removed ones by id alone.
    const section = <T>(changes: Changes<T>, idOf: (preset: T) => string) => {
      const span = { known, told: known, until: stored.value.revision }
      const { added, updated, removed } = changes.within(span)
      return { updated: [...added, ...updated], removed: removed.map(idOf) }
    }
    return json({
      token: String(stored.value.revision),
      registry: { updated: [], removed: [] },
      dspPreset: section(dsp, preset => preset.dspPresetId),
      equalizerPreset: section(equalizer, preset => preset.equalizerPresetId),
    })
  }),
]
