/*
 * Tells where a library object's content comes from, read from the state that the base class
 * holds. The getters for single catalogues share one private comparison, while the user's own
 * files are told by the stored value itself.
 */
import { type ContentSource, contentSourceFromName, localContentSource } from '#src/records/content_source.ts'
import type { MetadataObject } from '#src/records/metadata.ts'
import { LibraryObject } from './library_object.ts'

interface MediaState {
  readonly source?: string | undefined
  readonly contentSource?: string | undefined
}

/** An album or a track, which comes from some catalogue. */
export abstract class MediaObject<
  State extends MediaState,
  Metadata extends MetadataObject,
> extends LibraryObject<State, Metadata> {
  get source(): string | undefined {
    return this.state.source
  }

  get contentSource(): string | undefined {
    return this.state.contentSource
  }

  get fromTidal(): boolean {
    return this.#isFrom('tidal')
  }

  get fromQobuz(): boolean {
    return this.#isFrom('qobuz')
  }

  get fromKkbox(): boolean {
    return this.#isFrom('kkbox')
  }

  get fromNugs(): boolean {
    return this.#isFrom('nugs')
  }

  /** From the user's own files. */
  get isLocal(): boolean {
    return this.contentSource === localContentSource
  }

  /**
   * The stored name is looked up first, so 'TIDAL' counts as 'tidal'. A getter therefore has to
   * pass the looked-up form, not the stored one.
   */
  #isFrom(source: ContentSource): boolean {
    return contentSourceFromName(this.contentSource) === source
  }
}
