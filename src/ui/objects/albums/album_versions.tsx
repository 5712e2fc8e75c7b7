/*
 * Shows the editions of an album in sections, one for the library and one for each listed service
 * that has any. `AlbumVersionsSection` sorts the versions into these sections, `VersionList` adds
 * headings, separators and the mark on the current one, and `AlbumVersionTile` looks up the album
 * of each and draws it as an `AlbumRow`. What is said of an edition comes from two places: its
 * name, track count, formats and storage places from the version record, the row and the dynamic
 * range from the album that was looked up. `isTabletLayout` is handed down to the tile, where it
 * decides between one block below the row and columns beside its texts.
 */
import { Fragment, type ReactNode } from 'react'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import { type ContentSource, contentSourceFromName } from '#src/records/content_source.ts'
import type {
  AlbumVersion,
  AlbumVersions,
  ContentLocation,
} from '#src/server_answers/sections/album_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { Navigator } from '#toolkit/views/navigator.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { type AlbumBadgeSetConfig, albumBadgeSetConfigKey } from '../album_badge_set.tsx'
import { ContentSourceIcon } from '../content_source_icon.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { AlbumRow } from './album_row.tsx'

/**
 * `as const` keeps both values as literal types; otherwise they would widen to `string`.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

/** The section says which service they are from. */
const withoutServices: AlbumBadgeSetConfig = {
  excludedBadgeTypes: new Set(['QobuzAlbumBadge', 'TIDALAlbumBadge', 'KKBOXAlbumBadge']),
}

export interface AlbumVersionsSectionProps {
  versions: AlbumVersions
  /** The one whose page it is. */
  currentAlbumId: string
  isTabletLayout: boolean
}

/** Other editions of an album: those in the library, and those that each service has. */
export function AlbumVersionsSection({ versions, ...list }: AlbumVersionsSectionProps) {
  const s = useS()
  const iconColor = useThemeColor(colorIds.primaryText)
  const { libraryGroupVersions: group, libraryOtherVersions: others, streamingVersions } = versions
  // Both lists share one section and its title: 2 in the group and 3 others are announced as 5. At
  // 0 the section is left out, and a single empty list leaves itself out in `VersionList`.
  const count = group.length + others.length
  // The order here is the order on the page, and a version whose sources are none of these appears
  // in no streaming section. The title functions are taken off `s` and called without it, so they
  // must not depend on `this`.
  const services: [ContentSource, (count: number) => string][] = [
    ['tidal', s.xTidalVersions],
    ['qobuz', s.xQobuzVersions],
    ['kkbox', s.xKkboxVersions],
  ]
  // Looks at all the sources of a version, so an edition that two services have is listed under
  // both. The names are converted first, because the records hold them as the server spells them
  // and not as a `ContentSource`.
  const isFrom = (source: ContentSource) => (version: AlbumVersion) =>
    version.contentSources.some(name => contentSourceFromName(name) === source)
  // A group of one gets no heading, as there is nothing to compare it with there; the other
  // versions have theirs whenever there are any.
  return (
    <>
      {count > 0 && (
        <VersionsSection
          title={s.libraryVersions(count)}
          icon={<Icon name="library" style={{ color: iconColor }} />}
        >
          <VersionList {...list} versions={group} heading={group.length > 1 ? s.inThisGroup : undefined} />
          <VersionList {...list} versions={others} heading={s.alsoInYourLibrary} />
        </VersionsSection>
      )}
      {services.map(([source, titleOf]) => {
        const found = streamingVersions.filter(isFrom(source))
        // The comparison matters: `false` draws nothing, whereas a bare length of 0 would itself
        // be handed on as something to draw.
        return (
          found.length > 0 && (
            <VersionsSection
              key={source}
              title={titleOf(found.length)}
              icon={<ContentSourceIcon source={source} size={24} colorId={colorIds.primaryText} />}
            >
              <VersionList {...list} versions={found} />
            </VersionsSection>
          )
        )
      })}
    </>
  )
}

