import type { TarnBindingStore } from './binding_store.ts'
import type { BoundServer } from './bound_server.ts'
import type { EndpointBook } from './endpoint_book.ts'
import type { ServerBinding } from './server_binding.ts'

type ErrorSink = (error: unknown) => void

/** Writes to the store one after the other, in the order in which they were asked for. A failed one stops none. */
export class BindingWriter {
  readonly #store: Pick<TarnBindingStore, 'writeBinding' | 'writeProfile' | 'clearBinding'>
  #written: Promise<void> = Promise.resolve()

  constructor(store: Pick<TarnBindingStore, 'writeBinding' | 'writeProfile' | 'clearBinding'>) {
    this.#store = store
  }

  /** Resolves when all that has been asked for so far is written. */
  get written(): Promise<void> {
    return this.#written
  }

  writeBinding(binding: ServerBinding, onError: ErrorSink): void {
    this.#queue(() => this.#store.writeBinding(binding), onError)
  }

  writeProfile(profileId: string | undefined, onError: ErrorSink): void {
    this.#queue(() => this.#store.writeProfile(profileId), onError)
  }

  clearBinding(onError: ErrorSink): void {
    this.#queue(() => this.#store.clearBinding(), onError)
  }

  #queue(write: () => Promise<void>, onError: ErrorSink): void {
    this.#written = this.#written.then(write).catch(onError)
  }
}

/** Keeps the store in step with the bound server; one that has never answered isn't worth remembering. */
export class StoredBinding {
  readonly #writer: BindingWriter
  readonly #server: BoundServer
  readonly #onError: ErrorSink
  #isPending = false

  constructor(writer: BindingWriter, server: BoundServer, onError: ErrorSink) {
    this.#writer = writer
    this.#server = server
    this.#onError = onError
  }

  get written(): Promise<void> {
    return this.#writer.written
  }

  get isStored(): boolean {
    return this.#server.binding !== undefined && !this.#isPending
  }

  /** Another server is bound. A pending one is written once it has answered. */
  bind({ pending }: { pending: boolean }): void {
    this.#isPending = pending
    this.persist()
    if (!pending) this.persistProfile()
  }

  persist(): void {
    const binding = this.#server.binding
    if (!binding) {
      this.#isPending = false
      this.#writer.clearBinding(this.#onError)
    } else if (!this.#isPending) {
      this.#writer.writeBinding(binding, this.#onError)
    }
  }

  /** Another order of endpoints, or another record. */
  rebook(book: EndpointBook | undefined, record?: string): void {
    if (book && this.#server.rebook(book, record)) this.persist()
  }

  persistProfile(): void {
    if (this.#server.binding) this.#writer.writeProfile(this.#server.profileId, this.#onError)
  }

  onSuccess(): void {
    if (!this.#isPending) return
    this.#isPending = false
    this.persist()
    // The stored one may still be that of the server before.
    this.persistProfile()
  }
}
