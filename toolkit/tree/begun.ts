import type { Json, PageEvent } from '../protocol.ts'

interface Course {
  begins: string
  /** What tells how it goes on. */
  goesOn?: string
  /** The first of these is what the phone tells itself when the page has gone before it ended. */
  ends: readonly string[]
}

/** What a person begins by one event and ends by another. */
const courses: readonly Course[] = [
  { begins: 'onPressIn', ends: ['onPressOut'] },
  { begins: 'onHoverIn', ends: ['onHoverOut'] },
  { begins: 'onSlidingStart', goesOn: 'onValueChange', ends: ['onSlidingComplete'] },
  { begins: 'onTouchDown', goesOn: 'onTouchMove', ends: ['onTouchCancel', 'onTouchUp'] },
  { begins: 'onDragStart', goesOn: 'onDrag', ends: ['onDragCancel', 'onDragEnd'] },
  { begins: 'onScrollStart', ends: ['onScrollLost', 'onScrollEnd'] },
  { begins: 'onSwipeStart', ends: ['onSwipeEnd'] },
]

const courseOf = new Map(
  courses.flatMap(course =>
    [course.begins, ...(course.goesOn ? [course.goesOn] : []), ...course.ends].map(name => [name, course]),
  ),
)

/** What goes on at the page just now, so that it can be ended when the page goes. */
export class Begun {
  /** How each of it would end, with the newest that was told of it. */
  readonly #ends = new Map<string, PageEvent>()

  follow({ id, name, payload }: PageEvent): void {
    const course = courseOf.get(name)
    if (!course) return
    const { pointer } = (payload ?? {}) as { pointer?: Json }
    const key = `${id} ${course.begins} ${pointer}`
    if (course.ends.includes(name)) this.#ends.delete(key)
    else if (name === course.begins || this.#ends.has(key))
      this.#ends.set(key, { id, name: course.ends[0]!, payload })
  }

  /** All that is left to end; nothing has begun any more. */
  takeEnds(): PageEvent[] {
    const ends = [...this.#ends.values()]
    this.#ends.clear()
    return ends
  }
}
