/*
 * Lays out a set of badges as a wrapping row, in the order the caller gives. Each badge but the
 * explicit one is looked up by type, and by icon size for its measures, in the tables below: which
 * picture it has, how large and how far shifted it is, which colour it takes. AlbumBadgeWrap
 * settles the colour and, for badges on a picture, a box around each; Face then works out the
 * geometry and draws an icon or an image. The explicit badge is a letter with fixed colours and
 * passes the tables by.
 */
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { LetterRatingBadge } from '#src/design_system/controls/indicators/rating_displays.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

/** In a line of a row, on a cover, on the card of a new release, and in a small row of a playlist. */
export type AlbumBadgeSetIconSize = 'row' | 'badgeSmall' | 'albumNewRelease' | 'badgeMedium'

/**
 * Drawn as a letter, so it has no picture. Taking it out of DrawnBadge lets faces be a full
 * Record: a type added to AlbumBadgeType without a face here fails to compile.
 */
type LetterBadge = 'ExplicitAlbumBadge'
type DrawnBadge = Exclude<AlbumBadgeType, LetterBadge>

/**
 * A plain string names an icon and an object names an image; Face tells the two apart by typeof.
 */
const faces: Record<DrawnBadge, IconName | { image: TarnImageName }> = {
  ListenLater: { image: 'listenLaterRemove' },
  DownloadCompleteAlbumBadge: 'downloadComplete',
  SmartDownloadCompleteAlbumBadge: 'smartDownload',
  DownloadQueuedAlbumBadge: 'downloadQueued',
  FavoriteAlbumBadge: 'favorite',
  LibraryAlbumBadge: 'library',
  BannedBadge: 'ban',
  QobuzAlbumBadge: { image: 'qobuzIcon' },
  TIDALAlbumBadge: 'tidal',
  KKBOXAlbumBadge: { image: 'kkboxSmall' },
  NugsBadge: { image: 'nugsLogoSolid' },
  LyricsAlbumBadge: 'lyrics',
  iTunesAlbumBadge: 'itunes',
}

/** How large a badge is, how far it is moved to the end and down, and how much wider its place is than itself. */
type Measures = readonly [size: number, x?: number, y?: number, wider?: number]

/** Each picture has its own margins: these make them look alike, and equally far from each other. */
const measures: Record<AlbumBadgeSetIconSize, Partial<Record<DrawnBadge, Measures>>> = {
  row: {
    ListenLater: [12, -2, 1],
    DownloadCompleteAlbumBadge: [19, -3.15, 0, -3.15],
    SmartDownloadCompleteAlbumBadge: [19, -3, 0, -3],
    DownloadQueuedAlbumBadge: [18, -2.975, 0, -2.975],
    FavoriteAlbumBadge: [17, -3, 0, -2.6],
    LibraryAlbumBadge: [17, -2.4, 0, -1.6],
    BannedBadge: [17, -3],
    QobuzAlbumBadge: [10, -2.5, 1],
    TIDALAlbumBadge: [16.5, -1.6, 0, -0.4],
    KKBOXAlbumBadge: [12, -0.8, 1],
    NugsBadge: [12],
    LyricsAlbumBadge: [15, 0, 0, -1.875],
    iTunesAlbumBadge: [20, -2.4, 0, -2.4],
  },
  badgeSmall: {
    ListenLater: [14, -0.75, -0.5, -0.75],
    DownloadCompleteAlbumBadge: [20, -1, -1, -1],
    SmartDownloadCompleteAlbumBadge: [20, -1, -1, -1],
    DownloadQueuedAlbumBadge: [20, -1, -1.5, -1],
    FavoriteAlbumBadge: [18.5, -1, -1, -1],
    LibraryAlbumBadge: [18.5, -0.5, -1.25, -0.5],
    BannedBadge: [19, -1.1, -1.2, -1.1],
    QobuzAlbumBadge: [12, -1, -0.5, -1],
    TIDALAlbumBadge: [15.75, -1, -0.5, -1],
    KKBOXAlbumBadge: [16, -0.75, -1, -0.75],
    NugsBadge: [12, -1, -1, -1],
    LyricsAlbumBadge: [50 / 3],
    iTunesAlbumBadge: [50 / 3],
  },
  albumNewRelease: {
    QobuzAlbumBadge: [12, 1, 1, -2.5],
    TIDALAlbumBadge: [17, 3.05, 0, -0.405],
    KKBOXAlbumBadge: [14, 3.05, 0, 4],
  },
  badgeMedium: {
    DownloadCompleteAlbumBadge: [23],
    QobuzAlbumBadge: [16, 1, 1, -2.5],
    TIDALAlbumBadge: [16, 3.05, 0, -0.405],
    KKBOXAlbumBadge: [16, 3.05, 0, 4],
    iTunesAlbumBadge: [29],
  },
}
/**
 * The size of a badge that has no entry in measures for the icon size; its shifts and extra width
 * are then 0. ListenLater at albumNewRelease, for example, is 20 by 20.
 */
const usualSizes = { row: 16, badgeSmall: 50 / 3, albumNewRelease: 20, badgeMedium: 16 }

/** The first badge of a row's line stands exactly below the text. */
const firstInRow: Partial<Record<DrawnBadge, number>> = {
  ListenLater: -3,
  DownloadCompleteAlbumBadge: -5,
  SmartDownloadCompleteAlbumBadge: -5,
  DownloadQueuedAlbumBadge: -5,
  FavoriteAlbumBadge: -5,
  LibraryAlbumBadge: -6,
  BannedBadge: -4,
  TIDALAlbumBadge: -3.6,
  KKBOXAlbumBadge: -2.8,
  LyricsAlbumBadge: -4.875,
  iTunesAlbumBadge: -5.4,
}

