/*
 * Shows the facts of an album as a run of short pieces: length, type, rating, format, dates and
 * the like. AlbumInfo is the body of the phone's tab: it puts the tags above the facts and waits
 * for the album before it builds the latter. Facts then joins two sources, the album's own state,
 * which it follows, and the server's info and track list from the page. The small fact components
 * are exported so that other layouts can arrange them differently.
 */
import type { ReactNode } from 'react'
import { LetterRatingBadge } from '#src/design_system/controls/indicators/rating_displays.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { albumFormatString } from '#src/library/display/album_texts.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import { contentSourceFromName } from '#src/records/content_source.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import { ObjectTags } from '#src/ui/object_pages/object_texts.tsx'
import { AlbumRating } from '#src/ui/objects/albums/album_row.tsx'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import { ContentSourceIcon } from '#src/ui/objects/content_source_icon.tsx'
import { CoreObjectsWidget, CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { albumDates } from './album_facts.ts'

// — Facts, as phones and tablets show them —

const row = { flexDirection: 'row', alignItems: 'center', gap: 4 } as const

/**
 * Takes one string, so numbers have to be turned into text first, as DynamicRangeFact does.
 */
export const FactText = ({ children, automationId }: { children: string; automationId?: string }) => (
  <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText} automationId={automationId}>
    {children}
  </BodyText>
)

/**
 * Expects the sum for the whole album in seconds; the wording is left to the formatter, which
 * needs the view context for it.
 */
export function LengthFact({ seconds }: { seconds: number }) {
  const context = useViewContext()
  return (
    <FactText automationId="album_duration">
      {DurationDisplayFormatter.ofSeconds(seconds).shortDurationPhrase(context)}
    </FactText>
  )
}

export function RatingFact({ album, info }: { album: Album; info: AlbumInfoData }) {
  // The selector narrows what is followed to the pick mark. The rating beside it takes its page
  // value from info.
  const isPick = useStateOf(album, state => state.isPick)
  return (
    <View style={row}>
      <AlbumRating album={album} pageRating={info.rating} />
      {isPick && <Icon name="check" size={10} />}
    </View>
  )
}

export function ExplicitFact() {
  // Letter and background swap with the theme: a white letter on a dark badge in the light theme,
  // a dark letter on white otherwise. Both colours have to change together, or the letter becomes
  // hard to read.
  const isLight = useColorTheme().brightness === 'light'
  return (
    <LetterRatingBadge
      letter={useS().explicitOneLetterAbbreviation}
      letterColor={isLight ? '#ffffff' : '#181818'}
      backgroundColor={isLight ? '#2c2c2e' : '#ffffff'}
    />
  )
}

/** And which service it comes from. */
export function FormatFact({ album }: { album: Album }) {
  // Follows the whole state. The icon of the source is drawn in any case, while the text needs a
  // format.
  const { albumFormat, contentSource } = useStateOf(album)
  return (
    <View style={[row, { flexShrink: 1 }]}>
      <ContentSourceIcon
        source={contentSourceFromName(contentSource)}
        size={18}
        colorId={colorIds.secondaryText}
      />
      {albumFormat && <FactText>{albumFormatString(albumFormat)}</FactText>}
    </View>
  )
}

export function DynamicRangeFact({ range }: { range: number }) {
  const color = useThemeColor(colorIds.secondaryText)
  // The range is shown as a whole number: 7.6 becomes "8". The template turns it into the string
  // that FactText demands.
  return (
    <View style={row}>
      <Icon name="dynamicRange" size={20} style={{ color }} />
      <FactText>{`${Math.round(range)}`}</FactText>
    </View>
  )
}

/** In one run, with lines between them. */
export const FactRun = ({ children }: { children: ReactNode }) => (
  <View style={{ alignSelf: 'stretch' }}>
    <WrappedItemArrangementView separated>{children}</WrappedItemArrangementView>
  </View>
)

export const AlbumTags = ({ tags, localizedGenres }: Pick<AlbumInfoData, 'tags' | 'localizedGenres'>) => (
  <ObjectTags tags={tags} genres={localizedGenres} browserType="AlbumBrowser" />
)

// — On phones, a tab has them —

export interface AlbumInfoProps {
  albumId: string
  page: AlbumInfoAndTracks
}

export function AlbumInfo({ albumId, page }: AlbumInfoProps) {
  const padding = usePagePadding()
  // The page's padding is spread first, so the 24 above and below replace whatever it says about
  // top and bottom, and its sides stay.
  return (
    <View style={{ ...padding, paddingTop: 24, paddingBottom: 24, gap: 24 }}>
      <AlbumTags {...page.info} />
      <CoreObjectWidget
        type="album"
        objectId={albumId}
        builder={album => <Facts album={album} page={page} />}
      />
    </View>
  )
}

/**
 * Optional facts are left out one by one, and the order of the elements is the order on the
 * screen. The rating and the loudness range are compared with undefined, so a value of 0 is still
 * shown.
 */
function Facts({ album, page: { info, tracks } }: { album: Album; page: AlbumInfoAndTracks }) {
  const s = useS()
  const state = useStateOf(album)
  const { released, added, recorded } = albumDates(s, state, info)
  const { albumFormat, containsExplicitContent, loudnessRange, version } = state
  // Dates that the album lacks drop out, and the rest keep the order released, added, recorded.
  const dates = [released, added, recorded].filter(date => date !== undefined)
  // The length is summed over the track objects that are found, not over the server's rows. A
  // track without a length counts as 0: lengths of 200, unknown and 100 give 300 seconds. Each
  // date uses its label as key, so the labels must differ from one another.
  return (
    <FactRun>
      {!info.isIdentified && <FactText>{s.unidentified}</FactText>}
      <CoreObjectsWidget
        type="track"
        objectIds={tracks.map(({ trackId }) => trackId)}
        builder={found => (
          <LengthFact seconds={found.reduce((sum, track) => sum + (track.lengthSeconds ?? 0), 0)} />
        )}
      />
      <FactText>{state.albumType === 'single' ? s.single : s.album}</FactText>
      {info.rating !== undefined && <RatingFact album={album} info={info} />}
      {containsExplicitContent && <ExplicitFact />}
      {albumFormat && <FormatFact album={album} />}
      {loudnessRange !== undefined && <DynamicRangeFact range={loudnessRange} />}
      {version && <FactText>{version}</FactText>}
      {dates.map(({ label, phrase }) => (
        <FactText key={label}>{phrase}</FactText>
      ))}
    </FactRun>
  )
}
