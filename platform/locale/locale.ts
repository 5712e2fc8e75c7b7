import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'

export interface PhoneLocale {
  /** The user's languages as tags with today's codes ("he", not "iw"), the preferred one first; never empty. */
  readonly preferred: ValueListenable<readonly string[]>
}

function readable(tags: readonly string[]): string[] {
  const known = tags.flatMap(tag => {
    try {
      return Intl.getCanonicalLocales(tag)
    } catch {
      return []
    }
  })
  return known.length > 0 ? [...new Set(known)] : ['en-US']
}

export class LocaleStandIn implements PhoneLocale {
  readonly preferred = new ValueNotifier<readonly string[]>(
    readable([new Intl.DateTimeFormat().resolvedOptions().locale]),
  )

  /** Tags that can't be read are left out. */
  report(tags: readonly string[]): void {
    const next = readable(tags)
    if (!isEqual(this.preferred.value, next)) this.preferred.value = next
  }
}
