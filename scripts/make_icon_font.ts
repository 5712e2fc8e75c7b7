// Makes assets/fonts/tarn_icon.woff2 from the Phosphor icons (MIT licence) and a few drawings of our own.
// It is only needed when an icon changes. In an empty folder elsewhere:
//   npm install @phosphor-icons/core svg2ttf wawoff2 && node …/scripts/make_icon_font.ts
import { readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { Path2D, PathOp, StrokeCap, StrokeJoin } from '@napi-rs/canvas'
import { type IconName, iconCodes } from '../toolkit/text/icon_names.ts'

/**
 * Packages are looked up from the folder where the command runs, not from this script's own. The
 * file name only marks where the search begins.
 */
const require = createRequire(join(process.cwd(), 'package.json'))
const svg2ttf = require('svg2ttf')
const wawoff2 = require('wawoff2')
const phosphor = join(process.cwd(), 'node_modules/@phosphor-icons/core/assets')

/** Lines 16 wide and filled shapes, in the 256 x 256 square that Phosphor draws in. */
interface Drawing {
  lines?: string
  /**
   * Filled as they stand, without the 8 units that a stroke adds on either side of its line.
   */
  shapes?: string
  /**
   * In the units of the square, and 256 where it is left out. The height is 256 in any case: `kef`
   * is 520 wide but no taller than the others.
   */
  width?: number
}
type Source = string | Drawing

/**
 * The short line at the top leaves the upper right corner free for a mark, such as the plus of
 * `addNext`, from 164 to 220 across and from 36 to 92 down. In `listBelow` it is the lower right
 * corner.
 */
const listAbove = 'M40,128 H216 M40,192 H216 M40,64 H136'
const listBelow = 'M40,64 H216 M40,128 H216 M40,192 H136'

/**
 * The type asks for a source for each `IconName`, so a name without one fails the type check. A
 * string is the name of a Phosphor file, and a `Drawing` is drawn here.
 */
const sources: Record<IconName, Source> = {
  add: 'plus',
  addNext: { lines: `${listAbove} M192,36 V92 M164,64 H220` },
  addNextFromHere: { lines: `${listAbove} M192,36 V92 M168,68 L192,92 L216,68` },
  addToLibrary: 'stack-plus',
  addToQueue: { lines: `${listBelow} M192,164 V220 M164,192 H220` },
  album: 'vinyl-record',
  alert: 'warning-circle',
  artist: 'user',
  artists: 'microphone-stage',
  back: 'arrow-left',
  ban: 'prohibit',
  bandPass: { lines: 'M28,196 C84,196 76,76 128,76 C180,76 172,196 228,196' },
  bandStop: { lines: 'M28,76 C84,76 76,196 128,196 C180,196 172,76 228,76' },
  cast: 'screencast',
  check: 'check',
  close: 'x',
  collapse: 'caret-up',
  composer: 'pen-nib',
  composition: 'music-notes',
  convert: 'arrows-left-right',
  core: 'hard-drives',
  credits: 'user-list',
  dislike: 'thumbs-down',
  download: 'download-simple',
  downloadComplete: 'arrow-circle-down-fill',
  downloadQueued: 'clock',
  downloads: 'tray-arrow-down',
  dragHandle: 'dots-six-vertical',
  dropDownClosed: 'caret-down',
  dropDownOpen: 'caret-up',
  dspTab: 'sliders-horizontal',
  dspTabSelected: 'sliders-horizontal-fill',
  dynamicRange: 'waveform',
  edit: 'pencil-simple',
  expand: 'caret-down',
  export: 'export',
  facebook: 'facebook-logo',
  favorite: 'heart-fill',
  file: 'file-audio',
  filterOrder: { lines: 'M28,80 H92 C136,80 140,120 148,204 M92,80 C156,80 188,120 228,180' },
  folder: 'folder',
  forward: 'caret-right',
  grid: 'squares-four',
  hiddenItems: 'caret-up-down',
  highPass: { lines: 'M36,196 C76,196 76,80 136,80 H228' },
  highShelf: { lines: 'M28,172 H76 C124,172 132,84 180,84 H228' },
  homeTab: 'house',
  homeTabSelected: 'house-fill',
  inListenLater: 'bookmark-simple-fill',
  inbox: 'bell',
  info: 'info',
  instagram: 'instagram-logo',
  itunes: 'music-notes-simple',
  kef: {
    width: 520,
    lines:
      'M48,56 V200 M144,56 L52,132 M92,104 L148,200 M324,56 H212 V200 H324 M212,128 H308 M492,56 H388 V200 M388,128 H476',
  },
  language: 'translate',
  library: 'stack',
  libraryTab: 'stack',
  libraryTabSelected: 'stack-fill',
  like: 'thumbs-up',
  list: 'list-bullets',
  listenLater: 'bookmark-simple',
  liveRadio: 'radio',
  lowPass: { lines: 'M28,80 H120 C180,80 180,196 220,196' },
  lowShelf: { lines: 'M28,84 H76 C124,84 132,172 180,172 H228' },
  lyrics: 'quotes',
  more: 'dots-three-vertical',
  moreHorizontal: 'dots-three',
  newFolder: 'folder-plus',
  next: 'skip-forward-fill',
  noResults: 'binoculars',
  noWifi: 'wifi-slash',
  notFavorite: 'heart',
  offline: 'cloud-slash',
  pause: 'pause-fill',
  pauseDownload: 'pause-circle',
  peakDip: { lines: 'M24,128 H40 C76,128 64,56 96,56 C128,56 128,200 160,200 C192,200 180,128 216,128 H232' },
  play: 'play-fill',
  playFromHere: { lines: 'M40,52 V204 M92,56 V200 L212,128 Z', shapes: 'M92,56 V200 L212,128 Z' },
  playlist: 'playlist',
  previous: 'skip-back-fill',
  qobuz: { lines: 'M128,40 A84,84 0 1 0 128,208 A84,84 0 1 0 128,40 M144,140 L208,212' },
  queue: 'queue',
  queueFromHere: { lines: `${listBelow} M192,164 V220 M168,196 L192,220 L216,196` },
  radio: 'broadcast',
  remove: 'trash',
  repeat: 'repeat',
  repeatOne: 'repeat-once',
  reset: 'arrow-clockwise',
  resumeDownload: 'play-circle',
  revert: 'arrow-u-up-left',
  search: 'magnifying-glass',
  searchSelected: 'magnifying-glass-bold',
  server: 'hard-drives',
  settings: 'gear-six',
  sharedTags: 'tag-simple',
  shuffle: 'shuffle',
  smartDownload: 'cloud-arrow-down',
  sonos: 'speaker-hifi',
  star: 'star-fill',
  starEmpty: 'star',
  starHalf: 'star-half-fill',
  stop: 'stop-fill',
  tag: 'tag',
  tarnLumo: {
    shapes: 'M36,128 A92,92 0 0 1 220,128 Z',
    lines: 'M48,152 H208 M72,180 H184 M104,208 H152',
  },
  tidal: 'waves',
  timedLyrics: 'quotes-fill',
  track: 'music-note',
  twitter: 'twitter-logo',
  volume: 'speaker-high',
  waiting: 'hourglass',
  website: 'globe',
  wifi: 'wifi-high',
  wikipedia: {
    lines: 'M28,72 H68 M108,72 H148 M188,72 H228 M48,72 L100,196 L176,72 M128,72 L156,196 L208,72',
  },
}

/**
 * The views draw these glyphs at very different sizes, and mean them to look alike. Each is therefore drawn into the
 * font so large that at its own usual size it is a 24 pixel icon.
 */
const usualSize = 30
/**
 * A larger number makes a smaller glyph. At 36, `dragHandle` has its square drawn 683 units wide,
 * and at 20, `cast` has it 1229 wide, which is more than the em of 1024 and reaches past the
 * advance on both sides.
 */
const usualSizes: Partial<Record<IconName, number>> = {
  add: 32,
  addNext: 30,
  back: 26,
  cast: 20,
  credits: 32,
  core: 34,
  downloads: 26,
  dragHandle: 36,
  dropDownClosed: 22,
  dropDownOpen: 22,
  dynamicRange: 20,
  export: 24,
  favorite: 30,
  file: 32,
  forward: 20,
  kef: 19,
  language: 24,
  more: 28,
  moreHorizontal: 24,
  pause: 21,
  next: 21,
  play: 21,
  playFromHere: 21,
  previous: 21,
  qobuz: 26,
  queue: 20,
  server: 20,
  sonos: 22,
  star: 24,
  starEmpty: 24,
  starHalf: 24,
  stop: 21,
  tidal: 20,
  homeTab: 24,
  homeTabSelected: 24,
  dspTab: 24,
  dspTabSelected: 24,
  libraryTab: 24,
  libraryTabSelected: 24,
}

const em = 1024
const descent = 128

/**
 * The ending of the name picks the folder and stays part of the file name: 'heart-fill' is read
 * from fill/heart-fill.svg, 'heart' from regular/heart.svg. A name that Phosphor lacks throws
 * here, before any font is written.
 */
function phosphorPath(name: string): Path2D {
  const weight = /-(fill|bold)$/.exec(name)?.[1] ?? 'regular'
  const svg = readFileSync(join(phosphor, weight, `${name}.svg`), 'utf8')
  const path = new Path2D()
  // The space before the d keeps attributes such as id from matching. Only path elements have such
  // data, so a circle or a line element would add nothing to the glyph.
  for (const [, d] of svg.matchAll(/ d="([^"]+)"/g)) path.addPath(new Path2D(d!))
  return path
}

function draw(source: Source): Path2D {
  if (typeof source === 'string') return phosphorPath(source)
  // A glyph is a filled outline and knows no strokes, so the lines are turned into the outline of
  // their stroke.
  const path = new Path2D(source.lines).stroke({
    width: 16,
    cap: StrokeCap.Round,
    join: StrokeJoin.Round,
    miterLimit: 4,
  })
  // The union melts both parts into one. In `playFromHere` the triangle is in both, which fills it
  // and rounds its corners by the stroke.
  return source.shapes ? path.op(new Path2D(source.shapes), PathOp.Union) : path
}

const glyphs = (Object.keys(iconCodes) as IconName[]).map(name => {
  const source = sources[name]
  const width = (typeof source === 'object' && source.width) || 256
  // The units of the font for one unit of the drawing. With the usual size of 30 it is 24 / 30 * 4
  // = 3.2, so 256 becomes 819.2 units, and at 30 pixels that is 819.2 / 1024 * 30 = 24 pixels.
  const scale = (24 / (usualSizes[name] ?? usualSize)) * (em / 256)
  // Square icons all advance by one em, whatever their scale, so they take equal room in a text. A
  // wide one advances by its own drawn width: `kef`, with 24 / 19 * 4 = 5.05, gets 2627.
  const advance = width === 256 ? em : Math.round(width * scale)
  // Turned upside down, since y grows upwards in a font, and centred: x = 128 of a square icon
  // lands at 512, and y = 128 at 384, halfway between the descent of -128 and the ascent of 896.
  // Simplifying takes out overlaps, and `asWinding` suits the contours to the nonzero rule by
  // which fonts are filled; without it, holes could be filled in.
  const path = draw(source)
    .transform({
      a: scale,
      b: 0,
      c: 0,
      d: -scale,
      e: advance / 2 - (width / 2) * scale,
      f: em / 2 - descent + 128 * scale,
    })
    .simplify()
    .asWinding()
  const d = path.toSVGString()
  return `<glyph glyph-name="${name}" unicode="&#${iconCodes[name]};" horiz-adv-x="${advance}" d="${d}"/>`
})

const svgFont = `<svg xmlns="http://www.w3.org/2000/svg"><defs><font id="tarn-icon" horiz-adv-x="${em}">
<font-face font-family="Tarn Icon" units-per-em="${em}" ascent="${em - descent}" descent="-${descent}"/>
<missing-glyph horiz-adv-x="${em}"/>
${glyphs.join('\n')}
</font></defs></svg>`

/**
 * A fixed time stamp keeps the hour of the run out of the font, so the same icons don't give a
 * different file each time.
 */
const ttf = svg2ttf(svgFont, { ts: 0, copyright: 'Icons: Copyright (c) 2023 Phosphor Icons, MIT licence' })
// Found from this script's own folder, so the font lands in the project wherever the command runs.
writeFileSync(
  join(import.meta.dirname, '../assets/fonts/tarn_icon.woff2'),
  await wawoff2.compress(ttf.buffer),
)
