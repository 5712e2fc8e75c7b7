/*
 * Finds the colours of the playing track's cover and hands them down the view tree. News of the
 * queue, the endpoint and the server ends in one update, which works out the cover's address and
 * starts a load only when that address is another or a retry is due. The result becomes the
 * notifier's value, which the container passes to the views below. A running count of loads
 * decides whose answer still counts, so answers may come in any order.
 */
import { type ReactNode, useEffect, useMemo } from 'react'
import type { Subscription } from 'rxjs'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { Palette } from '#platform/painter/palette.ts'
import type { Core } from '#src/core/core.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { buildPaletteFromImageUri } from '#src/library/images/image_palette.ts'
import { AnimatedImagePaletteGradient } from '#src/ui/backgrounds/image_palette_gradient.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { LoadRetry } from '#src/ui/page_states/load_retry.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'
import { PlayQueueStateListener } from './play_queue_listening.tsx'

/**
 * The value after a load that found no palette, as distinct from undefined, which means that no
 * result has been taken yet.
 */
const withoutColors: Palette = { vibrant: undefined, darkVibrant: undefined, colors: [] }

/** The colours of the cover that plays. What has no cover keeps those of the one before. */
export class NowPlayingPalette extends ValueNotifier<Palette | undefined> {
  readonly #core: Pick<Core, 'api' | 'transport' | 'connectivity'>
  readonly #findPalette: typeof buildPaletteFromImageUri
  readonly #listener: PlayQueueStateListener
  readonly #retry: LoadRetry
  /** Of the latest load. */
  #address: string | undefined
  #loads = 0
  #subscriptions: Subscription[] = []

  constructor(
    core: Pick<Core, 'api' | 'transport' | 'connectivity'>,
    findPalette: typeof buildPaletteFromImageUri = buildPaletteFromImageUri,
  ) {
    super(undefined)
    this.#core = core
    this.#findPalette = findPalette
    this.#retry = new LoadRetry(core.connectivity.serverAnswering)
    this.#listener = new PlayQueueStateListener(core.transport, {
      changeMask: ['currentlyPlaying'],
      onPlayQueueChange: () => this.#update(),
    })
  }

  start(): void {
    const { connectivity } = this.#core
    this.#listener.start()
    this.#subscriptions = [
      connectivity.endpointToUseChanges.subscribe(() => this.#update()),
      connectivity.serverAnsweringChanges.subscribe(answering =>
        this.#update({ again: this.#retry.serverAnswering(answering) }),
      ),
    ]
    // A track that plays already sends no news, so it is looked at here.
    this.#update()
  }

  stop(): void {
    this.#listener.stop()
    for (const subscription of this.#subscriptions) subscription.unsubscribe()
    // A load still under way now holds an old number, so its answer no longer changes the value.
    this.#loads++
  }

  get #playingAddress(): string | undefined {
    const uri = this.#core.transport.playQueue.currentlyPlaying?.track.state.album.imageUri
    const url = uri && this.#core.api.transformImageUri(uri)
    // Tracks that share a cover get the same address, so going from one to the next loads nothing.
    return url && ImageHelpers.populateImageSpec(url, { size: 128, aspectRatio: '1by1' })
  }

  #update({ again = false } = {}): void {
    const address = this.#playingAddress
    if (!address) {
      // With the address forgotten, the same cover is loaded again when it returns after a track
      // without one. Raising the count drops an answer still on its way.
      this.#address = undefined
      this.#loads++
      this.#retry.ended(false)
    } else if (again || address !== this.#address)
      unawaited(this.#load(address), 'finding the colours of a cover')
  }

  async #load(address: string): Promise<void> {
    // Set before the wait, so that news during the load finds the same address and starts no
    // second one.
    this.#address = address
    this.#retry.started()
    const load = ++this.#loads
    const palette = await this.#findPalette(address)
    // With green as load 1 and red as load 2, a late answer for green compares 1 with 2 and stops
    // here, before it touches the value or the retry.
    if (load !== this.#loads) return
    this.value = palette ?? withoutColors
    const again = this.#retry.ended(!palette)
    // Unless `again` is true, this does nothing while the address is the same, so a failed cover
    // isn't asked for in a loop.
    if (!palette) this.#update({ again })
  }
}

/** Also for the drawers and pages that are opened from below it. */
const nowPlayingImagePaletteKey = carried(inheritedKey<Palette | undefined>('colours of the playing cover'))

/** Gives all views below it the colours of the cover that plays. */
export function NowPlayingImagePaletteContainer({ children }: { children?: ReactNode }) {
  const core = useCore()
  const palette = useMemo(() => new NowPlayingPalette(core), [core])
  useEffect(() => {
    palette.start()
    // Another core makes a new notifier; this ends the subscriptions of the old one.
    return () => palette.stop()
  }, [palette])
  return (
    <Inherited of={nowPlayingImagePaletteKey} value={useValue(palette)}>
      {children}
    </Inherited>
  )
}

/** None until the first one is known; then without colours where the cover has none. */
export const useNowPlayingImagePalette = (): Palette | undefined => useInherited(nowPlayingImagePaletteKey)

/** Fills the player with the colour of what plays. */
export const PlayingCoverGradient = ({ children }: { children?: ReactNode }) => (
  <AnimatedImagePaletteGradient palette={useNowPlayingImagePalette()} displayMode="staticGradient">
    {children}
  </AnimatedImagePaletteGradient>
)
