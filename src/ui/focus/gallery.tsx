/*
 * Shows the focus button and its dialog twice in the gallery, once as with a server and once as
 * without. Each sample keeps one cubit over a repository whose query and search answers are fixed,
 * so filters can be chosen with no library behind them. The button follows the cubit's filters,
 * which is how a choice made in the dialog reaches its count.
 */
import { useState } from 'react'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { filterables } from '#src/records/focus/filterable.ts'
import { AlbumQueryInfo } from '#src/records/focus/focus_query_info.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CommonFocusButton } from './common_focus_button.tsx'
import { FocusCubit } from './focus_cubit.ts'
import { showFocusDialog } from './focus_dialog.tsx'
import { FocusRepository } from './focus_repository.ts'

/**
 * Counts fall by three with the position: 27, 24, 21 and so on. The tenth value would get 0 and
 * the next ones negative counts, so a list here should stay below ten.
 */
const counted = (values: unknown[]) => values.map((value, index) => ({ value, count: 3 * (9 - index) }))

export const sampleInfo = AlbumQueryInfo.parse({
  totalCount: 1280,
  genres: counted([
    { name: 'Jazz' },
    { name: 'Piano Trio', parentGenre: { name: 'Jazz' } },
    { name: 'Folk' },
    { name: 'Music for Very Long Evenings by the Sea, with and without Weather' },
  ]),
  performers: counted([{ id: 'a', name: 'Oskar Fenn and the Orchestra of the Lowlands' }]),
  rating: counted([4, 6, 10]),
  labels: counted(['Harbour Records', 'Lantern']),
  isLiveCount: 12,
  sampleRate: counted([44_100, 96_000, 2_822_400]),
  lossyBitRate: counted([128, 320]),
  trackCount: counted([1, 24]),
  years: counted([1959, 2023]),
})

/** Its counts stay as they are, whatever is chosen. */
export class SampleRepository extends FocusRepository {
  constructor(isOffline: boolean) {
    super({
      kind: 'album',
      isOffline,
      requireIsFavorite: false,
      requireIsDownloaded: false,
      tagFilter: [],
      storedFocus: undefined,
      criteriaOf: async () => ({}),
    })
  }

  /**
   * Resolves to the same object at each call, whatever filters are chosen by then.
   */
  override async fetchQueryInfo() {
    return { data: sampleInfo }
  }

  /**
   * What is searched for is ignored: the answer is the whole list of sample performers.
   */
  override async searchCategoryItems() {
    return { data: filterables(sampleInfo.performers) }
  }
}

function Sample({ isOffline }: { isOffline: boolean }) {
  const context = useViewContext()
  // The initial function's result is kept while the sample is mounted. A cubit made directly in
  // the render would be a new one each time and lose the filters chosen.
  const [cubit] = useState(() => new FocusCubit(new SampleRepository(isOffline), sampleInfo))
  const count = useStateOf(cubit, ({ focusFilter }) => focusFilter.filters.length)
  return (
    <Section title={isOffline ? 'Without a server' : 'The focus of albums'}>
      <View ref={context.ref} style={wrapped}>
        <CommonFocusButton
          automationId={isOffline ? 'offline_focus' : 'albums_focus'}
          isEnabled
          isActive={count > 0}
          activeFilterCount={count}
          onPressed={() => showFocusDialog(context, cubit, () => {})}
        />
      </View>
    </Section>
  )
}

const Focusing = () => [false, true].map(isOffline => <Sample key={`${isOffline}`} isOffline={isOffline} />)

export const focusPages = routedPages('focusing', Focusing)
