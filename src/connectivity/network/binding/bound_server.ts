import { EndpointBook } from './endpoint_book.ts'
import type { ServerBinding } from './server_binding.ts'

/** The one server that is bound now, if any. */
export class BoundServer {
  profileId: string | undefined
  #bound: ServerBinding | undefined

  get binding(): ServerBinding | undefined {
    return this.withProfile(this.profileId)
  }

  withProfile(profileId: string | undefined): ServerBinding | undefined {
    return this.#bound && { ...this.#bound, profileId }
  }

  get book(): EndpointBook | undefined {
    return this.#bound && new EndpointBook(this.#bound.connectivityEndpoints)
  }

  get endpoints(): readonly string[] {
    return this.#bound?.connectivityEndpoints ?? []
  }

  /** Fails without endpoints, and then changes nothing. */
  bind(binding: ServerBinding, profileId?: string): void {
    const { endpoints } = new EndpointBook(binding.connectivityEndpoints)
    this.#bound = { ...binding, connectivityEndpoints: endpoints, profileId: undefined }
    this.profileId = profileId
  }

  /** Whether that changes anything. Without a record the old one stays. */
  rebook(book: EndpointBook, record = this.#bound?.record): boolean {
    if (!this.#bound || (book.equals(this.book) && record === this.#bound.record)) return false
    this.#bound = { ...this.#bound, connectivityEndpoints: book.endpoints, record }
    return true
  }

  unbind(): void {
    this.#bound = undefined
    this.profileId = undefined
  }
}
