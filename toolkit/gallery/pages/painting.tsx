/*
 * Shows drawn and loaded pictures on two gallery pages. The first draws graphs, arcs, clipped
 * shapes and a filter's response from numbers worked out here, and one switch changes the graph
 * and the filter together. The second loads images, vector files and an animation by path, and
 * writes what the image's callbacks report into a text. State stays within each page; the pages
 * share just the colours.
 */
import { useState } from 'react'
import { IirFilter } from '#common/iir_filter.ts'
import { type IconName, iconCodes } from '../../text/icon_names.ts'
import { Image, Pressable, Text, View } from '../../views/basic.ts'
import { Clip, Drawing } from '../../views/drawing.ts'
import { Icon, Svg, Tinted, VectorAnimation } from '../../views/picture.tsx'
import { ResponseCurve } from '../../views/response_curve.ts'
import type { GalleryPage } from '../gallery.tsx'

const colors = { strong: '#3451d1', warm: '#c4373a', light: '#aab8ff' }
/** Written into its own address, as what the phone has drawn. */
const sentPicture = `data:image/svg+xml,${encodeURIComponent("<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 1 1'><rect width='1' height='1' fill='#c4373a'/></svg>")}`
/**
 * A flat list of x and y in turn: 101 points make 202 numbers, with x at even indexes and y at odd
 * ones. x runs from 0 to 200, the width of the graph, and y swings between about 20 and 80 around
 * the middle of its height of 100. The first point is 0, 50.
 */
const curve = Array.from({ length: 101 }, (_, step) => [step * 2, 50 - 30 * Math.sin(step / 8)]).flat()

/**
 * Coordinates are plain numbers or pairs of a share of the size and an offset: `[1, -4]` is 4
 * short of the far edge, and `[0.5, 0]` the middle. So the dashed ellipse, 64 wide with a radius
 * of 32 - 1 = 31, keeps its stroke of 2 just inside the edge. The filled mark runs along the
 * curve, then through both lower corners before it closes.
 */
function Drawings() {
  // Turned on, it mirrors the stroked curve by taking each odd entry, a y, from 100, so 20 becomes
  // 80 while x stays. The number of points doesn't change. The filter's gain goes from -12 to 12
  // at the same time.
  const [isOn, setIsOn] = useState(false)
  return (
    <View style={{ padding: 16, gap: 16, alignItems: 'flex-start' }}>
      <Pressable testID="change" onPress={() => setIsOn(!isOn)}>
        <Text>change</Text>
      </Pressable>
      <Drawing
        testID="graph"
        motion={{ duration: 400 }}
        style={{ width: 200, height: 100, backgroundColor: '#8882' }}
        marks={[
          {
            steps: [['line', 0, [0.5, 0], [1, 0], [0.5, 0]]],
            stroke: '#8888',
            isCrisp: true,
          },
          {
            steps: [['line', ...curve, [1, 0], [1, 0], 0, [1, 0]], ['close']],
            fill: {
              from: [0, 0],
              to: [0, 1],
              stops: [
                { at: 0, color: colors.light },
                { at: 1, color: 'transparent' },
              ],
            },
          },
          {
            steps: [
              ['line', ...(isOn ? curve.map((value, index) => (index % 2 ? 100 - value : value)) : curve)],
            ],
            stroke: isOn ? colors.warm : colors.strong,
            strokeWidth: 2,
            join: 'round',
          },
          { text: '+6', x: [1, -4], y: 4, alignment: 'topEnd', fontSize: 12 },
          { text: 'centre', x: [0.5, 0], y: [0.5, 0], alignment: 'center', fontSize: 12 },
        ]}
      />
      <ResponseCurve
        sections={[new IirFilter().equalizeFrequency(1000, 2, isOn ? 12 : -12)]}
        range={{ minFrequency: 20, maxFrequency: 20_000, minDb: -24, maxDb: 24 }}
        blend={{ duration: 400 }}
        style={{ width: 200, height: 100, backgroundColor: '#8882', color: colors.strong }}
      />
      <Drawing
        style={{ width: 64, height: 64 }}
        marks={[
          {
            steps: [['ellipse', [0.5, 0], [0.5, 0], [0.5, -1], [0.5, -1]]],
            stroke: colors.strong,
            strokeWidth: 2,
            dash: [5, 5],
          },
          {
            steps: [['arc', [0.5, 0], [0.5, 0], 20, 20, -90, 180]],
            stroke: colors.warm,
            strokeWidth: 6,
            cap: 'round',
          },
        ]}
      />
      <View style={{ flexDirection: 'row', gap: 16 }}>
        <Clip
          testID="hole"
          shape={{
            steps: [
              ['rectangle', 0, 0, [1, 0], [1, 0], 16],
              ['ellipse', [0.5, 0], [0.5, 0], 20, 20],
            ],
            hasHoles: true,
          }}
        >
          <View style={{ width: 100, height: 100, backgroundColor: colors.warm }} />
        </Clip>
        <Clip shape={{ steps: [['svg', 'M5 0L10 10H0Z', 10, 10]] }}>
          <View
            style={{
              width: 120,
              height: 100,
              backgroundImage: `linear-gradient(${colors.strong}, ${colors.warm})`,
            }}
          />
        </Clip>
        <Image source={sentPicture} style={{ width: 60, height: 60 }} />
      </View>
    </View>
  )
}

