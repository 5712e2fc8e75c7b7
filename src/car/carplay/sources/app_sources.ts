/*
 * Puts together what the car's screens read from and act on, for one core. The sources are made
 * once here and kept for the life of the object. The connections are handed in and passed on as
 * they are.
 */
import type { Core } from '#src/core/core.ts'
import type { CarConnections } from '../../connection.ts'
import type { CarPlaySources } from '../facades.ts'
import { AppArtworkSource } from './artwork_source.ts'
import { AppBrowseSource } from './browse_source.ts'
import { AppDownloadsSource } from './downloads_source.ts'
import { AppLibrarySource } from './library_source.ts'
import { ListedThings } from './listed_things.ts'
import { AppTransportSource } from './transport_source.ts'

/** What a car can have of a `Core`. */
export class AppSources implements CarPlaySources {
  readonly artwork: AppArtworkSource
  readonly browse: AppBrowseSource
  readonly connections: CarConnections
  readonly downloads: AppDownloadsSource
  readonly library: AppLibrarySource
  readonly transport: AppTransportSource

  constructor(core: Core, connections: CarConnections) {
    // Browsing and artwork must have the same one: browsing notes the mixes, genres and editorial
    // playlists that it lists, and artwork looks them up by id to draw them.
    const listed = new ListedThings(core)
    this.artwork = new AppArtworkSource(core, listed)
    this.browse = new AppBrowseSource(core, listed)
    this.connections = connections
    this.downloads = new AppDownloadsSource(core)
    this.library = new AppLibrarySource(core)
    this.transport = new AppTransportSource(core)
  }
}
