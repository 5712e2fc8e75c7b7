/*
 * Shows the view library's motion on five gallery pages: styles that follow state, swapped
 * contents, loops, a jump with a trail, and a header that shrinks as a list scrolls. On the first
 * four a press changes local state, and the next render hands changed styles, keys or props to the
 * animated views; nothing here steps an animation by hand. The last page has no state of its own
 * to set, as a shared scroll handle links its header to its scroller.
 */
import { type ReactNode, useRef, useState } from 'react'
import { easeInOutCirc, easeOutQuad, easeOutQuint } from '../../curves.ts'
import { Pressable, Text, View } from '../../views/basic.ts'
import { Tiles } from '../../views/drawing.ts'
import { Marquee } from '../../views/marquee.ts'
import { Moving } from '../../views/moving.tsx'
import { Resizing } from '../../views/resizing.ts'
import { ScrollHandle } from '../../views/scroll_handle.ts'
import { ScrollView } from '../../views/scroll_view.tsx'
import { Swapper } from '../../views/swapper.tsx'
import { Trail } from '../../views/trail.ts'
import type { GalleryPage } from '../gallery.tsx'

const colors = { card: '#8882', strong: '#3451d1', light: '#aab8ff', warm: '#c4373a' }
const card = { padding: 16, borderRadius: 12, backgroundColor: colors.card } as const
const motion = { duration: 400, curve: [0.3, 0.7, 0.2, 1] } as const

function Page({ children }: { children: ReactNode }) {
  return <View style={{ padding: 16, gap: 12, flex: 1, alignItems: 'flex-start' }}>{children}</View>
}

function Button({ id, onPress }: { id: string; onPress: () => void }) {
  return (
    <Pressable testID={id} style={card} onPress={onPress}>
      <Text>{id}</Text>
    </Pressable>
  )
}

/**
 * One switch drives both the box and the unfolding part, which share `motion` and so take the same
 * 400 ms. The fading text and the three rows don't depend on it: they name a `from` in their
 * motion, and their end state is the same on every render.
 */
function Values() {
  const [isOn, setIsOn] = useState(false)
  const [ends, setEnds] = useState(0)
  return (
    <Page>
      <Button id="move" onPress={() => setIsOn(!isOn)} />
      <Moving
        testID="moving"
        motion={motion}
        style={{
          width: isOn ? 300 : 100,
          height: 60,
          borderRadius: isOn ? 30 : 4,
          backgroundColor: isOn ? colors.warm : colors.strong,
          opacity: isOn ? 1 : 0.5,
        }}
        onMoved={() => setEnds(ends + 1)}
      />
      <Text testID="ends">{`${ends} ends`}</Text>
      <Text testID="appearing" motion={{ duration: 600, from: { opacity: 0 } }} style={{ opacity: 1 }}>
        This faded in
      </Text>
      {[0, 1, 2].map(row => (
        <View
          key={row}
          testID={`row_${row}`}
          motion={{ duration: 400, curve: easeOutQuad, slowing: 1.5, from: { progress: 0 } }}
          style={{
            ...card,
            progress: 1,
            opacity: { from: 0, to: 1, power: 5 },
            transform: [{ translateY: { from: 300, to: 0 } }],
          }}
        >
          <Text>The lower, the later</Text>
        </View>
      ))}
      <View
        testID="unfolding"
        motion={motion}
        style={{ progress: isOn ? 1 : 0, opacity: { from: 0, to: 1, power: 5 } }}
      >
        <Resizing unfolds="height" anchor="center" style={card}>
          <Text>Unfolds from its middle</Text>
        </Resizing>
      </View>
      <Text testID="below">Below</Text>
    </Page>
  )
}

const words = ['Short', 'A somewhat longer label', 'Two lines\nof text']
/**
 * Each key also serves as the `look` of SwappedWords, where `tiles` and `edge` are matched by
 * name. Renaming one of those here would leave its words as plain text, with nothing that reads
 * the progress.
 */
const transitions = {
  fade: { away: { opacity: 0 }, duration: 400 },
  scale: { away: { opacity: 0, scale: 0.5 }, duration: 400 },
  slide: { away: { translateY: '100%' }, duration: 400 },
  blur: { away: { opacity: 0, blur: 12 }, duration: 400 },
  smear: { away: { opacity: 0, blurX: 30 }, duration: 400 },
  // For contents that work their look out of their progress.
  tiles: { away: { progress: 0 }, leaveAway: { opacity: 0 }, leaveCurve: easeOutQuint, duration: 400 },
  edge: { away: { progress: 0 }, leaveAway: { opacity: 0 }, duration: 400 },
} as const

/**
 * Uncovers the text from left to right as --progress goes from 0 to 1. At 0 both stops lie at 0%,
 * so everything is transparent. At 0.5 the text is solid up to 50% and fades out until 80%, as the
 * sine is about 1 there. At 1 the sine is about 0 again and both stops lie near 100%, so settled
 * text has no soft edge.
 */
const softEdge =
  'linear-gradient(to right, #000 calc(100% * var(--progress)), ' +
  'transparent calc(100% * var(--progress) + 30% * sin(3.14 * var(--progress))))'

/**
 * The looks whose `away` is a bare progress need contents that draw it: a mask for `edge`, Tiles
 * for `tiles`. The other transitions change opacity, scale, place or blur themselves, so plain
 * text will do.
 */
function SwappedWords({ look, words }: { look: string; words: string }) {
  if (look === 'edge') return <Text style={{ maskImage: softEdge }}>{words}</Text>
  if (look !== 'tiles') return <Text>{words}</Text>
  return (
    <Tiles count={4}>
      <Text>{words}</Text>
    </Tiles>
  )
}

