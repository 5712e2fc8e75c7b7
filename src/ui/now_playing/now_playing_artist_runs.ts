/*
 * Turns the artists of the playing track into styled text runs, and takes a tap on a name from the
 * player to that artist's page. nowPlayingArtistRuns decides which runs are links, and each link
 * goes through leavePlayerFor, which closes the player before anything else is opened.
 */
import type { StyleRunSpec } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { venueLocation } from '#src/library/display/album_texts.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import type { TrackState } from '#src/library/objects/track.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { Navigator } from '#toolkit/views/navigator.tsx'

/**
 * Names past this number are dropped, and a closing '...' tells that there were more.
 */
const mostArtists = 8

export interface NowPlayingArtistRunsOptions {
  textThemeId: string
  /** Of what isn't the name of an artist. */
  overflowAndFallbackTextThemeId?: string
  lineHeightScaleFactor?: number
}

/** Opens a page from the player, which lies over all pages and goes. */
export function leavePlayerFor(
  context: ViewContext,
  what: string,
  open: (options: { navigator: Navigator }) => void,
): void {
  // The pop comes before the navigator is looked up. If none is found the player is closed all the
  // same, and nothing is reported or opened.
  context.navigator?.pop()
  const navigator = NavigationConfig.currentNavigatorState
  if (!navigator) return
  reportInput(context, what, 'tap')
  open({ navigator })
}

/** Under the title of the playing track: its artists, of whom each leads to the page about them, if there is one. */
export function nowPlayingArtistRuns(
  context: ViewContext,
  track: TrackState,
  {
    textThemeId,
    overflowAndFallbackTextThemeId: otherThemeId = textThemeId,
    lineHeightScaleFactor,
  }: NowPlayingArtistRunsOptions,
): StyleRunSpec[] {
  const { album } = track
  const artists = artistSummary(track)
  // Without artists the album's artist stands in as a single run without a link.
  if (artists.length === 0) return [{ text: album.albumArtist, textThemeId: otherThemeId }]
  const isCut = artists.length > mostArtists
  const open = ({ artistId }: ArtistLite) =>
    leavePlayerFor(context, `Artist link (${album.albumArtist}/${artistId})`, options =>
      Navigate.artistPage(context, artistId, options),
    )
  const runs = artists.slice(0, mostArtists).map((artist, index): StyleRunSpec => {
    // Measured against the full list, not the cut one: of ten artists the eighth has index 7, not
    // 9, and keeps its comma before the '...'; of exactly eight it is the last and gets none.
    const isLast = index === artists.length - 1
    const name = { text: isLast ? artist.name : `${artist.name}, `, textThemeId, lineHeightScaleFactor }
    if (artist.isNameOnly) return name
    return { ...name, linkThemeId: styleIds.textLink.standard, onTap: () => open(artist) }
  })
  if (album.showData) {
    // A missing venue or location becomes '' and is filtered out, so that no delimiter is set
    // beside an empty part.
    const place = [album.showData.venue?.name ?? '', venueLocation(album) ?? '']
    const text = ` - ${GeneralDisplayFormatters.delimitedStringList(place.filter(Boolean))}`
    runs.push({ text, textThemeId: otherThemeId, lineHeightScaleFactor })
  }
  if (isCut) runs.push({ text: '...', textThemeId: otherThemeId })
  return runs
}