/**
 * These are ids of theme colours, not colours, and colorOf resolves them. A type without an entry
 * takes otherColors.
 */
const ownColors: Partial<Record<DrawnBadge, { onFill: string; plain: string }>> = {
  DownloadCompleteAlbumBadge: { onFill: colorIds.markBadgeOnFill, plain: colorIds.accentHovered },
  DownloadQueuedAlbumBadge: { onFill: colorIds.markBadgeOnFill, plain: colorIds.accentHovered },
  FavoriteAlbumBadge: { onFill: colorIds.markBadgeOnFill, plain: colorIds.accentHovered },
  SmartDownloadCompleteAlbumBadge: { onFill: colorIds.downloaded, plain: colorIds.downloaded },
}
const otherColors = { onFill: colorIds.badgeOnFill, plain: colorIds.muted }

/** Colours in place of the usual ones. */
export type AlbumBadgeColors = Partial<Record<AlbumBadgeType, string>>

export interface AlbumBadgeWrapProps {
  /**
   * Each type may stand here once, since it is the key of its badge in the row. The one at index 0
   * may get the start offset of firstInRow.
   */
  types: readonly AlbumBadgeType[]
  iconSize: AlbumBadgeSetIconSize
  /** For badges on a picture. */
  showBadgeBackground?: boolean
  /**
   * The values are ids of theme colours as well, because they pass through colorOf like the usual
   * ones.
   */
  colors?: AlbumBadgeColors | undefined
  automationId?: string
  style?: StyleProp
}

/**
 * Boxes of one size keep badges of different sizes evenly spaced: with the column gap of 2, each
 * begins 24 after the one before it.
 */
const inMiddle = { width: 22, height: 22, alignItems: 'center', justifyContent: 'center' } as const

/** Badges beside each other, in the order given. */
export function AlbumBadgeWrap({
  types,
  iconSize,
  showBadgeBackground = false,
  colors,
  automationId,
  style,
}: AlbumBadgeWrapProps) {
  // Stands before the early return because React needs the same hooks to run on each render, also
  // when the list turns empty.
  const theme = useTheme()
  // Without badges there is no view at all, so the caller's style, such as a margin, takes up no
  // room.
  if (types.length === 0) return null
  // The classic themes have no colours for badges.
  const colorOf = (id: string, instead: string = colorIds.objectIcon) =>
    theme?.themeColorsMap.get(id) ?? theme?.themeColorsMap.get(instead) ?? '#ffffff'
  const faceOf = (type: DrawnBadge, isFirst: boolean) => {
    // The caller's colour comes first, then the type's own, then the common one. With no override,
    // FavoriteAlbumBadge on a background gets markBadgeOnFill, and LyricsAlbumBadge without a
    // background gets muted.
    const colorId =
      colors?.[type] ?? (ownColors[type] ?? otherColors)[showBadgeBackground ? 'onFill' : 'plain']
    const face = (
      <Face key={type} type={type} iconSize={iconSize} isFirst={isFirst} color={colorOf(colorId)} />
    )
    // Here the face itself is the child of the row and its key counts; further down the box around
    // it is the child, so the box repeats the key.
    if (!showBadgeBackground) return face
    // Just the small size gets a disc; for the others this is false and the bare box remains. The
    // fill ends between radius 9.75 and 10.25, which gives a soft-edged disc about 20 across
    // inside the box of 22.
    const disc = iconSize === 'badgeSmall' && {
      backgroundImage: `radial-gradient(circle, ${colorOf(colorIds.badgeFill, colorIds.dialogSurface)} 9.75px, transparent 10.25px)`,
    }
    return (
      <View key={type} style={[inMiddle, disc]}>
        {face}
      </View>
    )
  }
  return (
    <View
      testID={automationId}
      style={[
        { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', rowGap: 2 },
        showBadgeBackground && { columnGap: 2 },
        style,
      ]}
    >
      {types.map((type, index) =>
        type === 'ExplicitAlbumBadge' ? <ExplicitBadge key={type} /> : faceOf(type, index === 0),
      )}
    </View>
  )
}

/**
 * A component of its own because it calls useS: called inside the map of AlbumBadgeWrap, the
 * number of hook calls would change with the types.
 */
const ExplicitBadge = () => (
  <LetterRatingBadge
    letter={useS().explicitOneLetterAbbreviation}
    letterColor="#ffffff"
    backgroundColor="#2c2c2e"
    scale={0.75}
  />
)

interface FaceProps {
  type: DrawnBadge
  iconSize: AlbumBadgeSetIconSize
  isFirst: boolean
  color: Color
}

function Face({ type, iconSize, isFirst, color }: FaceProps) {
  const [size, x = 0, y = 0, wider = 0] = measures[iconSize][type] ?? [usualSizes[iconSize]]
  const face = faces[type]
  // In a row's first place the value of firstInRow replaces x: DownloadCompleteAlbumBadge starts
  // at -5 instead of -3.15. Types missing there, such as NugsBadge, keep x, and because of the ||
  // an entry of 0 would do so too.
  const start = (isFirst && iconSize === 'row' && firstInRow[type]) || x
  // The relative shift moves the drawing but not its neighbours; what changes their distance is
  // the width. TIDALAlbumBadge in a row is 16.5 high but takes 16.5 - 0.4 = 16.1 of width, so the
  // next badge comes closer.
  const place = { position: 'relative', start, top: y, width: size + wider, height: size, color } as const
  if (typeof face === 'string') return <Icon name={face} size={size} style={place} />
  return <TarnImage image={face.image} style={place} />
}
