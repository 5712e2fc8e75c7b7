import { ChangeNotifier } from '#common/change_notifier.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { FolderData } from '#src/records/folder_records.ts'

/** What the user thinks of a folder of the server's storage. */
export type FolderMark = 'favorite' | 'banned' | 'none'

export interface FolderMarkCore extends Pick<ObjectCore, 'store' | 'profileManager' | 'mutationsManager'> {
  sync(options: { cause: 'edit' }): Promise<unknown>
}

const markAfter = { favoriteFolder: 'favorite', banFolder: 'banned', unBanFolder: 'none' } as const
const telling = Object.keys(markAfter) as (keyof typeof markAfter)[]

/** From each mark to the next one. */
const edits = {
  none: ['favoriteFolder'],
  favorite: ['banFolder', 'unFavoriteFolder'],
  banned: ['unBanFolder'],
} as const

const isSame = (a: FolderData, b: FolderData) => a.isFavorite === b.isFavorite && a.isBanned === b.isBanned

/** The mark of one folder, with the edits that the server's data doesn't have yet. */
export class FolderMarkState extends ChangeNotifier {
  readonly #core: FolderMarkCore
  readonly #contentLocation: FolderContentLocation
  #data: FolderData
  /** Stays when the server has been told, until its data say something new. */
  #edited: FolderMark | undefined

  constructor(core: FolderMarkCore, contentLocation: FolderContentLocation, data: FolderData) {
    super()
    this.#core = core
    this.#contentLocation = contentLocation
    this.#data = data
    this.#edited = this.#pendingMark()
  }

  get mark(): FolderMark {
    if (this.#edited) return this.#edited
    if (this.#data.isBanned) return 'banned'
    return this.#data.isFavorite ? 'favorite' : 'none'
  }

  /** What the server says now. */
  follow(data: FolderData): void {
    if (isSame(data, this.#data)) return
    this.#data = data
    this.#edited = this.#pendingMark()
    this.notifyListeners()
  }

  /** From nothing to favourite, to banned, and back. Settles once the server has been told. */
  async turn(): Promise<void> {
    if (this.#profileId === undefined) return
    const stored = edits[this.mark].map(mutationType =>
      this.#core.mutationsManager.handleMutation(this.#editOf(mutationType), { sync: false }),
    )
    this.#edited = this.#pendingMark()
    this.notifyListeners()
    await Promise.all(stored)
    await this.#core.sync({ cause: 'edit' })
  }

  /** By the last edit that the selected profile has made of it. */
  #pendingMark(): FolderMark | undefined {
    const box = this.#core.store.box(PendingMutation)
    const { dbContentLocation } = this.#editOf('favoriteFolder')
    const newest = telling
      .flatMap(dbMutationType => box.query({ dbContentLocation, dbMutationType }).findIds())
      .map(id => box.get(id))
      .filter(edit => edit?.profileId === this.#profileId)
      .sort((a, b) => b!.id - a!.id)[0]
    return newest && markAfter[newest.mutationType as keyof typeof markAfter]
  }

  get #profileId() {
    return this.#core.profileManager.selectedProfile?.profileId
  }

  #editOf(mutationType: MutationType): PendingMutation {
    return new PendingMutation({
      objectId: '',
      objectType: '',
      profileId: this.#profileId ?? '',
      contentLocation: this.#contentLocation,
      mutationType,
    })
  }
}
