import type { CarButton, CarIcon, CarPlayer, CarSection } from '#common/car.ts'

// What a head unit has of the program on the phone that speaks with the application, in the way of one kind of car. Pictures
// go by the application's own references here.

export interface Row {
  readonly id: string
  readonly title: string
  readonly subtitle?: string | undefined
  readonly picture?: string | undefined
  readonly icon?: CarIcon | undefined
  /** What a tap does: one of them, or nothing. */
  readonly opens?: Place | undefined
  readonly play?: (() => Promise<unknown>) | undefined
}

export interface Content {
  readonly sections: readonly (Omit<CarSection, 'rows'> & { readonly rows: readonly Row[] })[]
  /** Why there is nothing, if the application says so. */
  readonly message: string | undefined
}

/** Something that has a page of its own. */
export interface Place {
  readonly id: string
  readonly title: string
  readonly icon?: CarIcon | undefined
  read(): Promise<Content>
}

export interface HostListener {
  onPlayer(player: CarPlayer | undefined): void
  /** From what plays on. */
  onQueue(rows: readonly Row[]): void
  /** The places with these ids have other content now; without ids, all have. */
  onContent(ids?: readonly string[]): void
  /** Something for the driver to read. */
  onNotice(text: string): void
}

export interface CarHost {
  begin(): Promise<void>
  end(): Promise<void>
  /** None while there is nothing to offer. */
  tabs(): Promise<readonly Place[]>
  whyNoTabs(): Promise<string | undefined>
  results(text: string): Place
  /** False when there is nothing to play by these words. */
  say(text: string): Promise<boolean>
  press(button: CarButton): Promise<void>
  seek(position: number): Promise<void>
  picture(reference: string, pixels: number): Promise<Uint8Array>
}
