import { type ReactNode, useEffect, useRef } from 'react'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { ModelessDialog } from './modeless_dialog.tsx'

/** Where views find the dialogs that are open by their ids. */
export const modelessDialogManagerKey = inheritedKey<ModelessDialogManager>('modeless dialogs')

/** Dialogs that one part of the application opens and another one asks for or closes. Each id has one at a time. */
export class ModelessDialogManager {
  readonly #dialogs = new Map<string, ModelessDialog>()
  #isDisposed = false

  /** The dialog that has this id now closes meanwhile. */
  show(context: ViewContext, dialog: ModelessDialog, id: string): void {
    void this.#dialogs.get(id)?.close()
    if (!this.#isDisposed) this.#dialogs.set(id, dialog)
    dialog.show(context)
  }

  /** The id is free at once, even while the dialog still fades. */
  close(id: string, options?: { immediately?: boolean }): void {
    const dialog = this.#dialogs.get(id)
    this.#dialogs.delete(id)
    void dialog?.close(options)
  }

  isActive(id: string): boolean {
    return this.#dialogs.get(id)?.isDisplayed ?? false
  }

  /** A hidden dialog stays active. */
  setVisibility(id: string, isVisible: boolean): void {
    this.#dialogs.get(id)?.setVisibility(isVisible)
  }

  isVisible(id: string): boolean {
    return this.#dialogs.get(id)?.isVisible ?? false
  }

  dispose(): void {
    this.#isDisposed = true
    for (const id of [...this.#dialogs.keys()]) this.close(id, { immediately: true })
  }
}

/** Its dialogs go when it goes. */
export function ModelessDialogStore({ children }: { children?: ReactNode }) {
  const own = useRef<ModelessDialogManager>(undefined)
  own.current ??= new ModelessDialogManager()
  const manager = own.current
  useEffect(() => () => manager.dispose(), [manager])
  return (
    <Inherited of={modelessDialogManagerKey} value={manager}>
      {children}
    </Inherited>
  )
}
