import type { ToOne } from './to_one.ts'

interface OneOf<V> {
  readonly test: 'oneOf'
  readonly value: readonly V[]
}
interface Differs<V> {
  readonly test: 'differs'
  readonly value: V
}
interface TextTest {
  readonly test: 'contains' | 'startsWith' | 'atLeast'
  readonly value: string
}
interface OrderTest<V> {
  readonly test: 'lessThan' | 'greaterThan'
  readonly value: V
}
interface ElementTest {
  readonly test: 'includes'
  readonly value: string
}
export type AnyTest = OneOf<unknown> | Differs<unknown> | TextTest | OrderTest<unknown> | ElementTest

export const oneOf = <V extends string | number>(value: readonly V[]): OneOf<V> => ({ test: 'oneOf', value })
/** Absent values differ too. */
export const differs = <V extends string | number>(value: V): Differs<V> => ({ test: 'differs', value })
/** Upper and lower case are the same here. */
export const contains = (value: string): TextTest => ({ test: 'contains', value })
export const startsWith = (value: string): TextTest => ({ test: 'startsWith', value })
export const atLeast = (value: string): TextTest => ({ test: 'atLeast', value })
export const lessThan = (value: number): OrderTest<number> => ({ test: 'lessThan', value })
export const greaterThan = (value: number): OrderTest<number> => ({ test: 'greaterThan', value })
export const before = (value: Date): OrderTest<Date> => ({ test: 'lessThan', value })
/** Of a list of texts: this is one of them. */
export const includes = (value: string): ElementTest => ({ test: 'includes', value })

type TestOf<V> = V extends string
  ? OneOf<string> | Differs<string> | TextTest
  : V extends boolean
    ? never
    : V extends number
      ? OneOf<number> | Differs<number> | OrderTest<number>
      : V extends Date
        ? OrderTest<Date>
        : V extends readonly string[]
          ? ElementTest
          : never

type ValueOf<V> = V extends ToOne<object> ? number : V extends readonly unknown[] ? undefined : V

/** Members and the value or test that each must meet; `undefined` asks for absence, a relation for its target's id. */
export type Matches<T> = { readonly [P in keyof T]?: ValueOf<T[P]> | TestOf<T[P]> | undefined }
export interface AnyOf<T> {
  readonly anyOf: readonly Where<T>[]
}
export interface AllOf<T> {
  readonly allOf: readonly Where<T>[]
}
/** A condition is plain data: it can be kept, and sent to another thread. */
export type Where<T> = Matches<T> | AnyOf<T> | AllOf<T>

export const anyOf = <T>(...conditions: NoInfer<Where<T>>[]): AnyOf<T> => ({ anyOf: conditions })
export const allOf = <T>(...conditions: NoInfer<Where<T>>[]): AllOf<T> => ({ allOf: conditions })
