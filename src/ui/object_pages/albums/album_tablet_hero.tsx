/*
 * Draws the cover, date, title, artists and play controls of an album for wide layouts, with tags
 * and the caller's children below. The measured width and the screen's height decide whether the
 * cover stands beside the texts or above them. The album is looked up by its id and may still be
 * undefined, so the parts that take it have to cope with that. The title is measured once more
 * within its own column to settle how many lines it may take.
 */
import type { ReactNode } from 'react'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  BodyText,
  resized,
  SerifHeadingText,
  textThemeIds,
  useTextScale,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { SerifHeadingTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { albumShownReleaseDate } from '#src/library/display/date_string_display_formatter.ts'
import { localizedDate } from '#src/library/display/localized_date.ts'
import { smartSplitTitle } from '#src/library/display/splitting_titles.ts'
import type { Album, AlbumState } from '#src/library/objects/album.ts'
import { shownDate } from '#src/records/performance_date.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { measureText } from '#toolkit/text/measure_text.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { packedDateText } from './album_facts.ts'
import { AlbumArt, AlbumArtists, AlbumPlayNowSection, useScreenHeight, WithAlbum } from './album_header.tsx'
import { AlbumTags } from './album_info.tsx'
import { albumTabletCoverSize, albumTabletSideBySideCoverSize } from './album_tablet_layout.ts'

export interface AlbumTabletHeroProps {
  albumId: string
  /**
   * Without it the tags are left out, while the artists are still drawn from the album.
   */
  info: AlbumInfoData | undefined
  rows: readonly TrackListingRow[] | undefined
  /** Opens the album's menu. */
  onMore: (album: Album) => void
  /** Facts and review, below. */
  children?: ReactNode
}

/** What an album is, at the head of its page on wide screens. */
export function AlbumTabletHero({ albumId, info, rows, onMore, children }: AlbumTabletHeroProps) {
  const padding = usePagePadding()
  // An unknown height counts as 0, which the layout functions raise to their smallest cover, 248.
  const screenHeight = useScreenHeight() ?? 0
  return (
    <UiLogPoint sectionName="Album Header">
      <View style={{ ...padding, paddingVertical: 16, gap: 24 }}>
        <Measured>
          {({ width }) => {
            // Undefined when the texts would get too little room. With a screen height of 1000, a
            // width of 700 leaves 700 - 40 - 376 = 284 for the cover, which stands beside; a width
            // of 660 leaves 244, less than 248, so the cover goes above at 0.3 * 1000 = 300.
            const beside = albumTabletSideBySideCoverSize(width, screenHeight)
            const size = beside ?? albumTabletCoverSize(screenHeight)
            return (
              <WithAlbum albumId={albumId}>
                {album => (
                  <View
                    style={{ flexDirection: beside ? 'row' : 'column', alignItems: 'flex-start', gap: 40 }}
                  >
                    <AlbumArt album={album} size={size} radius={8} />
                    <View
                      style={[
                        { justifyContent: 'flex-end' },
                        beside ? { flex: 1, minHeight: beside } : { alignSelf: 'stretch' },
                      ]}
                    >
                      <ReleaseDate album={album} />
                      <View style={{ gap: 14 }}>
                        <Title album={album} />
                        <AlbumArtists
                          album={album}
                          info={info}
                          textThemeId={textThemeIds.heading('heading5')}
                        />
                        <AlbumPlayNowSection
                          albumId={albumId}
                          rows={rows}
                          trailing={found => <MoreButton onTap={() => onMore(found)} />}
                        />
                      </View>
                    </View>
                  </View>
                )}
              </WithAlbum>
            )
          }}
        </Measured>
        {info && <AlbumTags {...info} />}
        {children}
      </View>
    </UiLogPoint>
  )
}

/** A live show has the day on which it was played. */
function dateText({ showData, originalReleaseDate, releaseDate }: AlbumState): string {
  // Most fields of a show hang on showData, and destructuring it when it is undefined would throw
  // without the fallback.
  const { performanceDate } = showData ?? {}
  return performanceDate
    ? localizedDate(shownDate(performanceDate), 'yMMMMd')
    : packedDateText(albumShownReleaseDate(originalReleaseDate, releaseDate))
}

/** It stands in the middle of what is free above the title. */
function ReleaseDate({ album }: { album: Album | undefined }) {
  // Undefined until the album is there. With no date nothing fills the free space, and the
  // column's flex-end alone keeps the title at the bottom of the cover.
  const date = album && dateText(album.state)
  return (
    date && (
      <View style={{ flexGrow: 1, justifyContent: 'center', paddingVertical: 7 }}>
        <BodyText bodyTextType="bodyText1" automationId="album_date">
          {date}
        </BodyText>
      </View>
    )
  )
}

/**
 * Used both for measuring and for drawing the title; if the two differed, the line count found
 * below would not hold for the text on screen.
 */
const titleSize = 40

/**
 * Shows a placeholder until there is a title. The hooks stand above that early return because
 * React needs them to run in the same order on each render.
 */
function Title({ album }: { album: Album | undefined }) {
  const style = useThemeSpec('text', textThemeIds.serifHeading('heading2'))?.style
  const scale = useTextScale()
  if (!album?.title)
    return (
      <InitialPlaceholderReveal>
        <SerifHeadingTextPlaceholder headingType="heading2" length={250} colorId={colorIds.initialsFill} />
      </InitialPlaceholderReveal>
    )
  const title = smartSplitTitle(album.title)
  // The split title carries its own line breaks, so a title in two parts counts as 2 lines here
  // before any wrapping.
  const lines = title.split('\n').length
  // The factor takes the theme's size to 40: a font size of 32 gives 1.25, and a style without a
  // size gives 1.
  const measured = style && resized(style, titleSize / (style.fontSize ?? titleSize))
  return (
    <Measured>
      {({ width }) => {
        // Asks whether the title keeps to its intended breaks at this width and text scale. If a
        // part would wrap, or there is no style to measure with, the limit becomes 3 lines with an
        // ellipsis. A two-part title that fits is held to 2.
        const fits =
          measured && !measureText(title, measured, { maxWidth: width, maxLines: lines, scale }).exceeded
        return (
          <SerifHeadingText
            headingType="heading2"
            textStyle={{ fontSize: titleSize }}
            maxTextLines={fits ? lines : 3}
            overflowType="ellipsis"
            automationId="album_title"
          >
            {title}
          </SerifHeadingText>
        )
      }}
    </Measured>
  )
}

/**
 * Has no text of its own, so the label is what a screen reader announces. The tap reaches onMore
 * with the album that the play section has found.
 */
const MoreButton = ({ onTap }: { onTap: () => void }) => (
  <PrimaryOutlinedIconButton
    sizeCategory="large"
    automationId="album_play_now_more"
    accessibilityLabel={useS().more}
    onTap={onTap}
  >
    <Icon name="more" size={24} />
  </PrimaryOutlinedIconButton>
)
