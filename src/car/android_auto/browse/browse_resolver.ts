/*
 * Turns an id or a search query from the car into rows. An id is decoded into a node, and the
 * node's type picks which of the helper resolvers gathers the rows, to which a row about the
 * connection may be added. Both ways in check the sign-in before the work and again after it,
 * reading the connection anew each time. Failures while gathering are caught and become an error
 * code or, where there is one, the row that leads to the downloads.
 */
import { S } from '#src/l10n/s.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { type CarConnection, type CarConnections, isOffline, signInErrorOf } from '../../connection.ts'
import { OfflineGate } from '../../offline_gate.ts'
import { type SourceError, SourceFailure } from '../domain.ts'
import type { BrowseChild, BrowseChildren } from './browse_child.ts'
import { type BrowseCategory, type BrowseNode, BrowseUriCodec } from './browse_uri_codec.ts'
import { EntityDetailResolver } from './entity_detail_resolver.ts'
import type { DownloadsSource, HomeSource, LibrarySource, SearchSource } from './facades.ts'
import { HomeResolver } from './home_resolver.ts'
import { LibraryListResolver } from './library_list_resolver.ts'
import { searchSignInNoticeFor, withStructuralRow } from './notice_rows.ts'
import { categoryTabRows, libraryCategoriesFor, rootTabsFor, shuffleRow } from './rows.ts'
import { SearchResolver } from './search_resolver.ts'

type Rows = readonly BrowseChild[]

const log = LoggingCategory.androidAuto.child('repository.browse')

/**
 * A SourceFailure brings its own code. Anything else is unexpected: it is logged whole, and the
 * car gets just browseFailed.
 */
function errorOf(failure: unknown): SourceError {
  if (failure instanceof SourceFailure) {
    log.warning(`browse fetch failed: ${failure.error.code}`)
    return failure.error
  }
  log.warning('browse fetch failed', failure)
  return { code: 'browseFailed' }
}

/** Answers whatever the car wants to see. No request fails: an answer says itself why it has no rows. */
export class BrowseResolver {
  /**
   * Read at each check and not copied, since it may change while a request is under way.
   */
  readonly #connections: Pick<CarConnections, 'current'>
  readonly #home: HomeResolver
  readonly #lists: LibraryListResolver
  readonly #details: EntityDetailResolver
  readonly #search: SearchResolver

  constructor(sources: {
    readonly search: SearchSource
    readonly downloads: DownloadsSource
    readonly home: HomeSource
    readonly library: LibrarySource
    readonly connections: Pick<CarConnections, 'current'>
  }) {
    const { search, downloads, home, library, connections } = sources
    // One gate serves home, lists and details; the search has none and gets the downloads
    // themselves.
    const gate = new OfflineGate(downloads, log)
    this.#connections = connections
    this.#home = new HomeResolver(home, gate)
    this.#lists = new LibraryListResolver(library, downloads, gate)
    this.#details = new EntityDetailResolver(library, gate)
    this.#search = new SearchResolver(search, downloads)
  }

  async getChildren(id: string): Promise<BrowseChildren> {
    const node = BrowseUriCodec.decode(id)
    // A function, because it is called before and after the rows are gathered and must see the
    // connection of that moment.
    const signInAnswer = () => {
      const error = signInErrorOf(this.#connections.current)
      // A search shows a row then that asks to sign in, and this is the list behind it.
      return error && (node?.type === 'search' ? { items: [] } : { items: [], error })
    }
    // Comes before the check for unknown ids, so a car without sign-in gets the sign-in error even
    // for an id that can't be decoded.
    const refusal = signInAnswer()
    if (refusal) return refusal
    // The tabs need no source and get no row about the connection, so they are the same while
    // connecting.
    if (node?.type === 'root') return { items: rootTabsFor(S.current) }
    if (!node) {
      log.warning(`getChildren: not a token we issued: ${BrowseUriCodec.describeForLog(id)}`)
      return { items: [], error: { code: 'notFound' } }
    }
    const answer = await this.#answer(id, node)
    // The user may have signed out while the rows were gathered.
    return signInAnswer() ?? answer
  }

  async search(query: string): Promise<BrowseChildren> {
    // Unlike getChildren, a search answers a missing sign-in with a row and not with an error.
    const signInNotice = () => {
      const row = searchSignInNoticeFor(this.#connections.current, query)
      return row && { items: [row] }
    }
    const refusal = signInNotice()
    if (refusal) return refusal
    const answer = await this.#search.results(query).then(
      (items): BrowseChildren => ({ items }),
      failure => ({ items: [], error: errorOf(failure) }),
    )
    return signInNotice() ?? answer
  }

  async #answer(id: string, node: BrowseNode): Promise<BrowseChildren> {
    // Read once, so that the rows and the row about the connection go by the same state even if it
    // changes during the fetch.
    const connection = this.#connections.current
    try {
      // Awaited inside the try, as otherwise a rejected promise would get past the catch.
      const rows = await this.#rowsIn(node, connection)
      // What isn't a list stays empty, without a row about the connection: a notice has no rows
      // even when offline.
      return { items: rows ? withStructuralRow(rows, connection, id) : [] }
    } catch (failure) {
      const error = errorOf(failure)
      // The way to the downloads says more than an error, also while nobody knows yet whether there is a server.
      const now = this.#connections.current
      // When online nothing is added to the empty list, so the error is returned.
      const items = withStructuralRow([], now === 'starting' ? 'connecting' : now, id)
      return items.length > 0 ? { items } : { items, error }
    }
  }

  /** None for what isn't a list. */
  #rowsIn(node: BrowseNode, connection: CarConnection): Promise<Rows> | Rows | undefined {
    switch (node.type) {
      case 'home':
        return this.#home.rows(connection)
      case 'homeSection':
        return this.#home.sectionRows(node.section, connection)
      case 'category':
        return this.#category(node.category, connection)
      case 'chunk':
        return this.#lists.chunk(node.kind, node, connection)
      case 'search':
        return this.#search.results(node.query)
      case 'entity':
        return this.#details.rows(node.kind, node.id, connection)
      default:
        // Ids that play something, notices and the tile to go on with end here.
        return undefined
    }
  }

  #category(category: BrowseCategory, connection: CarConnection): Promise<Rows> | Rows {
    const s = S.current
    // There is no default: a new category without a case is a type error, as undefined isn't among
    // the results.
    switch (category) {
      case 'library':
        return [
          isOffline(connection)
            ? shuffleRow('downloads', s.shuffleMyDownloads)
            : shuffleRow('albums', s.shuffleMyLibrary),
          ...categoryTabRows(libraryCategoriesFor(connection), s),
        ]
      case 'browse':
        return isOffline(connection) ? categoryTabRows(['downloads'], s) : this.#lists.genres(connection)
      case 'downloads':
        // The list isn't told of the connection; what being offline changes in it is left to
        // withStructuralRow.
        return this.#lists.downloads()
      case 'genres':
        return this.#lists.genres(connection)
      case 'albums':
        return this.#lists.list('album', connection)
      case 'artists':
        return this.#lists.list('artist', connection)
      case 'playlists':
        return this.#lists.list('playlist', connection)
    }
  }
}
