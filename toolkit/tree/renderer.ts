/*
 * Turns React's commits into changes of a ScreenTree. React's calls create, place and remove
 * elements through the tree or queue changes there, and the end of each commit asks the tree to
 * send what has gathered. createRoot also hands the tree runWithPriority as its way of running
 * handlers, so that state set by a handler is rendered before the tree sends its batch.
 */
import { createContext, createElement, type ReactNode } from 'react'
import createReconciler from 'react-reconciler'
import { DefaultEventPriority, DiscreteEventPriority, NoEventPriority } from 'react-reconciler/constants.js'
import { reportFailure } from '#common/failures.ts'
import { Inherited } from './inherited.tsx'
import type { Maker } from './makers.ts'
import type { ScreenTree } from './screen_tree.ts'
import { changedProps, type Props, type TreeElement, textIn, textType, toWire } from './tree_element.ts'
import { screenKey } from './view_context.ts'

let updatePriority: number = NoEventPriority

// React wants one, though no element here depends on where it stands.
const noContext = {}

/**
 * Goes straight into the queue without touching element.wireProps, so the next commitUpdate
 * compares props as if this flag had never been sent.
 */
const setHidden = (element: TreeElement, hidden: boolean) =>
  element.tree.change(['update', element.id, { hidden }, [], element.revision])

// React asks for many more functions than its types and this renderer know; those that are missing belong to features
// (hydration, view transitions, suspended commits) that are never used here.
const reconciler = createReconciler({
  supportsMutation: true,
  supportsPersistence: false,
  supportsHydration: false,
  supportsMicrotasks: true,
  isPrimaryRenderer: true,
  warnsIfNotActing: false,
  noTimeout: -1,
  scheduleTimeout: setTimeout,
  cancelTimeout: clearTimeout,
  scheduleMicrotask: queueMicrotask,

  getRootHostContext: () => noContext,
  getChildHostContext: () => noContext,
  getPublicInstance: (element: TreeElement) => element,
  prepareForCommit: () => null,
  // Does nothing while the tree runs handlers; several commits within one handler therefore leave
  // as a single batch at its end.
  resetAfterCommit: (tree: ScreenTree) => tree.commit(),
  preparePortalMount: () => {},
  clearContainer: () => {},

  // React calls this while rendering, before anything is on the screen. The element gets its id
  // here, but no change is queued until it is placed below an attached parent.
  createInstance(type: string, props: Props, tree: ScreenTree, _context: unknown, maker: Maker) {
    const element = tree.create(type, props)
    element.maker = maker
    return element
  },
  createTextInstance: (text: string, tree: ScreenTree) => tree.create(textType, { text }),
  // For children that textIn can read as text, React makes no text instance; the element carries
  // the text itself, and commitUpdate has to look after it.
  shouldSetTextContent: (_type: string, { children }: Props) => textIn(children) !== undefined,
  // React calls this when an element that carried its own text gets other children instead, a case
  // in which commitUpdate sends no text.
  resetTextContent: (element: TreeElement) => element.tree.change(['text', element.id, '']),
  finalizeInitialChildren: () => false,
  // The parent isn't attached yet, so this only links the two; the whole subtree travels later in
  // one insert.
  appendInitialChild: (parent: TreeElement, child: TreeElement) => parent.tree.place(parent, child),
  appendChild: (parent: TreeElement, child: TreeElement) => parent.tree.place(parent, child),
  appendChildToContainer: (tree: ScreenTree, child: TreeElement) => tree.place(tree.root, child),
  insertBefore: (parent: TreeElement, child: TreeElement, before: TreeElement) =>
    parent.tree.place(parent, child, before),
  insertInContainerBefore: (tree: ScreenTree, child: TreeElement, before: TreeElement) =>
    tree.place(tree.root, child, before),
  removeChild: (parent: TreeElement, child: TreeElement) => parent.tree.remove(parent, child),
  removeChildFromContainer: (tree: ScreenTree, child: TreeElement) => tree.remove(tree.root, child),

  commitUpdate(element: TreeElement, _type: string, before: Props, props: Props) {
    const text = textIn(props.children)
    if (text !== undefined && text !== textIn(before.children))
      element.tree.change(['text', element.id, text])
    const wireProps = toWire(props)
    const difference = changedProps(element.wireProps, wireProps)
    // Must happen even when nothing differs on the wire: the tree looks up handlers in
    // element.props, and an early return would leave it calling those of an older render.
    element.props = props
    if (!difference) return
    element.wireProps = wireProps
    element.tree.change(['update', element.id, difference.changed, difference.removed, element.revision])
  },
  commitTextUpdate(element: TreeElement, _before: string, text: string) {
    element.props = { text }
    element.tree.change(['text', element.id, text])
  },
  hideInstance: (element: TreeElement) => setHidden(element, true),
  unhideInstance: (element: TreeElement) => setHidden(element, false),
  // A text has no flag to hide it, so it is emptied; its props stay, and React hands the text back
  // to show it again.
  hideTextInstance: (element: TreeElement) => element.tree.change(['text', element.id, '']),
  unhideTextInstance: (element: TreeElement, text: string) => element.tree.change(['text', element.id, text]),
  detachDeletedInstance: () => {},

  getCurrentUpdatePriority: () => updatePriority,
  setCurrentUpdatePriority: (priority: number) => {
    updatePriority = priority
  },
  // Outside of runWithPriority the stored priority is usually NoEventPriority, which is 0, and so
  // falls through to the default.
  resolveUpdatePriority: () => updatePriority || DefaultEventPriority,
  resolveEventType: () => null,
  resolveEventTimeStamp: () => -1.1,
  shouldAttemptEagerTransition: () => false,
  trackSchedulerEvent: () => {},
  requestPostPaintCallback: () => {},
  maySuspendCommit: () => false,
  maySuspendCommitOnUpdate: () => false,
  maySuspendCommitInSyncRender: () => false,
  preloadInstance: () => true,
  startSuspendingCommit: () => null,
  suspendInstance: () => {},
  waitForCommitToBeReady: () => null,
  getSuspendedCommitReason: () => null,
  NotPendingTransition: null,
  HostTransitionContext: createContext(null),
  resetFormInstance: () => {},
  getInstanceFromNode: () => null,
  beforeActiveInstanceBlur: () => {},
  afterActiveInstanceBlur: () => {},
  prepareScopeUpdate: () => {},
  getInstanceFromScope: () => null,
  // biome-ignore lint/suspicious/noExplicitAny: the published types lag behind the package
} as any)

