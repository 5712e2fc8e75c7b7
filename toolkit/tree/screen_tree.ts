import { randomUUID } from 'node:crypto'
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import type { Place } from '../place.ts'
import {
  type Change,
  type Json,
  type PageEvent,
  rootId,
  type ToPage,
  type ToPhone,
  type WindowFacts,
} from '../protocol.ts'
import { Begun } from './begun.ts'
import { sharedStyles } from './shared_styles.ts'
import { type Props, TreeElement } from './tree_element.ts'

/** A connected page; the socket's side of it is `ScreenServer`. */
export interface Page {
  send(message: ToPage): void
}

interface Question {
  resolve(value: Json): void
  reject(error: Error): void
  timer: Timer
}

export class NoPageError extends Error {
  override name = 'NoPageError'
}

/** For questions whose answer is none while nobody is there to give one. */
export function noneWithoutPage(error: unknown): undefined {
  if (!(error instanceof NoPageError)) throw error
}

const answerLimit = 10_000

const presses = new Set(['onPress', 'onLongPress'])

/** The elements on the phone's one screen, and the page that shows them now. */
export class ScreenTree {
  readonly root: TreeElement
  /** What the page's window is like; none before a page has connected, then the last that was heard. */
  readonly window = new ValueNotifier<WindowFacts | undefined>(undefined)
  /** Also tells when another page takes the place of the one before. */
  readonly isConnected = new ValueNotifier(false)
  /** Runs an event's handlers so that all they change reaches the page in one commit. */
  runHandlers: (work: () => void) => void = work => work()

  readonly #name = randomUUID()
  readonly #elements = new Map<number, TreeElement>()
  readonly #questions = new Map<number, Question>()
  #nextId = rootId
  #nextQuestion = 1
  #changes: Change[] = []
  #isHandling = false
  /** Callbacks that wait for the next frame, and those of the frames that the page is laying out. */
  #afterFrame: (() => void)[] = []
  #frames: (() => void)[][] = []
  #sentStyles = 0
  #page: Page | undefined
  readonly #begun = new Begun()

