import { di } from '#common/service_locator.ts'
import { StateHolder } from '#common/state_holder.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { LiveShowSet } from '#src/records/album_records.ts'
import type { LiveShowSetsData, ShowInfoData } from '#src/server_answers/sections/show_sections.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import { type ShowPageFacts, showSections } from './show_page_sections.tsx'

const trackIdsOf = (sets: readonly LiveShowSet[]): string[] =>
  sets.flatMap(({ tracks }) => tracks.map(({ trackId }) => trackId))

/** The sets of a show, and which of them somebody wants to see. */
class LiveShowTracksState {
  readonly allSets: readonly LiveShowSet[]
  /** By its name; "" for all. */
  readonly selectedSet: string

  constructor(allSets: readonly LiveShowSet[], selectedSet: string) {
    this.allSets = allSets
    // Nothing is offered where there is only one set, so another name would leave nothing to see, and no way back.
    this.selectedSet = allSets.length === 1 ? '' : selectedSet
  }

  get sets(): readonly LiveShowSet[] {
    if (this.selectedSet === '') return this.allSets
    return this.allSets.filter(({ setName }) => setName === this.selectedSet)
  }

  get allTrackIds(): string[] {
    return trackIdsOf(this.allSets)
  }

  /** What is played when the show is: of sets that share a name, the first. */
  get selectedTrackIds(): string[] {
    return trackIdsOf(this.selectedSet === '' ? this.allSets : this.sets.slice(0, 1))
  }
}

export class LiveShowTracksCubit extends StateHolder<LiveShowTracksState> {
  constructor() {
    super(new LiveShowTracksState([], ''))
  }

  updateData({ sets }: LiveShowSetsData): void {
    this.emit(new LiveShowTracksState(sets, this.state.selectedSet))
  }

  selectSet(name = ''): void {
    this.emit(new LiveShowTracksState(this.state.allSets, name))
  }
}

export type ShowPageList = 'header' | 'tracks' | 'info'

/** What the server knows of a live show. It begins to load when it is made. */
export class LiveShowPageState extends ObjectPageState<
  ShowPageList,
  { header: ShowInfoData },
  ShowPageFacts
> {
  readonly tracks = new LiveShowTracksCubit()
  protected override readonly primarySections = {}

  constructor(core: ObjectPageCore, albumId: string) {
    super(core, 'ShowDetails')
    this.addLists(showSections(this.tracks))
    this.load(() => core.api.getShowPage(albumId, di.get(PreferencesManager).browseSettings))
  }

  /** As the server names it, which may know the show by another id by now. */
  get albumId(): string | undefined {
    return this.payload('header', 'header')?.albumId
  }

  override get isMissing(): boolean {
    return this.isGone
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return 'primarySet'
  }

  override get hasNothingToShow(): boolean {
    return this.loadFailed && this.isEmpty
  }

  override dispose(): void {
    super.dispose()
    this.tracks.close()
  }
}
