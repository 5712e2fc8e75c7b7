import type { Size } from '#platform/window/window.ts'

/** In pixels from the corner of the page. */
export interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

export interface PageInsets {
  readonly top: number
  readonly bottom: number
}

/** How the texts of the playing track are laid out: over several lines, in the middle, or small beside the cover. */
export type TabletTrackDetailsStyle = 'wrapping' | 'centred' | 'mini'

/** Where everything stands on the player's page of wide screens, for one who reads from left to right. */
export interface TabletNowPlayingGeometry {
  readonly isLandscape: boolean
  readonly queueOpen: boolean
  // In the header.
  readonly close: Box
  readonly signalPath: Box
  readonly dsp: Box
  readonly art: Box
  /** In the place of the cover, while lyrics are shown. */
  readonly lyrics: Box
  readonly details: Box
  readonly seek: Box
  readonly transport: Box
  readonly actions: Box
  /** Also while the queue is closed, since it comes from there. */
  readonly queuePanel: Box
  /** Under the queue, where there is no room for the player beside it. */
  readonly playerPanel: Box | undefined
  readonly detailsStyle: TabletTrackDetailsStyle
  /** The signal path and the sound settings. */
  readonly showsSignalPathAndDsp: boolean
}

const button = 44
const seekHeight = 44
const transportHeight = 88
const actionsHeight = 44
/** Of an upright page, under the cover. */
const portraitBelowArtExtent = 416

const box = (left: number, top: number, width: number, height: number): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})
export const widthOf = ({ left, right }: Box): number => right - left
export const heightOf = ({ top, bottom }: Box): number => bottom - top

const isLandscape = ({ width, height }: Size) => width > height

export const tabletNowPlayingHeaderBottom = (size: Size, insets: PageInsets): number =>
  insets.top + (isLandscape(size) ? 16 : 19) + button

export function tabletNowPlayingGeometry(
  size: Size,
  insets: PageInsets,
  { queueOpen = false } = {},
): TabletNowPlayingGeometry {
  const closed = isLandscape(size) ? landscape(size, insets) : portrait(size, insets)
  if (!queueOpen) return closed
  return closed.playerPanel ? portraitQueueOpen(closed, closed.playerPanel) : landscapeQueueOpen(closed)
}

/** The cover, and beside or below it the column with everything else. */
interface ArtAndColumn {
  art: Box
  column: Box
  seekLine: number
  transportTop: number
  actionsTop: number
}

function portrait(size: Size, insets: PageInsets): TabletNowPlayingGeometry {
  const { width, height } = size
  const lowest = height - Math.max(insets.bottom, 17)
  const artTop = Math.max(tabletNowPlayingHeaderBottom(size, insets) + 28, 0.13 * height)
  const side = Math.max(
    0,
    Math.min(0.632 * width, 0.474 * height, width - 64, lowest - artTop - portraitBelowArtExtent),
  )
  const columnTop = artTop + side + 54
  const column = {
    left: 32,
    top: columnTop,
    right: Math.max(32, width - 32),
    bottom: Math.max(columnTop, lowest),
  }
  const seekLine = column.bottom - 242
  const transportTop = seekLine + seekHeight + 9
  const art = box((width - side) / 2, artTop, side, side)
  const actionsTop = transportTop + transportHeight + 57
  const pieces = piecesOf(size, insets, { art, column, seekLine, transportTop, actionsTop })

  const panelWidth = Math.max(0, Math.min(724, width - 96))
  const playerTop = Math.max(insets.top, pieces.seek.top + 19 - 110)
  const queueHeight = Math.max(0, playerTop - 16 - insets.top)
  return {
    ...pieces,
    lyrics: { ...art, left: column.left, right: column.right },
    queuePanel: box((width - panelWidth) / 2, insets.top, panelWidth, queueHeight),
    playerPanel: { left: 0, top: playerTop, right: width, bottom: Math.max(playerTop, height) },
    detailsStyle: 'centred',
  }
}

function landscape(size: Size, insets: PageInsets): TabletNowPlayingGeometry {
  const { width, height } = size
  const margin = (56 / 1080) * width
  const gap = (80 / 1080) * width
  const side = Math.max(0, Math.min(0.59 * height, width - 2 * margin - gap - 410))
  const headerBottom = tabletNowPlayingHeaderBottom(size, insets)
  const art = box(margin, Math.max(headerBottom, (height - side) / 2 + 16), side, side)
  const columnLeft = art.right + gap
  const column = { ...art, left: columnLeft, right: Math.max(columnLeft, width - margin) }
  const seekLine = art.top + 0.552 * side - 5
  const transportTop = Math.max(art.top + 0.766 * side - transportHeight / 2, seekLine + seekHeight)
  const actionsTop = Math.max(art.bottom - actionsHeight, transportTop + transportHeight)
  const pieces = piecesOf(size, insets, { art, column, seekLine, transportTop, actionsTop })
  const queueTop = headerBottom - button
  return {
    ...pieces,
    lyrics: art,
    queuePanel: { ...art, top: queueTop, bottom: Math.max(queueTop, height - 40) },
    playerPanel: undefined,
    detailsStyle: 'wrapping',
  }
}

