import type { EntityClass } from './model.ts'

/** What a relation needs of the store that it is attached to. */
export interface TargetSource {
  box<T extends object>(type: EntityClass<T>): { get(id: number): T | undefined; idOf(object: T): number }
}

/** A relation to one record of another entity, or to none. The target is read when it is first asked for. */
export class ToOne<T extends object> {
  readonly targetType: EntityClass<T>
  #source: TargetSource | undefined
  #target: T | undefined
  #targetId = 0

  constructor(targetType: EntityClass<T>) {
    this.targetType = targetType
  }

  /** 0 when there is no target, or one that isn't stored yet. */
  get targetId(): number {
    return this.#target && this.#source
      ? this.#source.box(this.targetType).idOf(this.#target)
      : this.#targetId
  }

  set targetId(id: number) {
    if (id === this.targetId && id !== 0) return
    this.#targetId = id
    this.#target = undefined
  }

  /** Undefined also when the target has been removed. */
  get target(): T | undefined {
    if (!this.#target && this.#targetId !== 0) {
      this.#target = this.#source?.box(this.targetType).get(this.#targetId)
    }
    return this.#target
  }

  set target(target: T | undefined) {
    this.#target = target
    this.#targetId = 0
  }

  attach(source: TargetSource): void {
    this.#source = source
  }
}
