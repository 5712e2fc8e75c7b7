import type { CarButton, CarIcon, CarMark, CarPlayer, CarSection } from '#common/car.ts'

// What a head unit has of the program on the phone that speaks with the application, in the way of one kind of car. Pictures
// go by the application's own references here.

/** A page shows no more to somebody who should look at the road. */
export const rowsWhileDriving = 30

export interface Row {
  readonly id: string
  readonly title: string
  readonly subtitle?: string | undefined
  readonly picture?: string | undefined
  readonly icon?: CarIcon | undefined
  readonly marks?: readonly CarMark[]
  /** What a tap does: one of them, or nothing. */
  readonly opens?: Place | undefined
  readonly play?: (() => Promise<unknown>) | undefined
  readonly isForSpeech?: boolean
}

export interface Section extends Omit<CarSection, 'rows' | 'more'> {
  readonly rows: readonly Row[]
  readonly more?: Row | undefined
}

export interface Content {
  /** None where the way there has said it. */
  readonly title?: string
  readonly sections: readonly Section[]
  /** Why there is nothing, if the application says so. */
  readonly message: string | undefined
}

/** Something that has a page of its own. */
export interface Place {
  readonly id: string
  readonly title: string
  readonly icon?: CarIcon | undefined
  /** `page` is the number of the open page, of which there may be several for one place. */
  read(page: number): Promise<Content>
  close?(page: number): void
}

export interface HostListener {
  /** With the page about what plays, if there is one. */
  onPlayer(player: Omit<CarPlayer, 'canBeOpened'> | undefined, about?: Place): void
  /** From what plays on. */
  onQueue(rows: readonly Row[]): void
  /** The places with these ids have other content now; without ids, all have. */
  onContent(ids?: readonly string[]): void
  /** Nothing but the tabs is of use any more. */
  onHome(): void
  /** Something for the driver to read. */
  onNotice(text: string): void
}

export interface CarHost {
  /** How many pages may be open above each other, if the car sets a limit. */
  readonly deepest?: number
  begin(): Promise<void>
  end(): Promise<void>
  /** None while there is nothing to offer. */
  tabs(): Promise<readonly Place[]>
  whyNoTabs(): Promise<string | undefined>
  /** Only where the driver can type. */
  results?(text: string): Place
  /** Gives what was found when it doesn't just play. */
  say(text: string): Promise<Place | undefined>
  press(button: CarButton): Promise<void>
  seek(position: number): Promise<void>
  picture(reference: string, pixels: number): Promise<Uint8Array>
  /** Who drives is to look at the road. */
  drive?(isDriving: boolean): Promise<void>
}
