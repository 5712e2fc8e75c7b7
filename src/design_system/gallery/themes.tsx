/*
 * Lays out what a theme is made of: its colours, text styles, icons and pictures, each as a page
 * of its own. The samples are listed from the tables of ids and names themselves, so an entry
 * added there appears here without further work. Colours and styles are looked up in the theme
 * around the page, and therefore change when another theme is chosen. Lookups may come back empty,
 * which the samples bear with optional access or a different outline.
 */
import type { ReactNode } from 'react'
import { TarnImage, type TarnImageName, TarnImages } from '#src/design_system/controls/images.tsx'
import { over, rgbaOf } from '#src/design_system/themes/color_values.ts'
import { bandColorIds, colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme, useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { type IconName, iconCodes } from '#toolkit/text/icon_names.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color, Style } from '#toolkit/views/style.ts'
import { themedPage } from './themed_page.tsx'

const wrapped = { flexDirection: 'row', flexWrap: 'wrap', gap: 12 } as const

function Section({ title, children }: { title: string; children: ReactNode }) {
  // The title is drawn straight from the theme's text style, and without one it is still shown,
  // unstyled.
  const heading = useThemeSpec('text', styleIds.text.heading4)
  return (
    <View style={{ gap: 12, paddingBottom: 16 }}>
      <Text style={heading?.style}>{title}</Text>
      {children}
    </View>
  )
}

// — Colours —

/** Shows how much of what lies beneath is seen through a colour. */
const checks = {
  backgroundImage: 'conic-gradient(#888 25%, #bbb 0 50%, #888 0 75%, #bbb 0)',
  backgroundSize: '16px 16px',
}

/**
 * Turns an identifier into a caption by setting a space before each capital and each run of
 * digits: `accentPressed` becomes "accent pressed" and `body3Bold` becomes "body 3 bold". Capitals
 * standing together are split letter by letter.
 */
const words = (name: string) => name.replace(/[A-Z]|\d+/g, part => ` ${part.toLowerCase()}`)

function Swatch({ name, id }: { name: string; id: string }) {
  // Undefined when the theme gives no colour for the id. The swatch then gets a dashed outline and
  // no checks, which tells a missing colour from a transparent one.
  const color = useThemeColor(id)
  const outline = useThemeColor(colorIds.separator)
  const caption = useThemeSpec('text', styleIds.text.body3)
  return (
    <View style={{ width: 104, gap: 4 }}>
      <View
        style={[
          { height: 48, borderRadius: 8, borderWidth: 1, borderColor: outline, overflow: 'hidden' },
          color ? checks : { borderStyle: 'dashed' },
        ]}
      >
        <View style={{ flex: 1, backgroundColor: color }} />
      </View>
      <Text style={caption?.style}>{words(name)}</Text>
    </View>
  )
}

/**
 * The id is the React key, so two names for one id would clash. Bands have no names of their own
 * and are numbered from 1.
 */
function Colors() {
  return (
    <>
      <Section title="Named colours">
        <View style={wrapped}>
          {Object.entries(colorIds).map(([name, id]) => (
            <Swatch key={id} name={name} id={id} />
          ))}
        </View>
      </Section>
      <Section title="Bands of the equaliser">
        <View style={wrapped}>
          {bandColorIds.map((id, index) => (
            <Swatch key={id} name={`band ${index + 1}`} id={id} />
          ))}
        </View>
      </Section>
    </>
  )
}

// — Texts —

/** Some are for texts on buttons and other fills, and lost on the page itself. */
function isLostOn(ground: Color | undefined, text: Style['color']): boolean {
  // Answers false when there is nothing to compare, so that no fill is put behind the text.
  if (!ground || typeof text !== 'string') return false
  // The text colour is laid over the ground first, because a translucent colour may look far
  // closer to the ground than its own channels suggest.
  const [a, b] = [rgbaOf(over(text, ground)), rgbaOf(ground)]
  // Adds up the differences of the three channels. Differences of 20, 20 and 19 make 59 and count
  // as lost; 20, 20 and 20 make 60 and do not.
  return Math.abs(a.red - b.red) + Math.abs(a.green - b.green) + Math.abs(a.blue - b.blue) < 60
}

function Texts() {
  // The theme is taken whole because the styles are looked up inside a loop, where a hook per
  // entry would tie the number of hooks to the length of the table.
  const theme = useTheme()
  const caption = useThemeSpec('text', styleIds.text.body3)
  const ground = useThemeColor(colorIds.background)
  // Put behind a sample only when `isLostOn` says so; otherwise the style list holds `false` in
  // its place.
  const fill = { backgroundColor: useThemeColor(colorIds.accentPressed), borderRadius: 4 }
  return (
    <Section title="Text styles">
      {Object.entries(styleIds.text).map(([name, id]) => (
        <View key={id} style={{ gap: 4 }}>
          <Text style={[caption?.style, { color: theme?.themeColorsMap.get(colorIds.secondaryText) }]}>
            {name}
          </Text>
          <Text
            numberOfLines={2}
            style={[
              theme?.themeSpecWithIdentifier('text', id)?.style,
              isLostOn(ground, theme?.themeSpecWithIdentifier('text', id)?.style.color) && fill,
            ]}
          >
            Nocturne in E-flat major
          </Text>
        </View>
      ))}
    </Section>
  )
}

// — Icons and pictures —

function Sample({ name, children }: { name: string; children: ReactNode }) {
  const caption = useThemeSpec('text', styleIds.text.body3)
  return (
    <View style={{ minWidth: 76, maxWidth: '100%', alignItems: 'center', gap: 6 }}>
      {children}
      <Text style={[caption?.style, { textAlign: 'center', maxWidth: 84 }]}>{words(name)}</Text>
    </View>
  )
}

/**
 * `Object.keys` is typed as plain strings, so the cast restores the names that `Icon` accepts. The
 * list is built once, when the module loads.
 */
const icons = Object.keys(iconCodes) as IconName[]

function Icons() {
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <Section title="Icons">
      <View style={wrapped}>
        {icons.map(name => (
          <Sample key={name} name={name}>
            <Icon name={name} size={32} style={{ color }} />
          </Sample>
        ))}
      </View>
    </Section>
  )
}

const images = Object.keys(TarnImages) as TarnImageName[]

function Images() {
  // Passed as the text colour of the picture's style; `maxWidth` keeps a wide picture within its
  // sample.
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <Section title="Pictures">
      <View style={wrapped}>
        {images.map(name => (
          <Sample key={name} name={name}>
            <TarnImage image={name} style={{ color, maxWidth: '100%' }} />
          </Sample>
        ))}
      </View>
    </Section>
  )
}

/**
 * Each entry is a function that makes an element, so a page's component mounts inside the theme
 * and can use its hooks.
 */
export const themePages: GalleryPage[] = [
  themedPage('colours', () => <Colors />),
  themedPage('text styles', () => <Texts />),
  themedPage('icons', () => <Icons />),
  themedPage('images', () => <Images />),
]
