/*
 * Stands in for the application's core in tests of the API, with stored pages held in a map. The
 * test passes in `requests` and `pages` of its own; the rest of the connectivity starts as
 * available and online.
 */
import { from, type Observable } from 'rxjs'
import { TestCore } from '#src/library/objects/testing/test_core.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { ApiCore } from '../api_base.ts'

type Connectivity = ApiCore['connectivity']

/** A `Core` whose server is asked through this connectivity. A test may take it offline and read the stored pages. */
export class ApiTestCore extends TestCore implements ApiCore {
  /**
   * Drops `readonly` from the fields, so that a test can set `isOnline` to false later on.
   */
  override readonly connectivity: { -readonly [Key in keyof Connectivity]: Connectivity[Key] }
  readonly flags = { enableFocus: true }
  readonly pages = new Map<string, readonly ResponseFragment[]>()
  override readonly pageCache = {
    // The start of a key is enough: a page stored under `/a/b` makes `/a` cached, while
    // `readPageWithStream` needs the exact key.
    isCached: (path: string) => [...this.pages.keys()].some(key => key.startsWith(path)),
    cachePage: (key: string, fragments: readonly ResponseFragment[]) => void this.pages.set(key, fragments),
    forget: async () => {},
    readPageWithStream: async (key: string): Promise<Observable<ResponseFragment> | undefined> => {
      const fragments = this.pages.get(key)
      return fragments && from(fragments)
    },
  }

  constructor(connectivity: Pick<Connectivity, 'requests' | 'pages'>) {
    super()
    this.connectivity = {
      ...connectivity,
      status: 'available',
      isOnline: true,
      imageUrlOf: address => address,
    }
  }
}
