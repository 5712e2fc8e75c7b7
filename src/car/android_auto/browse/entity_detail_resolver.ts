/*
 * Builds the rows of one thing's own page by asking the library for its contents and the offline
 * gate for what can be played now. The entry method picks a builder by kind, then measures the
 * finished rows, which at most logs a warning and leaves them as they are. Albums and playlists
 * are gated whole, before their tracks are requested; artists and genres have their albums
 * filtered instead. Errors of the library are not caught and reach the caller.
 */
import { S } from '#src/l10n/s.ts'
import { type CarConnection, isOffline } from '../../connection.ts'
import type { OfflineGate } from '../../offline_gate.ts'
import type { MediaKind, MediaSummary } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import type { LibrarySource } from './facades.ts'
import { warnOfLength } from './row_budget.ts'
import { entityActionRow, summaryRow, trackRow } from './rows.ts'

type Rows = readonly BrowseChild[]

/** What the page of an album, an artist … has: ways to play all of it, tracks, albums. */
export class EntityDetailResolver {
  readonly #library: LibrarySource
  readonly #gate: OfflineGate

  constructor(library: LibrarySource, gate: OfflineGate) {
    this.#library = library
    this.#gate = gate
  }

  async rows(kind: MediaKind, id: string, connection: CarConnection): Promise<Rows> {
    const rows = await this.#allRows(kind, id, connection)
    warnOfLength(rows)
    return rows
  }

  #allRows(kind: MediaKind, id: string, connection: CarConnection): Promise<Rows> | Rows {
    switch (kind) {
      case 'album':
        return this.#album(id, connection)
      case 'artist':
        return this.#artist(id, connection)
      case 'genre':
        return this.#genre(id, connection)
      case 'playlist':
      case 'tarnPlaylist':
        return this.#playlist(kind, id, connection)
      // Kinds such as track, mix or composer have no builder and get an empty page rather than an
      // error.
      default:
        return []
    }
  }

  async #album(id: string, connection: CarConnection): Promise<Rows> {
    if (!(await this.#gate.containerPlayable(id, connection))) return []
    const sections = await this.#library.albumSections(id)
    // Passing the album as parent makes a chosen track play the album from there on. The default
    // heading applies only where a section has no title.
    return sections.flatMap(({ title = S.current.tracks, tracks }) =>
      tracks.map(track => trackRow(track, title, { kind: 'album', id })),
    )
  }

  async #artist(id: string, connection: CarConnection): Promise<Rows> {
    const { albums, topTracks } = await this.#library.artistSections(id)
    const s = S.current
    const albumRows = await this.#albumRows(albums, connection)
    // Offline the two actions and the top tracks are dropped, so only albums that passed the gate
    // remain.
    if (isOffline(connection)) return albumRows
    const artist = { kind: 'artist', id } as const
    return [
      entityActionRow('playNow', artist, s.playNow),
      entityActionRow('startRadio', artist, s.startRadio),
      ...topTracks.map(track => trackRow(track, s.topTracks)),
      ...albumRows,
    ]
  }

  async #genre(id: string, connection: CarConnection): Promise<Rows> {
    const albumRows = await this.#albumRows(await this.#library.albumsOfGenre(id), connection)
    if (isOffline(connection)) return albumRows
    return [entityActionRow('startRadio', { kind: 'genre', id }, S.current.startRadio), ...albumRows]
  }

  async #albumRows(albums: readonly MediaSummary[], connection: CarConnection) {
    const playable = await this.#gate.playableItems(albums, connection)
    return playable.map(album => summaryRow(album, S.current.albumsInMyLibrary))
  }

  async #playlist(kind: 'playlist' | 'tarnPlaylist', id: string, connection: CarConnection): Promise<Rows> {
    if (!(await this.#gate.containerPlayable(id, connection))) return []
    const tracks = await this.#library.playlistTracks(kind, id)
    const rows = tracks.map(track => trackRow(track, S.current.tracks, { kind, id }))
    // An empty playlist gets no shuffle row, since there would be nothing to shuffle; a
    // tarnPlaylist goes without one at any length.
    if (kind === 'tarnPlaylist' || rows.length === 0) return rows
    return [entityActionRow('shuffle', { kind, id }, S.current.shuffle), ...rows]
  }
}
