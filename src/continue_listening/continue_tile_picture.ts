/*
 * Paints the square tile that offers a session to listen on, as PNG bytes. A session is first
 * reduced to a spec of texts and numbers; bundled icons, the zone's icon and a face are loaded
 * side by side, and then everything is painted in one synchronous pass. There are two ways in: a
 * frame with an empty window, and a still with a face that also tells whether a picture was
 * missing. Image ids tie a still to one state of a session, so that an outdated request yields
 * nothing. The bundled icons are loaded once and shared by all renderings.
 */
import { readFile } from 'node:fs/promises'
import { type AssetName, assetPath } from '#assets/asset.ts'
import { type Box, type Painter, type Painting, paint, type TextStyle } from '#platform/painter/painter.ts'
import { type Picture, readPicture } from '#platform/painter/picture.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import type { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { ArtworkCache } from '#src/library/images/artwork_cache.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ContinueListeningState } from './continue_listening_cubit.ts'
import {
  type ContinueListeningSession,
  type ContinueZoneIcon,
  isFromLumo,
  progressOf,
} from './continue_listening_session.ts'
import { ContinueListeningText } from './continue_listening_text.ts'

const logger = Logger.named('ContinueTileArt')

type Artworks = Pick<ArtworkCache, 'getImageData'>

/** What the picture of an offer to listen on says. */
export interface ContinueTileArtSpec {
  readonly label: string
  readonly leftText: string
  readonly fromText: string
  readonly isRadio: boolean
  /** None when the phone itself has played it. */
  readonly zoneName: string | undefined
  readonly progress: number | undefined
}

const continueTileArtSpec = (session: ContinueListeningSession, s: S): ContinueTileArtSpec => ({
  label: inCapitals(s.continueArtLabel),
  leftText: ContinueListeningText.leftText(session, s),
  fromText: s.continueFromZone,
  isRadio: session.standsFor === 'radio',
  zoneName: isFromLumo(session) ? undefined : session.zoneName,
  progress: progressOf(session),
})

/** Who or what is seen in the round window: a picture, or the initials where there is none. */
export interface ContinueTileTurn {
  readonly imageKey?: string | undefined
  readonly initials: string
}

/** The artists in turn, else the cover. */
export function continueTileTurns({ artists, imageKeys }: ContinueListeningSession): ContinueTileTurn[] {
  // An artist without an image key stays in turn if the name holds a letter or a digit to take
  // initials from. With neither, the window would have nothing to show, so the artist is dropped.
  const turns = artists
    .map(({ name, imageKey }) => ({
      imageKey,
      initials: /[\p{L}\p{N}]/u.test(name) ? GeneralDisplayFormatters.nameInitialsString(name) : '',
    }))
    .filter(({ imageKey, initials }) => imageKey !== undefined || initials !== '')
  if (turns.length > 0) return turns
  // An empty list gives no turns at all; otherwise the first cover stands alone, without initials
  // to fall back on.
  return imageKeys.slice(0, 1).map(imageKey => ({ imageKey, initials: '' }))
}

// — Pictures in the picture —

type TileIcon = 'genericZone' | 'ownZone' | 'radio' | 'tileBackground' | 'playShape'

const iconFiles: Record<TileIcon, AssetName> = {
  genericZone: 'assets/images/continue_listening/zone_sofa.png',
  ownZone: 'assets/images/continue_listening/zone_lumo.png',
  radio: 'assets/images/continue_listening/radio.png',
  tileBackground: 'assets/images/continue_listening/tile_background.png',
  playShape: 'assets/images/continue_listening/play_shape.svg',
}

type Icons = Partial<Record<TileIcon, Picture | undefined>>
/**
 * Holds the promise and not its result, so that renderings starting at the same time share one
 * load.
 */
let loadedIcons: Promise<Icons> | undefined

async function loadIcons(): Promise<Icons> {
  const names = Object.keys(iconFiles) as TileIcon[]
  const load = async (name: TileIcon) =>
    [name, await readPicture(await readFile(assetPath(iconFiles[name])))] as const
  // One file that can't be read or decoded rejects the whole set, so the icons come together or
  // not at all.
  return Object.fromEntries(await Promise.all(names.map(load)))
}

/** Without them there is still a picture. */
async function iconsOrNone(): Promise<Icons> {
  loadedIcons ??= loadIcons()
  try {
    return await loadedIcons
  } catch (error) {
    // Forgets the failed load; otherwise every later rendering would get the same rejection
    // instead of trying again.
    loadedIcons = undefined
    logger.warning(`tile icons not loaded: ${error}`)
    return {}
  }
}

async function loadPicture(artworks: Artworks, imageKey: string, size: number): Promise<Picture | undefined> {
  const bytes = await artworks.getImageData(imageKey, { size, aspectRatio: '1by1', preferExactSize: true })
  return bytes && readPicture(bytes)
}

