/*
 * Plays the part of the car's host: it asks the application for places, rows and pictures, and
 * passes on to its listener what the application tells about player, queue and connection. `begin`
 * has to come first, since it starts the listening and wakes the application; `end` undoes both.
 * The last connection status and playback state are kept, because empty screens are explained by
 * the one and the buttons toggle according to the other. Places are read only when somebody opens
 * them.
 */
import { readFile } from 'node:fs/promises'
import type { CarButton, CarPlayer } from '#common/car.ts'
import { clock } from '#common/clock.ts'
import type { SpokenRequest } from '../assistant/spoken_request.ts'
import { understood, wishIn } from '../assistant/spoken_sentence.ts'
import type { Messenger } from '../channels/messenger.ts'
import { MethodChannel } from '../channels/method_channel.ts'
import { callerOf, serve } from '../channels/operations.ts'
import {
  AndroidAutoAppApi,
  type AndroidAutoError,
  AndroidAutoHostApi,
  type CarConnectionStatus,
  type ChildrenStyle,
  type MediaItemDto,
  type PlaybackStateDto,
  type UiStringsDto,
} from './android_auto_api.ts'
import { carChannels, tell } from './car_channels.ts'
import type { CarHost, Content, HostListener, Place, Row } from './car_host.ts'

/** What the car says by itself where the application has nothing to offer. */
const reasons: Readonly<Partial<Record<CarConnectionStatus, (texts: UiStringsDto) => string>>> = {
  notSignedIn: texts => `${texts.notLoggedIn}\n${texts.loginPrompt}`,
  noCore: texts => texts.noTarnServer,
  noProfile: texts => texts.profileNotSelected,
  starting: texts => texts.coreNotReady,
  connecting: texts => texts.coreNotReady,
}

/**
 * Maps each mode to the one that the next press sets: off, all, one, and off again.
 */
const nextRepeat = { off: 'all', all: 'one', one: 'off' } as const

/** "Play some music" names nothing that could be looked for. */
const isForAnyMusic = (request: SpokenRequest): boolean =>
  'play' in request &&
  Object.keys(request.play.mediaSearch ?? {}).every(field => field === 'mediaType' || field === 'reference')

/**
 * The `message` of an error is meant for logs and isn't used here; without a text for the driver,
 * the bare code is shown.
 */
const textOf = ({ displayMessage, code }: AndroidAutoError): string => displayMessage ?? code

/** The program on the phone that shows in an Android car what the application offers. */
export class AndroidAutoHost implements CarHost {
  /** The application, as it is asked from here. */
  readonly application: AndroidAutoAppApi
  readonly #messenger: Messenger
  readonly #activation: MethodChannel
  readonly #listener: HostListener
  /**
   * Assumed until the application tells otherwise, so an empty screen says at first that the core
   * isn't ready.
   */
  #status: CarConnectionStatus = 'starting'
  #playback: PlaybackStateDto | undefined

  constructor(messenger: Messenger, listener: HostListener) {
    this.application = callerOf(messenger, AndroidAutoAppApi)
    this.#messenger = messenger
    this.#activation = new MethodChannel(carChannels.activation, messenger)
    this.#listener = listener
  }