const concurrentRoot = 1

export interface RenderedRoot {
  render(view: ReactNode): void
  unmount(): void
}

/** Renders React views into the phone's tree. */
export function createRoot(tree: ScreenTree): RenderedRoot {
  // The tree is the container itself: React passes it back as the `tree` argument of the functions
  // above.
  const container = reconciler.createContainer(
    tree,
    concurrentRoot,
    null,
    false,
    null,
    '',
    error => reportFailure(error, 'The view tree'),
    // A contained error is reported by the container that shows its notice.
    () => {},
    error => reportFailure(error, 'A view, which then recovered,'),
    () => {},
    null,
  )
  // The tree still counts as handling while the flush in there commits, which is what holds the
  // batch back until all is rendered.
  tree.runHandlers = runWithPriority
  const show = (view: ReactNode) => {
    const root = createElement(Inherited<ScreenTree>, { of: screenKey, value: tree }, view)
    // The three calls belong in this order: queue the view, render and commit it, then run its
    // effects, so that they have run when render returns.
    reconciler.updateContainerSync(root, container, null, null)
    reconciler.flushSyncWork()
    reconciler.flushPassiveEffects()
  }
  return { render: show, unmount: () => show(null) }
}

/** Runs `work` and renders all that it changes before returning. */
function runWithPriority(work: () => void): void {
  const previous = updatePriority
  // flushSyncWork picks up synchronous work only; updates made at default priority could be left
  // for a later turn.
  updatePriority = DiscreteEventPriority
  try {
    work()
  } finally {
    updatePriority = previous
  }
  // Comes after the old priority is back. If `work` throws, this is skipped and the error goes on
  // to the caller.
  flushViews()
}

/** Renders what is waiting now, rather than in a moment. */
function flushViews(): void {
  reconciler.flushSyncWork()
}