/**
 * The remainder takes the index through 0, 1, 2 and back to 0. As the index is also the key of
 * SwappedWords, React takes the new words for another child, which gives the Swapper something to
 * swap; without the key the text would just change in place.
 */
function Swaps() {
  const [index, setIndex] = useState(0)
  return (
    <Page>
      <Button id="swap" onPress={() => setIndex((index + 1) % words.length)} />
      {Object.entries(transitions).map(([name, transition]) => (
        <View key={name} testID={`swapper_${name}`} style={card}>
          <Resizing resizes="both" motion={{ duration: 400 }} style={{ alignSelf: 'flex-start' }}>
            <Swapper transition={transition} style={{ overflow: 'hidden' }}>
              <SwappedWords key={index} look={name} words={`${words[index]} (${name})`} />
            </Swapper>
          </Resizing>
        </View>
      ))}
    </Page>
  )
}

function Loops() {
  const [isRunning, setIsRunning] = useState(true)
  // A dash takes 38 plus a margin of 10, so 48. The loop moves the row by -96 in two steps, one
  // dash each, behind a window 38 wide. The third dash has the colour of the first, so the end of
  // a round looks like its start. A change of width or margin here also needs another -96, and a
  // row wide enough for three dashes, now 144 of 150.
  const dash = (color: string) => (
    <View style={{ width: 38, height: 4, backgroundColor: color, marginEnd: 10 }} />
  )
  return (
    <Page>
      <Button id="run" onPress={() => setIsRunning(!isRunning)} />
      <View
        testID="turning"
        loop={{ duration: 4000, isRunning }}
        style={{
          width: 80,
          height: 80,
          backgroundImage: `linear-gradient(${colors.strong}, ${colors.warm})`,
          transform: [{ rotate: { from: 0, to: 360 } }],
        }}
      />
      <View style={{ width: 38, overflow: 'hidden' }}>
        <View
          loop={{ duration: 2000, steps: 2, curve: easeInOutCirc, isRunning }}
          style={{
            flexDirection: 'row',
            width: 150,
            transform: [{ translateX: { from: 0, to: -96 } }],
          }}
        >
          {dash(colors.strong)}
          {dash(colors.warm)}
          {dash(colors.strong)}
        </View>
      </View>
      <View
        loop={{ duration: 700, alternates: true, isRunning }}
        style={{
          width: 300,
          height: 4,
          backgroundImage: `linear-gradient(to right, transparent, ${colors.strong}, transparent)`,
          backgroundSize: '50% 100%',
          backgroundRepeat: 'no-repeat',
          backgroundPosition: 'calc(100% * var(--progress)) 0',
        }}
      />
      {['A title that fits', 'A title that is much too long for the little space that it has here'].map(
        title => (
          <Marquee
            key={title}
            testID={title.length > 20 ? 'marquee' : 'still'}
            style={{ width: 250 }}
            speed={50}
            gap={40}
            delay={300}
            rest={1000}
            fadeStart={16}
            fadeEnd={16}
            isRunning={isRunning}
          >
            <Text numberOfLines={1} style={{ fontSize: 20 }}>
              {title}
            </Text>
          </Marquee>
        ),
      )}
    </Page>
  )
}

/**
 * The place is handed over twice: as a margin, which moves the square between 0 and 240, and as a
 * string, which changes with it and so tells the Trail of the jump.
 */
function Jumps() {
  const [place, setPlace] = useState(0)
  return (
    <Page>
      <Button id="jump" onPress={() => setPlace(place === 0 ? 240 : 0)} />
      <Trail
        testID="trail"
        place={`${place}`}
        least={70}
        density={0.07}
        blur={7}
        opacity={0.2}
        faintest={0.1}
        duration={1000}
        style={{ marginStart: place }}
      >
        <View style={{ width: 40, height: 40, borderRadius: 8, backgroundColor: colors.strong }} />
      </Trail>
    </Page>
  )
}

const rows = Array.from({ length: 60 }, (_, row) => `Row ${row}`)

/**
 * The header follows the scroller through the handle's id, so both must be given the same handle.
 * Its looks are ranges over the first 150 of scrolling: the height goes from 120 to 56, and the
 * title's scale from 1 to 0.74, which makes 36 about 27.
 */
function Header() {
  // The ref keeps the first handle, so the id that the header follows stays the same from render
  // to render.
  const handle = useRef(new ScrollHandle()).current
  return (
    <View style={{ flex: 1 }}>
      <View
        testID="header"
        scrollProgress={{ by: handle.id, to: 150, without: 1 }}
        style={{
          height: { from: 120, to: 56 },
          justifyContent: 'center',
          paddingHorizontal: 16,
          backgroundColor: { from: '#ffffff', to: colors.light },
        }}
      >
        <Text
          testID="title"
          style={{
            fontFamily: 'Grifo M',
            fontSize: 36,
            transform: [{ scale: { from: 1, to: 0.74 } }],
            transformOrigin: 'left',
          }}
        >
          My library
        </Text>
        <View
          style={{
            position: 'absolute',
            bottom: 0,
            start: 0,
            end: 0,
            height: 1,
            backgroundColor: '#000',
            opacity: { from: 0, to: 1, power: 4 },
          }}
        />
      </View>
      <ScrollView testID="scroller" handle={handle} style={{ flex: 1 }}>
        {rows.map(row => (
          <Text key={row} style={{ padding: 16 }}>
            {row}
          </Text>
        ))}
      </ScrollView>
    </View>
  )
}

export const motionPages: GalleryPage[] = [
  { name: 'moving', render: () => <Values /> },
  { name: 'swaps', render: () => <Swaps /> },
  { name: 'loops', render: () => <Loops /> },
  { name: 'jumps', render: () => <Jumps /> },
  { name: 'header', render: () => <Header /> },
]