/** A zone's drawing comes from outside: it is only ever painted. */
async function loadZoneIcon(artworks: Artworks, icon: ContinueZoneIcon | undefined) {
  // An inline drawing wins over an image key. One with a pattern element is not read at all, and
  // the zone is then painted with the generic icon.
  if (icon?.svg !== undefined)
    return icon.svg.includes('<pattern') ? undefined : await readPicture(Buffer.from(icon.svg))
  if (icon?.imageKey === undefined) return undefined
  const picture = await loadPicture(artworks, icon.imageKey, 64)
  if (!picture) logger.fine('zone icon not loaded')
  return picture
}

// — Painting. All lengths are those of a picture 186 wide and high. —

const side = 186
/** Where portraits are seen. */
export const continueTileWindow = { x: 92.69992 / side, y: 75.08 / side, size: 64.48 / side }

const faint = '#ffffff99'
const textWidth = 162
const lato = { fontFamily: 'Lato', fontSize: 14.88, fontWeight: 400, color: faint }
const strong: TextStyle = { ...lato, fontWeight: 700 }

type Face = { readonly photo: Picture } | { readonly initials: string }

interface Parts {
  readonly spec: ContinueTileArtSpec
  readonly icons: Icons
  readonly zoneIcon: Picture | undefined
  readonly face?: Face | undefined
}

/**
 * Fills the circle with grey before anything else, so a missing face leaves a plain disc and a
 * transparent photo has a ground. The clipping keeps the square photo inside the round window.
 */
function paintFace(painter: Painter, face: Face | undefined): void {
  const { x, y, size } = continueTileWindow
  const [centreX, centreY, radius] = [x * side, y * side, (size * side) / 2]
  painter.clippedToCircle(centreX, centreY, radius, () => {
    const box: Box = { x: centreX - radius, y: centreY - radius, width: 2 * radius, height: 2 * radius }
    painter.context.fillStyle = '#454545'
    painter.context.fillRect(box.x, box.y, box.width, box.height)
    if (face && 'photo' in face) painter.picture(face.photo, box, { fit: 'cover' })
    else if (face) {
      const style = { fontFamily: 'Grifo M', fontSize: 24.8, fontWeight: 500, color: '#ffffff' }
      const line = painter.line(face.initials, style, box.width)
      painter.text(line, centreX - line.width / 2, centreY - line.height / 2)
    }
  })
}

function paintTexts(painter: Painter, { spec, icons }: Parts): void {
  const centred = (text: string, style: TextStyle, y: number) => {
    const line = painter.line(text, style, textWidth)
    painter.text(line, (side - line.width) / 2, y)
  }
  centred(spec.label, strong, 10.044)
  const white = { ...strong, color: '#ffffff' }
  // The 23 are the icon's width of 17 and a gap of 6. Icon and text are centred as one: a text 100
  // wide gives x = (186 - 100 - 23) / 2 = 31.5, so the text runs from 54.5 to 154.5 and leaves
  // 31.5 on the right too. Without the icon the text is centred alone.
  if (spec.isRadio && icons.radio) {
    const line = painter.line(spec.leftText, white, textWidth - 23)
    const x = (side - line.width - 23) / 2
    painter.picture(icons.radio, { x, y: 122.332, width: 17, height: 14 }, { fit: 'contain' })
    painter.text(line, x + 23, 120.404)
  } else centred(spec.leftText, white, 120.404)
  centred(spec.fromText, { ...lato, fontSize: 12.4 }, 140.43)
}

function paintZone(painter: Painter, { spec: { zoneName }, icons, zoneIcon }: Parts): void {
  // The widest name still leaves 12 on either side: 186 - 28.52 - 6 - 127.48 = 24.
  const mostWidth = 127.48
  // Measured without a limit, unlike the other texts, because the full width decides below whether
  // the name has to be faded.
  const line = zoneName === undefined ? undefined : painter.line(zoneName, lato)
  const width = line ? Math.min(line.width, mostWidth) : 0
  // 157.48 is the side less the icon's 28.52. A name 60 wide gives x = (157.48 - 66) / 2 = 45.74;
  // it begins at x + 34.52 = 80.26 and ends at 140.26, again 45.74 from the edge. Without a name
  // the icon alone is centred.
  const x = (157.48 - (line ? width + 6 : 0)) / 2
  const icon = line ? (zoneIcon ?? icons.genericZone) : icons.ownZone
  // Only the icon beside a name is tinted white; the phone's own icon keeps its colours.
  const tint = line && '#ffffff'
  const iconBox = { x, y: 159.278, width: 28.52, height: 14.88 }
  if (icon) painter.picture(icon, iconBox, { fit: 'contain', ...(tint && { tint }) })
  if (!line) return
  const box = { x: x + 34.52, y: 157.79, width, height: line.height }
  const draw = () => painter.text(line, box.x, box.y)
  if (line.width <= mostWidth) return draw()
  // The name was laid out at full length, so it is clipped to its box and faded there instead of
  // running over the edge.
  painter.saved(() => {
    painter.context.beginPath()
    painter.context.rect(box.x, box.y, box.width, box.height)
    painter.context.clip()
    painter.fadedOut(box, 24, draw)
  })
}