/**
 * The gap separates the lists within a section. A list that returns null takes no part in it, so a
 * lone list has no empty space above or below.
 */
function VersionsSection({ title, icon, children }: { title: string; icon: ReactNode; children: ReactNode }) {
  const padding = usePagePadding()
  return (
    <Section title={title} titleIcon={icon} padding={{ paddingBottom: 32 }} childPadding={padding}>
      <View style={{ gap: 24 }}>{children}</View>
    </Section>
  )
}

interface VersionListProps extends Omit<AlbumVersionsSectionProps, 'versions'> {
  versions: readonly AlbumVersion[]
  heading?: string | undefined
}

function VersionList({ versions, heading, currentAlbumId, isTabletLayout }: VersionListProps) {
  const s = useS()
  // Stands after the hook, since hooks have to run in the same order on every render. It lets
  // callers pass a list without checking it, and keeps a heading from standing over nothing.
  if (versions.length === 0) return null
  // Each version but the first has a separator before it, so 3 versions get 2. The album id is the
  // key, which means that an id must not occur twice in one list.
  return (
    <View>
      {heading && (
        <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText} style={{ marginBottom: 13 }}>
          {inCapitals(heading)}
        </BodyText>
      )}
      <Inherited of={albumBadgeSetConfigKey} value={withoutServices}>
        {versions.map((version, index) => (
          <Fragment key={version.albumId}>
            {index > 0 && <StandardSeparator style={{ marginVertical: 16 }} />}
            {version.albumId === currentAlbumId && (
              <BodyText bodyTextType="bodyText3" colorId={colorIds.alert} style={{ marginBottom: 16 }}>
                {s.currentlyViewing}
              </BodyText>
            )}
            <AlbumVersionTile version={version} isTabletLayout={isTabletLayout} />
          </Fragment>
        ))}
      </Inherited>
    </View>
  )
}

export interface AlbumVersionTileProps {
  version: AlbumVersion
  /** Among the other versions of a disc, where there is less room. */
  isInDrawer?: boolean
  isTabletLayout?: boolean
  /** Before its page opens, and where that does. */
  onTap?: (() => void) | undefined
  navigator?: Navigator | undefined
}

/** One edition of an album: an album row with what is different about it. */
export const AlbumVersionTile = ({
  version,
  isInDrawer = false,
  isTabletLayout = false,
  ...target
}: AlbumVersionTileProps) => (
  <CoreObjectWidget
    type="album"
    objectId={version.albumId}
    builder={album => {
      // Both layouts describe the edition with the same three values, so they are gathered once.
      const parts = { album, version, isInDrawer }
      // `target` is what remains of the props, `onTap` and `navigator`, and goes to the row as it
      // is. In a drawer both switches for the menu are off.
      const options = {
        ...target,
        album,
        automationId: 'album_version_row',
        useContextMenu: !isInDrawer,
        showMenuOnLongPress: !isInDrawer,
      }
      // Without columns the whole description goes below as one additional row. It needs a key
      // because it is passed in an array.
      if (!isTabletLayout)
        return <AlbumRow {...options} additionalRows={[<VersionDescription key="version" {...parts} />]} />
      // The columns are shares of the measured width: at 1000 the texts get 400 and the track
      // count 200, and the formats take what is left. `isCompact` keeps the count and the formats
      // out of the description, where they would otherwise appear a second time.
      return (
        <Measured>
          {({ width }) => (
            <AlbumRow
              {...options}
              detailWidth={0.4 * width}
              rowAlignment="flex-start"
              detailFooter={<VersionDescription {...parts} isCompact />}
              auxiliaryRowItems={
                <>
                  <View style={{ width: 0.2 * width, paddingStart: 16 }}>
                    <TrackCount version={version} alignment="center" />
                  </View>
                  <View style={{ flex: 1, paddingStart: 16 }}>
                    <Formats {...parts} />
                  </View>
                </>
              }
            />
          )}
        </Measured>
      )
    }}
  />
)

interface VersionProps {
  album: Album
  version: AlbumVersion
  /**
   * Leaves out the storage places, the service icons and the dynamic range; the name of the
   * version, the track count and the formats stay.
   */
  isInDrawer: boolean
}

