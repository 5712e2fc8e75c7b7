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
  /** None until the page has told where the line stands. */
  #target: number | undefined
  #isFollowing = true

  /** Somebody has scrolled away. */
  get isAway(): boolean {
    return !this.#isFollowing && !this.#isNear
  }

  get #isNear(): boolean {
    const { offset } = this.handle
    return offset === undefined || this.#target === undefined || Math.abs(offset - this.#target) <= near
  }

  /** Another line is sung, or it has moved. Lyrics that appear show it at once. */
  follow(target: number): void {
    const before = this.#target
    // While the list scrolls, the place of a line differs by parts of a pixel.
    if (before !== undefined && Math.abs(target - before) < 1) return
    this.#target = target
    const { position } = this.handle
    if (!position || isMovedByUser(position)) return
    this.#isFollowing ||= this.#isNear
    const motion = before === undefined ? {} : this.motion
    if (this.#isFollowing) unawaited(position.animateTo(target, motion), 'following the lyrics')
    this.notifyListeners()
  }

  /** Another page shows the line that is sung at once, however far the music has gone on without one. */
  readonly forgetPage = (): void => {
    if (this.#isFollowing) this.#target = undefined
  }

  noteScroll(position: ScrollPosition): void {
    if (isMovedByUser(position)) this.#isFollowing = this.#isNear
    this.notifyListeners()
  }

  /** Goes back to the line that is sung, and follows again. */
  async comeBack(): Promise<void> {
    await this.handle.animateTo(this.#target ?? 0, this.motion)
    this.#isFollowing ||= this.#isNear
    this.notifyListeners()
  }
}
