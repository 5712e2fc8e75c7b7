/*
 * Holds a composition as a shared library object whose state is the metadata itself, so the
 * getters read straight from it. Newer metadata comes in through `loadMetadata`, which has
 * `updated` merge it before listeners hear.
 */
import { Markable } from '#src/library/marks/markable.ts'
import type { CompositionMetadata } from '#src/records/metadata.ts'
import { LibraryObject } from './library_object.ts'
import type { ObjectCore } from './object_core.ts'
import { withNews } from './with_news.ts'

export type CompositionState = CompositionMetadata

export class Composition extends Markable(LibraryObject<CompositionState, CompositionMetadata>) {
  constructor(core: ObjectCore, metadata: CompositionMetadata) {
    super(core, metadata)
  }

  override get id(): string {
    return this.state.compositionId
  }

  override get objectType() {
    return 'composition' as const
  }

  get source(): string | undefined {
    return this.state.source
  }

  /**
   * `before` is empty once the object is outdated, so nothing of the old state can then outlast
   * the merge.
   */
  protected override updated(
    metadata: CompositionMetadata,
    before: Partial<CompositionState>,
  ): CompositionState {
    return withNews(before, metadata)
  }

  override toString(): string {
    const { title, composers } = this.state
    return `Composition[id=${this.id}, title=${title}, composers=${composers.map(({ name }) => name).join(' / ')}]`
  }
}
