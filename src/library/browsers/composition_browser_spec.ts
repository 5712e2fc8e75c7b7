import { ChangeNotifier } from '#common/change_notifier.ts'

export type CompositionOrdering = 'popularity' | 'compositionDate' | 'title' | 'catalogNumber'

/** Which compositions to ask the server for. Whoever changes it tells its listeners. */
export class CompositionBrowserSpec extends ChangeNotifier {
  ordering: CompositionOrdering = 'popularity'
  ascending = false
  catalogNumberingSystem: string | undefined
}