const VersionDescription = ({ isCompact = false, ...props }: VersionProps & { isCompact?: boolean }) => {
  const s = useS()
  const { version, isInDrawer } = props
  // The key of a storage place joins the location and all its folders by line breaks, so the same
  // folder in two locations gets two keys. Places that agree in everything would collide.
  return (
    <View>
      {version.version && (
        <BodyText bodyTextType="bodyText2" highlightValue>
          {version.version}
        </BodyText>
      )}
      {!isCompact && <TrackCount version={version} />}
      {!isCompact && <Formats {...props} />}
      {!isInDrawer && version.contentLocations.length > 0 && (
        <View style={{ marginTop: 12 }}>
          <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
            {s.storageLocation}
          </BodyText>
          {version.contentLocations.map(location => (
            <StorageLocation key={[location.location, ...location.path].join('\n')} {...location} />
          ))}
        </View>
      )}
    </View>
  )
}

function TrackCount({
  version: { trackCount },
  alignment,
}: Pick<VersionProps, 'version'> & { alignment?: 'center' }) {
  const s = useS()
  // Only a missing count leaves the line out; a count of 0 is still written.
  if (trackCount === undefined) return null
  return (
    <BodyText bodyTextType="bodyText2" alignment={alignment}>
      {s.xTracks(trackCount)}
    </BodyText>
  )
}

function Formats({ album, version: { formats, contentSources }, isInDrawer }: VersionProps) {
  // The first source speaks for the whole version: every format below gets the same icon, and none
  // does when the source is 'unknown'.
  const source = contentSourceFromName(contentSources[0])
  // The text of a format is its key, so a version must not name one twice. The dynamic range
  // belongs to the album and not to a format, which is why it comes once, after all of them.
  return (
    <>
      {formats.map(format => (
        <View key={format} style={row}>
          {!isInDrawer && source !== 'unknown' && (
            <View style={{ marginEnd: 6, marginTop: source === 'qobuz' ? 4 : 0 }}>
              <ContentSourceIcon source={source} size={16} colorId={colorIds.primaryText} />
            </View>
          )}
          <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText} style={{ flexShrink: 1 }}>
            {format}
          </BodyText>
        </View>
      ))}
      {!isInDrawer && <DynamicRange album={album} />}
    </>
  )
}

function DynamicRange({ album }: { album: Album }) {
  const s = useS()
  const color = useThemeColor(colorIds.secondaryText)
  // Followed by a selector, as this line needs nothing else of the album's state.
  const range = useStateOf(album, ({ loudnessRange }) => loudnessRange)
  // Only `undefined` counts as not known, so a range of 0 is shown. Others are rounded to whole
  // numbers: 8.6 reads "9".
  if (range === undefined) return null
  return (
    <View style={[row, { flexWrap: 'wrap', gap: 4 }]}>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.primaryText}>
        {s.dynamicRange}
      </BodyText>
      <Icon name="dynamicRange" size={20} style={{ color }} />
      <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
        {`${Math.round(range)}`}
      </BodyText>
    </View>
  )
}

/** "NAS › Music › Tidewater" */
function StorageLocation({ location, path }: ContentLocation) {
  const color = useThemeColor(colorIds.primaryText)
  const look = { bodyTextType: 'bodyText3', colorId: colorIds.primaryText } as const
  // Each arrow shares a view with its folder, so a long path wraps between folders and not between
  // the two. Only the last folder is highlighted: of "Music" and "Tidewater" that is index 1, the
  // length less one. With an empty path the location stands alone.
  return (
    <View style={[row, { flexWrap: 'wrap' }]}>
      <BodyText {...look}>{location}</BodyText>
      {path.map((folder, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a path stays as it is
        <View key={index} style={row}>
          <Icon name="forward" size={16} style={{ color }} />
          <BodyText {...look} highlightValue={index === path.length - 1}>
            {folder}
          </BodyText>
        </View>
      ))}
    </View>
  )
}