function piecesOf(size: Size, insets: PageInsets, { art, column, ...tops }: ArtAndColumn) {
  const upright = !isLandscape(size)
  const { seekLine, transportTop, actionsTop } = tops
  const headerTop = tabletNowPlayingHeaderBottom(size, insets) - button
  const left = Math.min(art.left, column.left)
  const right = Math.max(art.right, column.right)
  const band = upright ? { left: 0, right: Math.max(0, size.width) } : column
  const columnWidth = widthOf(column)
  const actionsInset = columnWidth * (upright ? 0.145 : 0.1) - 14.5
  return {
    isLandscape: !upright,
    queueOpen: false,
    showsSignalPathAndDsp: true,
    art,
    close: box(left - (upright ? 14.5 : 8), headerTop, button, button),
    signalPath: box((left + right - button) / 2, headerTop, button, button),
    dsp: box(right + (upright ? 17.5 : 8) - button, headerTop, button, button),
    details: {
      left: band.left,
      top: column.top,
      right: band.right,
      bottom: Math.max(column.top, seekLine - 24),
    },
    seek: { ...column, top: seekLine - 14, bottom: seekLine + seekHeight },
    transport: box(column.left, transportTop, columnWidth, transportHeight),
    actions: box(column.left + actionsInset, actionsTop, columnWidth - 2 * actionsInset, actionsHeight),
  }
}

/** The player shrinks to what fits into a panel under the queue. */
function portraitQueueOpen(closed: TabletNowPlayingGeometry, panel: Box): TabletNowPlayingGeometry {
  const { left, right } = closed.seek
  const top = panel.top + 20
  return {
    ...closed,
    queueOpen: true,
    showsSignalPathAndDsp: false,
    art: box(left, top, 48, 48),
    details: { left: left + 60, top, right: Math.max(left + 60, right), bottom: top + 48 },
    detailsStyle: 'mini',
  }
}

/** The queue takes the place of the cover, which goes over to the column. */
function landscapeQueueOpen(closed: TabletNowPlayingGeometry): TabletNowPlayingGeometry {
  const shift = closed.queuePanel.bottom - 12 - closed.actions.bottom
  const lowered = (piece: Box) => ({ ...piece, top: piece.top + shift, bottom: piece.bottom + shift })
  const seek = lowered(closed.seek)
  const { left, right } = seek
  const highest = closed.close.bottom + 12
  const detailsBottom = seek.top + 14 - 24
  const room = Math.max(0, seek.top + 19 - 40 - highest)
  const lowestCover = detailsBottom - 96 - 22
  const side = Math.max(0, Math.min((right - left) * 0.5, room - 86, lowestCover - highest))
  const top = Math.max(highest, Math.min(highest + Math.max(0, room - side - 86) / 2, lowestCover - side))
  const detailsTop = top + side + 22
  return {
    ...closed,
    queueOpen: true,
    art: box((left + right - side) / 2, top, side, side),
    details: {
      left: left - 32,
      top: detailsTop,
      right: right + 32,
      bottom: Math.max(detailsTop, detailsBottom),
    },
    seek,
    transport: lowered(closed.transport),
    actions: lowered(closed.actions),
    // Above the queue it would look as if it belonged to that.
    signalPath: { ...closed.dsp, left: closed.dsp.left - 56, right: closed.dsp.right - 56 },
    detailsStyle: 'centred',
  }
}

/** Sums of fractions may miss a limit by so much. */
const tolerance = 1e-10

/** Whether everything has room; a page of the phone's kind does where it hasn't. */
export function tabletNowPlayingFits(size: Size, insets: PageInsets): boolean {
  const closed = tabletNowPlayingGeometry(size, insets)
  const open = isLandscape(size) ? tabletNowPlayingGeometry(size, insets, { queueOpen: true }) : undefined
  const smallestArt = open ? widthOf(open.art) - 64 : widthOf(closed.art) - 288
  return (
    widthOf(closed.transport) >= 288 &&
    smallestArt >= -tolerance &&
    heightOf(closed.details) >= 96 - tolerance &&
    Math.max(closed.actions.bottom, open?.actions.bottom ?? 0) <= size.height - insets.bottom + tolerance
  )
}