  async begin(): Promise<void> {
    const listener = this.#listener
    // Listening starts before the activation, so that nothing the application tells in reply to it
    // is missed.
    serve(this.#messenger, AndroidAutoHostApi, {
      onPlaybackStateChanged: playback => {
        this.#playback = playback
        listener.onPlayer(playerOf(playback))
      },
      // Entries before the current one are dropped, so the first row is what plays now.
      onQueueChanged: ({ items, currentIndex = 0 }) =>
        listener.onQueue(
          items.slice(currentIndex).map(({ queueItemId, title, artist, artworkUri }) => ({
            id: queueItemId,
            title,
            subtitle: artist,
            picture: artworkUri,
            play: () => this.application.seekToMediaItem(queueItemId),
          })),
        ),
      onBrowseContentChanged: ids => listener.onContent(ids),
      onCarConnectionChanged: status => {
        this.#status = status
        // Without ids, because a new status may change any place.
        listener.onContent()
      },
      onError: error => listener.onNotice(textOf(error)),
    })
    // What played already is told of only when it changes.
    if (await tell(this.#activation, 'activate')) await this.application.requestPlaybackResync()
  }

  async end(): Promise<void> {
    // The logs are flushed while the application is still active, and listening stops last, so
    // that what it tells while it shuts down still has a receiver.
    await tell(this.#activation, 'flushLogs')
    await tell(this.#activation, 'deactivate')
    serve(this.#messenger, AndroidAutoHostApi, undefined)
  }

  async tabs(): Promise<readonly Place[]> {
    const { items } = await this.application.getChildren('tarn://root', undefined)
    return items.map(item => this.#placeOf(item))
  }

  async whyNoTabs(): Promise<string | undefined> {
    // The texts are asked for only if there is a reason for this status: where `reasons` has none,
    // the optional call skips its argument too, and the result is undefined.
    return reasons[this.#status]?.(await this.application.getUiStrings())
  }

  results(text: string): Place {
    // Searches anew at each reading, and lays the results out as a list except where an item has
    // its own style.
    const read = async () => this.#contentOf(await this.application.search({ rawQuery: text }), 'list')
    return { id: 'results', title: text, read }
  }

  async say(text: string): Promise<Place | undefined> {
    const { application } = this
    const request = understood(text)
    // Who says "pause" or "go on" means the buttons.
    if ('press' in request) {
      // The parser gives no other buttons than "next" and "pause".
      await (request.press === 'next' ? application.next() : application.pause())
      return undefined
    }
    if ('play' in request && request.play.resumePlayback) {
      await application.play()
      return undefined
    }
    // The application gets the words themselves without verb and courtesy, "some jazz" for "play
    // some jazz". The parsed request only helps to decide what happens here.
    const rawQuery = wishIn(text)
    const dispatch = await application.playFromSearch({ rawQuery })
    const isPlayingAlready = this.#playback?.state === 'playing' && isForAnyMusic(request)
    // Undefined means that there is nothing to open. "Play some music" while music plays is
    // fulfilled even if the application started nothing; a named song that it didn't start leads
    // to the results.
    return dispatch === 'started' || isPlayingAlready ? undefined : this.results(rawQuery)
  }

  async press(button: CarButton): Promise<void> {
    const { application } = this
    // Before the first playback state all of this is undefined except the repeat mode, so the
    // buttons then mean play, shuffle on, repeat all, favorite and radio on.
    const { state, shuffleMode, repeatMode = 'off', favorite, radio } = this.#playback ?? {}
    // Functions, so that only the pressed button calls the application. The `Record` makes the
    // compiler demand an entry for every `CarButton`.
    const presses: Record<CarButton, () => Promise<unknown>> = {
      // Loading counts as playing: a second press while a song is still loading pauses it.
      play: () => application[state === 'playing' || state === 'loading' ? 'pause' : 'play'](),
      previous: () => application.previous(),
      next: () => application.next(),
      shuffle: () => application.setShuffleMode(shuffleMode === 'on' ? 'off' : 'on'),
      repeat: () => application.setRepeatMode(nextRepeat[repeatMode]),
      favorite: () => application.setFavorite(favorite !== 'favorite'),
      radio: () => application.setRadioMode(radio === 'on' ? 'off' : 'on'),
    }
    await presses[button]()
  }

  seek(position: number): Promise<void> {
    return this.application.seekTo(position)
  }

  async picture(reference: string, pixels: number): Promise<Uint8Array> {
    // The application answers with a path, so the file must be readable from here.
    return readFile(await this.application.resolveArtwork(reference, pixels))
  }

  #placeOf({ mediaId, title, icon, childrenStyle }: MediaItemDto): Place {
    // Deferred until the place is opened. `#contentOf` makes a place for each row that opens, so
    // reading at once would walk through the whole tree.
    const read = async () => {
      const children = await this.application.getChildren(mediaId, undefined)
      const content = this.#contentOf(children, childrenStyle)
      // An empty place without an error gets the reason from the connection status, if there is
      // one. An error from the application goes first.
      const isSilent = children.items.length === 0 && !content.message
      return isSilent ? { ...content, message: await this.whyNoTabs() } : content
    }
    return { id: mediaId, title, icon, read }
  }

  /** Neighbours with the same heading and look are one section. */
  #contentOf(
    { items, error }: { items: readonly MediaItemDto[]; error?: AndroidAutoError | undefined },
    style: ChildrenStyle | undefined,
  ): Content {
    const sections: { title: string | undefined; isGrid: boolean; rows: Row[] }[] = []
    // The heading of the item before, which is also undefined at the start, as for an item without
    // one.
    let heading: string | undefined
    for (const item of items) {
      const isGrid = isTile(item, style)
      const isNext = item.groupTitle === heading
      const last = sections.at(-1)
      // Two rows under "Recent" followed by a tile under "Recent" make two sections, since the
      // look differs. The second gets no title, so the heading isn't shown twice. The same heading
      // further down, after another one, starts a section with its title again.
      if (last && isNext && last.isGrid === isGrid) last.rows.push(this.#rowOf(item))
      else sections.push({ title: isNext ? undefined : item.groupTitle, isGrid, rows: [this.#rowOf(item)] })
      heading = item.groupTitle
    }
    return { sections, message: error && textOf(error) }
  }

  /**
   * A row can both open and play; what the application doesn't allow is left undefined.
   */
  #rowOf(item: MediaItemDto): Row {
    const { mediaId, title, subtitle, artworkUri, icon, isBrowsable, isPlayable } = item
    return {
      id: mediaId,
      title,
      subtitle,
      picture: artworkUri,
      icon,
      opens: isBrowsable ? this.#placeOf(item) : undefined,
      play: isPlayable ? () => this.application.playMediaId(mediaId, undefined) : undefined,
    }
  }
}

function isTile(
  { singleItemStyle, isBrowsable }: MediaItemDto,
  siblings: ChildrenStyle | undefined,
): boolean {
  // The item's own style decides, even against its siblings. Without any style the result is a
  // list.
  if (singleItemStyle) return singleItemStyle === 'grid'
  return siblings === 'grid' || (siblings === 'gridWithListActions' && isBrowsable)
}

function playerOf(playback: PlaybackStateDto): Omit<CarPlayer, 'canBeOpened'> | undefined {
  const { state, title, artist = '', artworkUri, positionMs, durationMs, nextAllowed } = playback
  const { shuffleMode, repeatMode, favorite, radio } = playback
  // A state without a title means that there is nothing to show, so the listener gets undefined
  // instead of an empty player.
  if (title === undefined) return undefined
  return {
    state,
    title,
    artist,
    picture: artworkUri,
    position: positionMs,
    toldAt: clock.now(),
    length: durationMs,
    hasNext: nextAllowed,
    shuffle: shuffleMode === 'on',
    repeat: repeatMode,
    favorite: favorite === 'unavailable' ? undefined : favorite === 'favorite',
    radio: radio === 'hidden' ? undefined : radio === 'on',
  }
}