/**
 * Paints from back to front: background, play shape, window, rings, texts. Scaling first lets
 * everything after it use lengths of the 186 picture, whatever number of pixels is asked for.
 */
function paintTile(pixels: number, parts: Parts): Painting {
  const { icons, spec, face } = parts
  return paint(pixels, pixels, painter => {
    const { context } = painter
    context.scale(pixels / side, pixels / side)
    const all = { x: 0, y: 0, width: side, height: side }
    if (icons.tileBackground) painter.picture(icons.tileBackground, all)
    else {
      context.fillStyle = '#2c2c2e'
      context.fillRect(0, 0, side, side)
    }
    if (icons.playShape) {
      const { width, height } = icons.playShape
      painter.picture(icons.playShape, {
        x: 41.85,
        y: 13.53212,
        width: 1.24 * width,
        height: 1.24 * height,
      })
    }
    paintFace(painter, face)
    const [x, y] = [continueTileWindow.x * side, continueTileWindow.y * side]
    painter.arc(x, y, 37.82, 1, 3.72, '#454545')
    // Painted over the full grey ring. Neither an unknown progress nor one of 0 paints anything.
    if (spec.progress) painter.arc(x, y, 39.68, spec.progress, 3.72, '#7574f3')
    paintTexts(painter, parts)
    paintZone(painter, parts)
  })
}

/** The picture without anybody in its window, for whoever shows them there in turn. */
export async function renderContinueTileFrame(
  artworks: Artworks,
  session: ContinueListeningSession,
  pixels: number,
  s: S,
): Promise<Uint8Array | undefined> {
  const [icons, zoneIcon] = await Promise.all([iconsOrNone(), loadZoneIcon(artworks, session.zoneIcon)])
  return paintTile(pixels, { spec: continueTileArtSpec(session, s), icons, zoneIcon }).toPng()
}

// — Stills, for screens that show nothing but a picture —

export interface ContinueTileStill {
  readonly pngBytes: Uint8Array
  /** It lacks a picture that may come later. */
  readonly incomplete: boolean
}

/** The first who has a face. */
async function firstFace(artworks: Artworks, turns: readonly ContinueTileTurn[]) {
  let isPhotoMissing = false
  for (const { imageKey, initials } of turns) {
    const photo = imageKey === undefined ? undefined : await loadPicture(artworks, imageKey, 256)
    if (photo) return { face: { photo }, isPhotoMissing }
    if (imageKey !== undefined) {
      // Stays set even if a later turn supplies a photo, since the still then shows somebody other
      // than the first choice.
      isPhotoMissing = true
      logger.fine('portrait not loaded')
    }
    if (initials) return { face: { initials }, isPhotoMissing }
  }
  return { face: undefined, isPhotoMissing }
}

export async function renderContinueTileArt(
  artworks: Artworks,
  session: ContinueListeningSession,
  pixels: number,
  s: S,
): Promise<ContinueTileStill | undefined> {
  const [icons, zoneIcon, { face, isPhotoMissing }] = await Promise.all([
    iconsOrNone(),
    loadZoneIcon(artworks, session.zoneIcon),
    firstFace(artworks, continueTileTurns(session)),
  ])
  const spec = continueTileArtSpec(session, s)
  const pngBytes = await paintTile(pixels, { spec, icons, zoneIcon, face }).toPng()
  // Counts only an icon that had an image key to load. Absent bundled icons don't make a still
  // incomplete.
  const isIconMissing = session.zoneIcon?.imageKey !== undefined && !zoneIcon
  return pngBytes && { pngBytes, incomplete: isPhotoMissing || isIconMissing }
}

/** Dates only know milliseconds. */
function microsecondsOf(time: string): number {
  // Takes the digits after the milliseconds and fills them up to three: ".123456" adds 456 and
  // ".1234" adds 400. Two updates within the same millisecond thus still get different ids.
  const [, digits = ''] = /\.\d{3}(\d{1,3})/.exec(time) ?? []
  return Date.parse(time) * 1000 + Number(digits.padEnd(3, '0'))
}

const idStart = 'continue_tile:'

/** Another one whenever the session has changed. */
export const continueTileImageId = ({ zoneId, updatedAt, zoneName }: ContinueListeningSession): string =>
  `${idStart}${zoneId}:${microsecondsOf(updatedAt)}:${encodeURIComponent(zoneName)}`

export const isContinueTileImageId = (id: string): boolean => id.startsWith(idStart)

/** The still with this id, as long as its session is the one that is offered. */
export async function renderShownContinueTileArt(
  artworks: Artworks,
  imageId: string,
  pixels: number,
  { session }: ContinueListeningState,
  s: S,
): Promise<ContinueTileStill | undefined> {
  // The id is built again from the offered session and compared whole, so a changed update time or
  // zone name is enough to refuse the old one.
  if (!session || continueTileImageId(session) !== imageId) return undefined
  return renderContinueTileArt(artworks, session, pixels, s)
}
