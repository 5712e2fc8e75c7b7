/*
 * Makes the menu entries that lead away from a thing: to artists, composers, albums, shows,
 * compositions and folders, to a shared link, and to the drawers with credits and lyrics. The page
 * entries pass through one helper, which settles on a navigator only when the row is tapped. An
 * entry is left out where its target is unclear, as with tracks from several albums, or is the
 * page where the menu was opened. The folder has to be asked for, so its entry comes as a future;
 * after such waits the code checks that the page is still open.
 */
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { FeatureFlags } from '#src/bits/feature_flags.ts'
import { S } from '#src/l10n/s.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import { LinkSharingService } from '#src/library/link_sharing_service.ts'
import { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { Track } from '#src/library/objects/track.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TrackCredit } from '#src/records/track_records.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { actionRow, isPageStillOpen, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListId } from '#src/ui/menus/list_id.tsx'
import type { ListMenuItem, ListMenuItemWithFuture } from '#src/ui/menus/list_menu.tsx'
import type { MenuNavigation } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { CreditsDrawer } from './credits_drawer.tsx'
import { LyricsDrawer } from './lyrics_drawer.tsx'

/**
 * The play buttons log under the same name, so the lines of both stand together.
 */
const logger = Logger.named('CommonListMenuItems')

// Ways from a thing to the pages of others, out of the application, and to what is said and sung in it.

type Item = ListMenuItem | undefined

/** Where pages open, also when the row has gone from which the menu was opened. */
const pagesOf = ({ navigator = NavigationConfig.navigatorKey.current }: MenuNavigation) => ({ navigator })

/**
 * Builds the row now but asks for the navigator only at the tap, so the fallback is the one that
 * is current by then. Without a title an empty object is passed, and the row is left to title
 * itself.
 */
const goTo = (
  context: ViewContext,
  id: ListId,
  open: (options: MenuNavigation) => void,
  way: MenuNavigation,
  title?: string,
): ListMenuItem => leadingRow(context, id, () => open(pagesOf(way)), title === undefined ? {} : { title })

type Person = Pick<ArtistLite, 'artistId' | 'name' | 'isNameOnly' | 'artistPopularity' | 'composerPopularity'>

/** Each once and the best known first, unless their page is where the menu was opened. */
function peopleAmong(
  people: readonly Person[],
  popularity: 'artistPopularity' | 'composerPopularity',
  fromArtistId: string | undefined,
): Person[] {
  // Taken from the whole list before filtering, so that the positions match the index in the
  // filter.
  const ids = people.map(({ artistId }) => artistId)
  // Filtering makes a new array, so sorting doesn't disturb the caller's list. A missing
  // popularity counts as 0, and since the sort is stable, people who are equally known keep the
  // order in which they were given.
  return people
    .filter(({ artistId, isNameOnly }, index) => {
      // indexOf finds the first place of an id. With the ids a, b, a, the last one has index 2 but
      // is first found at 0, so it is dropped.
      const isAgain = ids.indexOf(artistId) < index
      return !isAgain && !isNameOnly && artistId !== fromArtistId
    })
    .sort((a, b) => (b[popularity] ?? 0) - (a[popularity] ?? 0))
}

/** To the people who made these things. Of several things, only to those that are known best. */
export function goToArtistItems(
  context: ViewContext,
  objects: readonly (Album | Track | Composition)[],
  { fromArtistId, ...way }: MenuNavigation & { fromArtistId?: string | undefined },
): ListMenuItem[] {
  // Albums give their main artists and tracks those of their summary. Compositions give none here,
  // as their people are gathered as composers.
  const artists = objects.flatMap(object => {
    if (object instanceof Album) return object.mainArtists
    return object instanceof Track ? artistSummary(object.state) : []
  })
  const composers = objects.flatMap(object =>
    object instanceof Album || object instanceof Track ? [] : object.state.composers,
  )
  // A single thing shows everyone, since slice with an undefined end keeps the whole list. With
  // several, the limit of 4 holds for artists and composers separately, so there can be 8 rows.
  const most = objects.length > 1 ? 4 : undefined
  const rows = (id: ListId, people: readonly Person[]) =>
    people.slice(0, most).map(({ artistId, name }) => {
      const open = (options: MenuNavigation) => Navigate.artistPage(context, artistId, options)
      return goTo(context, id, open, way, S.of(context).goToPageName(name))
    })
  // Artists come before composers. Doubles are removed within each group only, so somebody who is
  // in both gets a row in each.
  return [
    ...rows('goToArtistName', peopleAmong(artists, 'artistPopularity', fromArtistId)),
    ...rows('goToComposerName', peopleAmong(composers, 'composerPopularity', fromArtistId)),
  ]
}

/** Where all of the tracks are on one album. */
export function goToAlbumItem(
  context: ViewContext,
  tracks: readonly Track[],
  { fromAlbumId, ...way }: MenuNavigation & { fromAlbumId?: string | undefined },
): Item {
  // The set leaves each album once. Tracks on a, a, a give an id and no others; tracks on a, b
  // leave b among the others, and an empty list leaves the id undefined. Only the first case gets
  // past the next check.
  const [id, ...others] = new Set(tracks.map(({ state }) => state.album.albumId))
  if (id === undefined || others.length > 0 || id === fromAlbumId) return undefined
  // One track with show data is enough to treat the album that they share as a show.
  return tracks.some(({ state }) => state.album.showData)
    ? goTo(context, 'goToShow', options => Navigate.showPage(context, id, options), way)
    : goTo(context, 'goToAlbumName', options => Navigate.albumPage(context, id, options), way)
}

/** Where those of the tracks that belong to a composition belong to the same one. */
export function goToCompositionItem(
  context: ViewContext,
  tracks: readonly Track[],
  { fromCompositionId, ...way }: MenuNavigation & { fromCompositionId?: string | undefined },
): Item {
  // Tracks without a composition add nothing to the list and so don't stand in the way: c, none, c
  // still leads to c. With albums, by contrast, every track counts.
  const ids = tracks.flatMap(({ state }) => state.composition?.compositionId ?? [])
  const [id, ...others] = new Set(ids)
  if (id === undefined || others.length > 0 || id === fromCompositionId) return undefined
  return goTo(context, 'goToComposition', options => Navigate.compositionPage(context, id, options), way)
}

/** Only the server knows where files lie. */
export function goToFolderItem(
  context: ViewContext,
  object: Album | Track,
  way: MenuNavigation,
): ListMenuItemWithFuture | undefined {
  // Returns before the server is asked.
  if (!object.isLocal) return undefined
  const { api } = context.read(coreKey)!
  // Called as soon as the entry is made, not at the tap, and the menu is given the promise for the
  // row.
  const find = async () => {
    const answer = await (object instanceof Album
      ? api.getFolderLocationForAlbum(object.id)
      : api.getFolderLocationForTrack(object.id))
    // An answer without data and a page that has closed meanwhile both resolve to no row.
    if (!('data' in answer) || !isPageStillOpen(context)) return undefined
    const open = (options: MenuNavigation) => Navigate.folderDetails(context, answer.data, options)
    return goTo(context, 'goToFolder', open, way)
  }
  return { future: find() }
}

/**
 * With the flag off there is no entry. With it on, the tap starts the sharing and doesn't wait for
 * it.
 */
export const shareLinkItem = (context: ViewContext, object: Album | Track | Artist): Item =>
  FeatureFlags.enableUniversalSharingLinks
    ? actionRow(context, 'shareLink', () => unawaited(share(context, object), 'sharing'))
    : undefined

/**
 * Fetches the link first and then opens the phone's own sharing. It catches failures of both
 * itself, so the caller has none to handle.
 */
async function share(context: ViewContext, object: Album | Track | Artist): Promise<void> {
  // Albums and tracks have a title, artists a name; the check for the key also tells the type
  // checker which it is.
  const title = 'title' in object.state ? object.state.title : object.state.name
  // Read before the first wait, while the view that opened the menu is sure to be there.
  const { copy: copyLabel } = S.of(context)
  // These notices are the same in all languages.
  const tell = (text: string) => isPageStillOpen(context) && ToastBar.showInfoToast(context, text, 'close')
  try {
    const url = await new LinkSharingService().getShareableLink(object.toObjectId())
    // Every result other than 'success' leads to the notice, though only if the page is still
    // open.
    if ((await phone.share.share({ url, title, copyLabel })) !== 'success') tell('Failed to send link')
  } catch (error) {
    // Logged in any case, even where the page has closed and the notice is skipped.
    logger.severe(`Error sharing link for ${object}`, error)
    tell('Unable to generate shareable link')
  }
}

export const viewCreditsItem = (
  context: ViewContext,
  track: Track,
  credits: readonly TrackCredit[],
  way: MenuNavigation,
): ListMenuItem => {
  // The drawer is given a ready function, so it needs to know nothing of navigators. The navigator
  // is settled when an artist is tapped.
  const openArtist = (artistId: string) => Navigate.artistPage(context, artistId, pagesOf(way))
  return leadingRow(context, 'viewCredits', () => CreditsDrawer.show(context, track, credits, openArtist))
}

/**
 * Tracks that have no lyrics by their own record get no entry, so the drawer isn't opened for
 * them.
 */
export const viewLyricsItem = (context: ViewContext, track: Track): Item =>
  track.state.hasLyrics
    ? leadingRow(context, 'viewLyrics', () => LyricsDrawer.show(context, track))
    : undefined
