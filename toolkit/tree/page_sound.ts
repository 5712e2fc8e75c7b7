import { Subject } from 'rxjs'
import { ValueNotifier } from '#common/change_notifier.ts'
import type { SoundCommand, SoundMaker, SoundReport } from '#common/sound.ts'
import type { Json } from '../protocol.ts'
import type { ScreenTree } from './screen_tree.ts'

/** What is heard of the screen: the page's loudspeaker, as far as a page is there. */
export class PageSound implements SoundMaker {
  /** A new page makes it false and true again: it knows nothing of what the last one played. */
  readonly isConnected = new ValueNotifier(false)
  readonly isHeldBack = new ValueNotifier(false)
  readonly reports = new Subject<SoundReport>()
  readonly #tree: ScreenTree

  constructor(tree: ScreenTree) {
    this.#tree = tree
    tree.isConnected.addListener(() => {
      if (!tree.isConnected.value) this.isConnected.value = false
    })
    tree.root.props.onSound = (report: SoundReport | { type: 'ready' }) => {
      if (report.type !== 'ready') return this.reports.next(report)
      this.isHeldBack.value = false
      this.isConnected.value = false
      this.isConnected.value = true
    }
    tree.root.props.onSoundHeldBack = (isHeldBack: boolean) => {
      this.isHeldBack.value = isHeldBack
    }
  }

  send(command: SoundCommand): void {
    this.#tree.root.command('sound', command as unknown as Json)
  }
}
