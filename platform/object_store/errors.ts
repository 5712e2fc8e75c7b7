export class StoreError extends Error {
  override name = 'StoreError'
}

/** The file was written under a model that this one contradicts, or by a newer application. It is left as it was. */
export class StoreSchemaError extends StoreError {
  override name = 'StoreSchemaError'
}

/** A part of the file could not be read when it was last open. `rescueRecords` has the rest. */
export class DamagedStoreError extends StoreError {
  override name = 'DamagedStoreError'
}

/** This directory is open already: attach to it instead. */
export class StoreAlreadyOpenError extends StoreError {
  override name = 'StoreAlreadyOpenError'
}

export class StoreNotOpenError extends StoreError {
  override name = 'StoreNotOpenError'
}

export class StoreClosedError extends StoreError {
  override name = 'StoreClosedError'
}

/** Another record holds the value of a unique property that refuses a second one. */
export class UniqueViolationError extends StoreError {
  override name = 'UniqueViolationError'
}

/** A query for the only match found several. */
export class NonUniqueResultError extends StoreError {
  override name = 'NonUniqueResultError'
}
