import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import type { CoreObjects, ReadOptions } from '#src/library/objects/core_objects_manager.ts'
import type { MetadataType } from '#src/records/metadata.ts'

/** Does something with an object of which only the id is known. Nothing happens if it is gone. */
export function withObject<T extends MetadataType>(
  { objects }: Pick<Core, 'objects'>,
  type: T,
  objectId: string,
  act: (object: CoreObjects[T]) => void,
  options?: ReadOptions<T>,
): void {
  const read = async () => {
    const object = await objects.readObject(type, objectId, options)
    if (object) act(object)
  }
  unawaited(read(), `${type[0]!.toUpperCase()}${type.slice(1)} lookup for ${objectId}`)
}
