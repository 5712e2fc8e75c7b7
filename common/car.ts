import type { ValueListenable } from './change_notifier.ts'

// What a car's screen shows and what its driver does there: plain records, the same for every kind of car.

/** Each kind has its own program on the phone, and its own way of showing what the application offers. */
export type CarKind = 'androidAuto' | 'carPlay'

export type CarIcon =
  | 'home'
  | 'search'
  | 'library'
  | 'browse'
  | 'downloads'
  | 'albums'
  | 'artists'
  | 'playlists'
  | 'genres'
  | 'play'
  | 'radio'
  | 'shuffle'

export type CarMark = 'downloaded' | 'explicit'

/** A line of a list or a tile of a grid. */
export interface CarRow {
  readonly id: string
  readonly title: string
  readonly subtitle: string | undefined
  /** Its name for `Car.picture`. */
  readonly picture: string | undefined
  readonly icon: CarIcon | undefined
  readonly marks: readonly CarMark[]
  /** Otherwise it only says something. */
  readonly canBeTapped: boolean
  /** A tap means that something will be said. */
  readonly isForSpeech: boolean
}

export interface CarSection {
  readonly title: string | undefined
  readonly isGrid: boolean
  readonly rows: readonly CarRow[]
  /** Beside the title: it leads to all there is, or plays it. */
  readonly more: CarRow | undefined
}

export interface CarPage {
  /** Another one for each page that is opened. */
  readonly id: number
  readonly title: string
  readonly canGoBack: boolean
  /** For something to search for. */
  readonly canType: boolean
  readonly isLoading: boolean
  readonly sections: readonly CarSection[]
  /** There is more, but not for somebody who drives. */
  readonly isCut: boolean
  /** Why there are no rows. */
  readonly message: string | undefined
}

export interface CarTab {
  readonly id: string
  readonly title: string
  readonly icon: CarIcon | undefined
}

/** What plays. None stands for a button that there isn't now. */
export interface CarPlayer {
  readonly state: 'loading' | 'playing' | 'paused' | 'stopped'
  readonly title: string
  readonly artist: string
  readonly picture: string | undefined
  /** In milliseconds, at the time `toldAt`; the car counts on by itself. */
  readonly position: number
  readonly toldAt: number
  readonly length: number | undefined
  readonly hasNext: boolean
  readonly shuffle: boolean
  readonly repeat: 'off' | 'one' | 'all'
  readonly favorite: boolean | undefined
  readonly radio: boolean | undefined
  /** There is a page about it. */
  readonly canBeOpened: boolean
}

export interface CarScreen {
  readonly kind: CarKind
  readonly isPluggedIn: boolean
  readonly isDriving: boolean
  readonly tabs: readonly CarTab[]
  readonly openTab: string | undefined
  readonly whyNoTabs: string | undefined
  readonly page: CarPage | undefined
  readonly player: CarPlayer | undefined
  /** What plays, and what follows. */
  readonly queue: readonly CarRow[]
  /** What somebody has to do before what plays can be heard. */
  readonly whySilent: string | undefined
  /** To be seen for a moment. */
  readonly notice: { readonly id: number; readonly text: string } | undefined
}

export type CarButton = 'play' | 'previous' | 'next' | 'shuffle' | 'repeat' | 'favorite' | 'radio'

/** What a person in the car can do. */
export interface CarControls {
  /** Another car comes. */
  choose(kind: CarKind): Promise<void>
  plugIn(isPluggedIn: boolean): Promise<void>
  drive(isDriving: boolean): Promise<void>
  openTab(id: string): Promise<void>
  tap(rowId: string): Promise<void>
  goBack(): Promise<void>
  search(text: string): Promise<void>
  /** In place of spoken words. */
  say(text: string): Promise<void>
  press(button: CarButton): Promise<void>
  /** To a place in milliseconds. */
  seek(position: number): Promise<void>
  playEntry(queueRowId: string): Promise<void>
  openPlaying(): Promise<void>
}

export const carControls = [
  'choose',
  'plugIn',
  'drive',
  'openTab',
  'tap',
  'goBack',
  'search',
  'say',
  'press',
  'seek',
  'playEntry',
  'openPlaying',
] as const satisfies readonly (keyof CarControls)[]

export interface Car extends CarControls {
  readonly screen: ValueListenable<CarScreen>
  /** About as wide as that many pixels. Fails when the application has none. */
  picture(name: string, pixels: number): Promise<Uint8Array>
}
