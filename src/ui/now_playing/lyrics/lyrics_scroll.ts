import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { ScrollHandle, type ScrollMotion, type ScrollPosition } from '#toolkit/views/scroll_handle.ts'

/** Pixels from the current line that still count as being there. */
const near = 40
/** Pixels a second; a slower glide doesn't need to be waited for. */
const slow = 45

const isMovedByUser = ({ isScrolling, isByUser, velocity }: ScrollPosition) => {
  const isAlmostStill = velocity !== 0 && Math.abs(velocity) < slow
  return isScrolling && isByUser && !isAlmostStill
}

/** Keeps the line that is sung in sight, until somebody scrolls it away. */
export class LyricsScroll extends ChangeNotifier {
  readonly handle = new ScrollHandle()
  motion: ScrollMotion = {}
  #target: number
  #isFollowing = true

  constructor(target: number) {
    super()
    this.#target = target
  }

  /** Somebody has scrolled away. */
  get isAway(): boolean {
    return !this.#isFollowing && !this.#isNear
  }

  get #isNear(): boolean {
    return Math.abs((this.handle.offset ?? this.#target) - this.#target) <= near
  }

  /** Another line is sung, or it has moved. */
  follow(target: number): void {
    if (target === this.#target) return
    this.#target = target
    const { position } = this.handle
    if (!position || isMovedByUser(position)) return
    this.#isFollowing ||= this.#isNear
    if (this.#isFollowing) unawaited(position.animateTo(target, this.motion), 'following the lyrics')
    this.notifyListeners()
  }

  noteScroll(position: ScrollPosition): void {
    if (isMovedByUser(position)) this.#isFollowing = this.#isNear
    this.notifyListeners()
  }

  /** Goes back to the line that is sung, and follows again. */
  async comeBack(): Promise<void> {
    await this.handle.animateTo(this.#target, this.motion)
    this.#isFollowing ||= this.#isNear
    this.notifyListeners()
  }
}
