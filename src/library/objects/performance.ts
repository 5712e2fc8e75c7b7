/*
 * A library object whose state is its metadata just as it came: newer metadata replaces the old
 * whole, with nothing merged.
 */
import type { PerformanceMetadata } from '#src/records/metadata.ts'
import { CoreObject } from './core_object.ts'

/** One recording of a composition. */
export class Performance extends CoreObject<PerformanceMetadata, PerformanceMetadata> {
  override get id(): string {
    return this.state.performanceId
  }

  protected override updated(metadata: PerformanceMetadata): PerformanceMetadata {
    return metadata
  }
}