  constructor() {
    this.root = this.create('root', {})
    this.root.attach(this.#elements)
  }

  // — The renderer's side —

  create(type: string, props: Props): TreeElement {
    return new TreeElement(this, this.#nextId++, type, props)
  }

  find(id: number): TreeElement | undefined {
    return this.#elements.get(id)
  }

  /** Places `child` before a sibling or at the end. What isn't on the screen yet goes there with all below it. */
  place(parent: TreeElement, child: TreeElement, before?: TreeElement): void {
    const isMove = child.parent !== undefined
    if (isMove) child.parent!.children.splice(child.parent!.children.indexOf(child), 1)
    child.parent = parent
    const index = before ? parent.children.indexOf(before) : parent.children.length
    parent.children.splice(index, 0, child)
    if (!parent.isAttached) return
    if (isMove) {
      this.#changes.push(['move', parent.id, before?.id ?? 0, child.id])
      return
    }
    child.attach(this.#elements)
    if (this.#page) this.#changes.push(['insert', parent.id, before?.id ?? 0, child.toWireNode()])
  }

  remove(parent: TreeElement, child: TreeElement): void {
    parent.children.splice(parent.children.indexOf(child), 1)
    child.parent = undefined
    if (!child.isAttached) return
    child.detach(this.#elements)
    this.#changes.push(['remove', child.id])
  }

  change(change: Change): void {
    this.#changes.push(change)
  }

  /** Sends all changes since the last time as one batch; those of a handler wait for its end. */
  commit(): void {
    if (!this.#isHandling) this.#sendChanges()
  }

  #sendChanges(): void {
    if (this.#changes.length === 0) return
    const changes = this.#changes
    this.#changes = []
    this.send({ type: 'commit', changes })
  }

  /**
   * Runs `callback` once the page has laid out all that is being changed now, ahead of any later input. Without a page
   * it runs in a next turn.
   */
  afterFrame(callback: () => void): void {
    this.#afterFrame.push(callback)
    // Views that changed outside of a handler render in the next turn.
    if (this.#afterFrame.length === 1) setImmediate(() => setImmediate(() => this.#endFrame()))
  }

  #endFrame(): void {
    if (this.#afterFrame.length === 0) return
    const callbacks = this.#afterFrame
    this.#afterFrame = []
    if (this.#page) {
      this.#frames.push(callbacks)
      this.send({ type: 'layOut' })
    } else this.#run(callbacks)
  }

  #run(callbacks: (() => void)[] = []): void {
    this.#handleAll(() => {
      for (const callback of callbacks) {
        try {
          callback()
        } catch (error) {
          reportFailure(error, 'Work after a frame')
        }
      }
    })
    this.commit()
  }

  // — The page's side —

  /** The newest page is the screen; it gets the whole present state. */
  connect(page: Page): void {
    this.leavePage()
    this.#endWithPage()
    for (const element of this.#elements.values()) element.revision = 0
    this.#changes = []
    this.#page = page
    this.#sentStyles = 0
    this.#sendStyles()
    const children = this.root.children.map(child => child.toWireNode())
    page.send({ type: 'state', tree: this.#name, children })
    if (this.isConnected.value) this.isConnected.notifyListeners()
    else this.isConnected.value = true
  }

  /** The page stays as it is: what changes from now on is for the next one, whose window may have another size. */
  leavePage(): void {
    this.#page?.send({ type: 'replaced' })
    this.#page = undefined
  }

  disconnect(page: Page): void {
    if (this.#page !== page) return
    this.#page = undefined
    this.#endWithPage()
    this.isConnected.value = false
  }

  /** Whether it is the screen now. What others say is old. */
  isShownBy(page: Page): boolean {
    return this.#page === page
  }

  /** Nobody answers any more what the page was asked, nor ends what was begun there. */
  #endWithPage(): void {
    this.#forgetQuestions()
    const ends = this.#begun.takeEnds()
    if (ends.length > 0) this.#dispatch(ends)
  }

  send(message: ToPage): void {
    // What a commit has changed must be there before a command speaks of it.
    if (message.type !== 'commit') this.#sendChanges()
    this.#sendStyles()
    this.#page?.send(message)
  }

  #sendStyles(): void {
    if (!this.#page || this.#sentStyles === sharedStyles.length) return
    this.#page.send({ type: 'styles', first: this.#sentStyles, styles: sharedStyles.slice(this.#sentStyles) })
    this.#sentStyles = sharedStyles.length
  }

  ask(id: number, name: string, ...args: Json[]): Promise<Json> {
    if (!this.#page) return Promise.reject(new NoPageError(`No page is there to answer "${name}"`))
    const number = this.#nextQuestion++
    return new Promise((resolve, reject) => {
      const timer = clock.after(answerLimit, () => {
        this.#questions.delete(number)
        reject(new NoPageError(`The page didn't answer "${name}" within ${answerLimit} ms`))
      })
      this.#questions.set(number, { resolve, reject, timer })
      this.send({ type: 'ask', number, id, name, args })
    })
  }

  /** Where these elements are now; none for what isn't on the page. Rejects with a `NoPageError` without one. */
  async places(elements: readonly TreeElement[]): Promise<(Place | undefined)[]> {
    const ids = elements.map(({ id }) => id)
    const places = (await this.ask(rootId, 'places', ids)) as unknown as (Place | null)[]
    return places.map(place => place ?? undefined)
  }

  /** Who would get a touch at this point of the window. Rejects with a `NoPageError` without a page. */
  async touchedAt({ x, y }: { x: number; y: number }): Promise<TreeElement | undefined> {
    return this.find((await this.ask(rootId, 'touched', x, y)) as number)
  }

  /** Settles when the page has painted its next frame. Rejects with a `NoPageError` when none comes, as from a hidden page. */
  async nextFrame(): Promise<void> {
    if (this.window.value?.visible === false) throw new NoPageError('The page is hidden')
    await this.ask(rootId, 'nextFrame')
  }

  receive(message: ToPhone): void {
    if (message.type === 'window') this.#resize(message.window)
    else if (message.type === 'events') this.#dispatch(message.events)
    else if (message.type === 'laidOut') this.#run(this.#frames.shift())
    else this.#answered(message)
  }

  #resize(window: WindowFacts): void {
    this.#handleAll(() => {
      this.window.value = window
    })
    this.commit()
  }

  #handleAll(work: () => void): void {
    this.#isHandling = true
    try {
      this.runHandlers(work)
    } finally {
      this.#isHandling = false
    }
  }

  #dispatch(events: PageEvent[]): void {
    this.#handleAll(() => {
      for (const event of events) this.#handle(event)
    })
    for (const { id, revision, number } of events) {
      const element = this.find(id)
      if (element && revision !== undefined) this.change(['answer', id, revision, element.ownedValue()])
      if (number !== undefined) this.change(['handled', number])
    }
    this.commit()
    this.#endFrame()
  }

  /** An event for a view that has gone in the meantime is dropped, and so is a second tap on what the first one closed. */
  #handle(event: PageEvent): void {
    this.#begun.follow(event)
    const { id, name, payload, revision } = event
    const element = this.find(id)
    if (!element || (presses.has(name) && element.isInert)) return
    if (revision !== undefined) element.revision = revision
    const handler = element.props[name]
    if (typeof handler !== 'function') return
    try {
      handler(payload)
    } catch (error) {
      reportFailure(error, `${name} of ${element.props.testID ?? element.type}`)
    }
  }

  #answered({ number, value, error }: { number: number; value?: Json; error?: string }): void {
    const question = this.#questions.get(number)
    if (!question) return
    this.#questions.delete(number)
    question.timer.cancel()
    if (error === undefined) question.resolve(value)
    else question.reject(new Error(error))
  }

  #forgetQuestions(): void {
    const frames = this.#frames.splice(0)
    if (frames.length > 0) setImmediate(() => this.#run(frames.flat()))
    for (const { reject, timer } of this.#questions.values()) {
      timer.cancel()
      reject(new NoPageError('The page has gone'))
    }
    this.#questions.clear()
  }
}
