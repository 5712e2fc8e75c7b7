/*
 * Shows panels made of several pictures, with buttons that choose how many pictures each gets. The
 * pictures arrive one after another on timers, and each sends a notification up the tree when it
 * is there. All panels share one cubit, provided above them. The chosen count is also the key of
 * the view that holds the panels, so another count mounts them anew and the pictures arrive late
 * once more.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { OneBoxCubit, oneBoxCubitKey } from '#src/design_system/controls/tiles/one_box.tsx'
import { OneBoxImageColorFilterControlNotification } from '#src/design_system/controls/tiles/one_box_images.tsx'
import {
  CollaboratorsOneBoxStructure,
  ExploreGenreOneBoxStructure,
  PerformingMusicOneBoxStructure,
  PrimeOneBoxStructure,
  RelationshipsOneBoxStructure,
  TopPerformersOneBoxStructure,
} from '#src/design_system/controls/tiles/one_boxes.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Cover } from './covers.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard, wrapped } from './section.tsx'

/** A picture that takes its time, and tells when it is there. */
function LateCover({ index }: { index: number }) {
  const context = useViewContext()
  const [isThere, setThere] = useState(false)
  useEffect(() => {
    // Staggers the pictures: index 0 waits 300, index 1 waits 500 and index 8 waits 1900, so a
    // panel can be seen partly filled.
    const timer = clock.after(300 + 200 * index, () => {
      setThere(true)
      context.notify(new OneBoxImageColorFilterControlNotification(true))
    })
    // Runs when the panels are mounted anew or the inputs change, so a picture that is gone
    // neither sets state nor notifies.
    return () => timer.cancel()
  }, [context, index])
  // An empty view stands in until then, so the picture's place in the panel is taken from the
  // start.
  return isThere ? <Cover index={index} /> : <View />
}

/**
 * Gives indexes 0 to count - 1, and an empty array for 0, which shows the panels without pictures.
 * The genre panel doesn't use this: it takes a single Cover that is there at once, or false when
 * the count is 0.
 */
const covers = (count: number) =>
  [...Array(count).keys()].map(number => <LateCover key={number} index={number} />)
const names = ['Hester Quill', 'Orchestra of the Northern Fjords', 'Ros Carver', 'Teo Willard']

function Panels() {
  const s = useS()
  const [heard, hear] = useHeard()
  // At the initial 4 the first panel gets nine pictures while the others get four, so both amounts
  // are in view without a tap. For any other choice all of them follow the count.
  const [count, setCount] = useState(4)
  // Made once and kept above the keyed view, so it outlives a change of count while the panels
  // below it do not.
  const [cubit] = useState(() => new OneBoxCubit())
  const common = {
    onTap: () => hear('opens the panel'),
    actionLabel: s.playTracks.toUpperCase(),
    onAction: () => hear('plays the panel'),
  }
  // For the panels that have no action button: they can be opened, but get neither the label nor
  // the handler of an action.
  const tap = { onTap: common.onTap }
  return (
    <Inherited of={oneBoxCubitKey} value={cubit}>
      {heard}
      <View style={wrapped}>
        {[0, 1, 2, 4, 9].map(choice => (
          <SecondaryButton key={choice} sizeCategory="small" onTap={() => setCount(choice)}>
            {`${choice}`}
          </SecondaryButton>
        ))}
      </View>
      <Section title="One-boxes">
        <View style={{ gap: 12, marginHorizontal: -16 }} key={count}>
          <PrimeOneBoxStructure
            {...common}
            images={covers(count === 4 ? 9 : count)}
            preHeader="TILDA MARROW"
            title={s.inTheirPrime}
            subtitle="1955-1970"
          />
          <PerformingMusicOneBoxStructure
            {...common}
            images={covers(count)}
            preHeader={s.performingTheMusicOf.toUpperCase()}
            title="Leopold Emanuel Hartwig"
            performerNames={names}
          />
          <CollaboratorsOneBoxStructure
            {...common}
            images={covers(count)}
            preHeader={s.collaborators.toUpperCase()}
            title="Hester Quill, Wim Sorrel and Ros Carver"
          />
          <TopPerformersOneBoxStructure
            {...tap}
            images={covers(count)}
            preHeader="DOBŘEMIL KŘÍŽEK"
            title={s.topPerformers}
            captions={names}
          />
          <RelationshipsOneBoxStructure
            {...tap}
            images={covers(count)}
            preHeader={`${s.influences}\n${s.followers}\n${s.collaborators}`.toUpperCase()}
            title="سليم النورسي"
          />
          <ExploreGenreOneBoxStructure
            {...common}
            preHeader={s.explore.toUpperCase()}
            genre="Post-Bop"
            period="1960-1969"
            image={count > 0 && <Cover index={3} />}
          />
          <CollaboratorsOneBoxStructure
            {...common}
            wideScreen
            images={covers(count)}
            preHeader={s.collaborators.toUpperCase()}
            title="Ida Zawadka"
          />
        </View>
      </Section>
    </Inherited>
  )
}

export const panelPages = routedPages('panels', () => <Panels />)
