/*
 * Builds the home screen from shelves, each a short row of things to play or open. First it
 * decides which shelves are wanted and wraps each in a function that loads it; online these go
 * through the late shelves, which remember rows between builds and announce those that come later,
 * while offline each is read afresh with its own time limit. Filled shelves then become sections,
 * as strips of covers where the car shows them and as lists otherwise. Callers must call forget
 * when the user or the connection changes, or the next screen may fall back on old rows.
 */
import type { Observable } from 'rxjs'
import { withTimeout } from '#common/clock.ts'
import type { RowData, SectionData } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { isOffline } from '../../connection.ts'
import type { ContinueOffer } from '../../continue_offer.ts'
import { OfflineGate } from '../../offline_gate.ts'
import { type CarPlayLimits, showsCoverGrid } from '../limits.ts'
import { LateShelves } from './late_shelves.ts'
import { itemRow, nothing, opening, playRow } from './rows.ts'
import type { Screen, ScreenRequest } from './screen.ts'
import { badgesOf, type Shelf, type ShelfName, shelves } from './shelves.ts'

type Rows = readonly RowData[]
type Loads = ReadonlyMap<ShelfName, () => Promise<Rows>>

const log = Loggers.carPlayV2

const rowsOfList = 6
const coversOfStrip = 7

const offerRow = ({ title, subtitle, imageId }: ContinueOffer): RowData => ({
  ...playRow('continue_listening', title, 'album', { behavior: 'continueListening', objectId: '' }),
  subtitle,
  imageKey: { kind: 'image', objectId: imageId },
})

/** Covers only open screens: a section with a row that plays stays a list. */
function asTitledGrid(section: SectionData, { gridImages }: CarPlayLimits): SectionData {
  const { header = '', seeMoreAction: titleAction = nothing } = section
  // Cut first, then checked: only the rows that would be in the strip decide whether it can be
  // one.
  const rows = section.rows.slice(0, Math.min(gridImages, coversOfStrip))
  const covers = rows.flatMap(({ imageKey, title, subtitle = '', action, enabled }) =>
    imageKey && action.kind === 'pushScreen' ? { imageKey, title, subtitle, action, enabled } : [],
  )
  // A single row that plays or lacks a picture turns the strip back into a list. With room for 7
  // covers, an offer to continue listening leaves 6 covers for 7 rows, so the shelf is listed with
  // 6 rows. A limit of 0 covers ends here, too.
  if (covers.length === 0 || covers.length < rows.length)
    return { ...section, rows: section.rows.slice(0, rowsOfList) }
  // The title moves into the strip and the section gets no header, so the strip costs one item of
  // the budget.
  return { rows: [], imageRow: { title: header, covers, titleAction } }
}

/** The first tab: what to go on with, and what there is to find. */
export class HomeScreen {
  readonly #shelves = new LateShelves()
  /** There is more to see than when it was built. */
  readonly lateArrivals: Observable<void> = this.#shelves.arrivals

  async build(request: ScreenRequest): Promise<Screen> {
    const { limits, connection } = request
    const s = S.current
    const isOnline = !isOffline(connection)
    const loads = loadsFor(request)
    // Online this fails if no shelf has rows and at least one failed or is still being read.
    // Offline it doesn't fail because of a shelf: one that can't be read counts as empty.
    const rows = isOnline ? await this.#shelves.read(loads) : await readOffline(loads)
    if (!rows.has('listenLater')) log.fine('home: listenLater skipped (show-on-home pref off)')
    const sections = [...rows].flatMap(([name, rows]): readonly SectionData[] => {
      log.fine(`home: ${name} n=${rows.length}`)
      if (rows.length === 0) return []
      const { title, screen }: Shelf = shelves[name]
      const header = s[title]
      const section = {
        header,
        seeMoreAction: isOnline && screen ? opening(screen, header) : undefined,
        rows,
      }
      return [showsCoverGrid(limits) ? asTitledGrid(section, limits) : section]
    })
    // A strip keeps its title in the image row, where a list has it in the header.
    const titles = sections.map(({ header, imageRow }) => header ?? imageRow?.title ?? '?').join(', ')
    log.info(`home: built ${sections.length} section(s) [${titles}]${isOnline ? '' : ' offline'}`)
    const whyEmpty = isOnline ? s.noItemsToDisplay : s.lumoIsOfflineGoOnlineOrListenToYourDownloads
    return { title: s.home, sections, emptySubtitle: sections.length > 0 ? undefined : whyEmpty }
  }

  /** The user has played or kept something. */
  refresh(): void {
    // Reads under way are no longer followed, but the rows last shown are kept, to fill in for a
    // shelf that is late next time.
    this.#shelves.refresh()
  }

  /** There is another user or another connection. */
  forget(): void {
    // Drops the rows last shown as well, so that a late shelf can't be filled with those of the
    // user before.
    this.#shelves.forget()
  }
}

/**
 * Gives functions, not promises: the late shelves start a load only if they have no usable read of
 * that shelf.
 */
function loadsFor({ sources, limits, connection }: ScreenRequest): Loads {
  const { browse, downloads } = sources
  const gate = new OfflineGate(downloads, log)
  const count = showsCoverGrid(limits) ? Math.min(limits.gridImages, coversOfStrip) : rowsOfList
  const load = async (name: ShelfName): Promise<Rows> => {
    const offer = name === 'recentlyPlayed' ? browse.continueListening() : undefined
    const items = await shelves[name].read(browse, count, offer !== undefined)
    const rows = (await gate.playableItems(items, connection)).map(item => ({
      ...itemRow(item),
      ...badgesOf(name),
    }))
    // The offer goes in before the cut, so with 6 items and room for 6 the last item gives way to
    // it.
    return (offer ? [offerRow(offer), ...rows] : rows).slice(0, count)
  }
  // The listen-later shelf depends on its setting alone. The others are left out only when the
  // user chose to be offline and the shelf isn't on the phone; in other states without a server
  // they are still tried.
  const isWanted = (name: ShelfName) =>
    name === 'listenLater'
      ? browse.showListenLaterOnHome
      : connection !== 'chosenOffline' || shelves[name].isOnPhone
  // The order of the keys is the order of the shelves on the screen, since the maps made from it
  // keep it.
  const names = Object.keys(shelves) as ShelfName[]
  return new Map(names.filter(isWanted).map(name => [name, () => load(name)]))
}

/** What the phone doesn't have is left out. */
async function readOffline(loads: Loads): Promise<ReadonlyMap<ShelfName, Rows>> {
  const read = async ([name, load]: [ShelfName, () => Promise<Rows>]) => {
    try {
      // The time limit is the shelf's own, and a failure is caught here, so one slow or broken
      // shelf doesn't reject the whole and lose the others.
      return [name, await withTimeout(load(), shelves[name].offlineMs, name)] as const
    } catch (error) {
      log.fine(`home: offline, ${name} unavailable: ${error}`)
      return [name, []] as const
    }
  }
  return new Map(await Promise.all([...loads].map(read)))
}
