import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { Logger } from '#src/logging/logger.ts'
import { type FieldType, PreferenceField } from './preference_field.ts'

/** A group of preferences, made with `preferences`. It tells its listeners of those changes that say so. */
export class PreferencesNamespace extends ChangeNotifier {
  readonly namespace: string
  readonly logger = Logger.named('PreferencesNamespace')
  /** In the order in which they were created. */
  readonly fieldList: PreferenceField<unknown>[] = []
  protected readonly store: Preferences

  constructor(store: Preferences, namespace: string) {
    super()
    this.store = store
    this.namespace = namespace
  }

  createField<V>(name: string, type: FieldType<V>): PreferenceField<V> {
    const field = new PreferenceField(this.store, this.namespace, name, type)
    this.fieldList.push(field as PreferenceField<unknown>)
    return field
  }

  /** Brings back every default. Keys that have no field here stay. */
  clear(): void {
    this.logger.info(`${this.namespace} clearing all keys`)
    for (const field of this.fieldList) field.clear()
  }
}

/** One line of a namespace's table. */
export interface Preference<V> {
  readonly type: FieldType<V>
  /** Where the store calls it by another name. */
  readonly key?: string
  /** Runs after a value was stored through the namespace. */
  onSet?(preferences: PreferencesNamespace, value: V): void
}

const notifyListeners = (preferences: PreferencesNamespace) => preferences.notifyListeners()

/** A preference whose namespace tells its listeners when it is set. */
export const notifying = <V>(type: FieldType<V>, key?: string): Preference<V> => ({
  type,
  onSet: notifyListeners,
  ...(key !== undefined && { key }),
})

/** A preference that the store calls by another name. */
export const named = <V>(key: string, type: FieldType<V>): Preference<V> => ({ key, type })

// biome-ignore lint/suspicious/noExplicitAny: each line of a table has its own type
type Table = Readonly<Record<string, FieldType<any> | Preference<any>>>
type ValueOf<Line> = Line extends FieldType<infer V> | Preference<infer V> ? V : never

type NamespaceOf<Lines extends Table> = PreferencesNamespace & {
  readonly fields: { readonly [Name in keyof Lines]: PreferenceField<ValueOf<Lines[Name]>> }
} & { -readonly [Name in keyof Lines]: ValueOf<Lines[Name]> }

/**
 * The class of a namespace, from its table. Every line becomes a property that reads the store and writes to it; the
 * field behind it stands in `fields`.
 */
export function preferences<const Lines extends Table>(
  namespace: string,
  table: Lines,
): new (
  store: Preferences,
  namespace?: string,
) => NamespaceOf<Lines> {
  const lines = Object.entries(table).map(([name, line]): [string, Preference<unknown>] => [
    name,
    'kind' in line ? { type: line } : line,
  ])

  class Namespace extends PreferencesNamespace {
    readonly fields: Readonly<Record<string, PreferenceField<unknown>>>

    constructor(store: Preferences, name = namespace) {
      super(store, name)
      this.fields = Object.fromEntries(
        lines.map(([name, { key = name, type }]) => [name, this.createField(key, type)]),
      )
    }
  }

  for (const [name, { onSet }] of lines) {
    Object.defineProperty(Namespace.prototype, name, {
      get(this: Namespace) {
        return this.fields[name]!.value
      },
      set(this: Namespace, value: unknown) {
        this.fields[name]!.value = value
        onSet?.(this, value)
      },
    })
  }
  return Namespace as never
}