/**
 * Shown in three ways at once: as an image, as an image with a tint, and as an Svg that is given a
 * colour through its style. Only the first of them follows the `source` state.
 */
const logo = 'assets/images/onboarding_screen/vector/lumo_logo_icon.svg'

/**
 * The first press sets a path that isn't there, and nothing on the page sets the logo again, so
 * the way back is to mount the page anew. Until a callback comes, the text says "nothing yet";
 * then it holds either the loaded size or the status of the failure.
 */
function Pictures() {
  const [source, setSource] = useState<string>(logo)
  const [heard, setHeard] = useState('nothing yet')
  const [isPlaying, setIsPlaying] = useState(true)
  // The icons come from the keys of iconCodes, so a new entry there shows up here by itself. The
  // cast is needed because Object.keys gives plain strings.
  return (
    <View style={{ padding: 16, gap: 16, alignItems: 'flex-start' }}>
      <Pressable testID="other" onPress={() => setSource('assets/images/none.svg')}>
        <Text>another picture, which isn't there</Text>
      </Pressable>
      <View style={{ flexDirection: 'row', gap: 16 }}>
        <Image
          testID="picture"
          source={source}
          style={{ width: 80, height: 80 }}
          resizeMode="contain"
          onLoad={({ width, height }) => setHeard(`${width} x ${height}`)}
          onError={({ status }) => setHeard(`failed with ${status}`)}
        />
        <Image source={logo} tintColor={colors.warm} style={{ width: 80, height: 80 }} resizeMode="contain" />
        <Svg source={logo} style={{ width: 80, height: 80, color: colors.strong }} />
        <Tinted color={colors.light} style={{ width: 80, height: 80 }}>
          <View style={{ width: 80, height: 80, backgroundImage: 'linear-gradient(red, yellow, #fff)' }} />
        </Tinted>
      </View>
      <Text testID="heard">{heard}</Text>
      <Pressable testID="play" onPress={() => setIsPlaying(!isPlaying)}>
        <VectorAnimation
          testID="animation"
          source="assets/animations/lottie/smart_download_animated_icon.json"
          isPlaying={isPlaying}
          isTinted
          style={{ width: 100, height: 80, color: colors.strong }}
        />
      </Pressable>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8, color: colors.strong }}>
        {(Object.keys(iconCodes) as IconName[]).map(name => (
          <Icon key={name} name={name} size={28} />
        ))}
      </View>
    </View>
  )
}

export const paintingPages: GalleryPage[] = [
  { name: 'drawings', render: () => <Drawings /> },
  { name: 'pictures', render: () => <Pictures /> },
]
