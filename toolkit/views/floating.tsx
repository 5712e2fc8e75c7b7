import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { Contained } from '../tree/contained.tsx'
import { useListenable } from '../tree/follow.ts'
import { Inherited, inheritedKey } from '../tree/inherited.tsx'
import { useViewContext, type ViewContext } from '../tree/view_context.ts'
import { View } from './basic.ts'
import { fill } from './style.ts'

/** The nearest layer for floating entries. Navigators have one above their routes; `FloatingHost` makes others. */
export const floatingLayerKey = inheritedKey<FloatingLayer>('floating layer')

let nextId = 0

/** A view that floats above others, which stay usable around it. */
export class FloatingEntry extends ChangeNotifier {
  readonly build: () => ReactNode
  readonly id = nextId++
  /** Whether it is in the tree. */
  readonly isShown = new ValueNotifier(false)
  layer: FloatingLayer | undefined

  /** What `build` gives is laid out over the whole layer; it places itself there (`position: 'absolute'`). */
  constructor(build: () => ReactNode) {
    super()
    this.build = build
  }

  rebuild(): void {
    this.notifyListeners()
  }

  remove(): void {
    this.layer?.remove(this)
  }
}

export class FloatingLayer extends ChangeNotifier {
  readonly #context: ViewContext
  #entries: readonly FloatingEntry[] = []

  constructor(context: ViewContext) {
    super()
    this.#context = context
  }

  /** The outermost layer around this one, or itself. */
  get root(): FloatingLayer {
    return this.#context.read(floatingLayerKey)?.root ?? this
  }

  /** The lowest first. */
  get entries(): readonly FloatingEntry[] {
    return this.#entries
  }

  /** Puts the entry on top. An entry that was removed can be inserted again. */
  insert(entry: FloatingEntry): void {
    if (entry.layer) throw new Error('The entry floats already')
    if (this.isDisposed) return
    entry.layer = this
    this.#entries = [...this.#entries, entry]
    this.notifyListeners()
  }

  remove(entry: FloatingEntry): void {
    if (entry.layer !== this) return
    entry.layer = undefined
    this.#entries = this.#entries.filter(other => other !== entry)
    this.notifyListeners()
  }

  override dispose(): void {
    for (const entry of this.#entries) this.remove(entry)
    super.dispose()
  }
}

/** Shows the entries of a layer; stands last among its siblings. */
export function FloatingEntries({ layer }: { layer: FloatingLayer }) {
  useListenable(layer)
  return layer.entries.map(entry => <EntryView key={entry.id} entry={entry} />)
}

function EntryView({ entry }: { entry: FloatingEntry }) {
  useListenable(entry)
  useLayoutEffect(() => {
    entry.isShown.value = true
    return () => {
      entry.isShown.value = false
    }
  }, [entry])
  return (
    <View pointerEvents="box-none" style={fill}>
      <Contained what="A floating entry">{entry.build()}</Contained>
    </View>
  )
}

/** Gives the views below a layer of their own for floating entries. */
export function FloatingHost({ children }: { children?: ReactNode }) {
  const context = useViewContext()
  const own = useRef<FloatingLayer>(undefined)
  own.current ??= new FloatingLayer(context)
  const layer = own.current
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <Inherited of={floatingLayerKey} value={layer}>
        {children}
        <FloatingEntries layer={layer} />
      </Inherited>
    </View>
  )
}
