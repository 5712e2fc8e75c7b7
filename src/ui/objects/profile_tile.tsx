/*
 * Draws a listener's round tile and selects that profile on a tap. ProfileTile settles the size,
 * Tile adds the caption and the tap, and ProfileImage draws the circle: the picture, or a coloured
 * initial where there is none to show.
 */
import { firstLetter } from '#common/unicode.ts'
import type { Core } from '#src/core/core.ts'
import type { Profile } from '#src/database/profile.ts'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { GenericItemTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { Loggers } from '#src/logging/logging_category.ts'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { fill } from '#toolkit/views/style.ts'

/**
 * Also the fallback where the measured room has no limit.
 */
const usualSize = 106

export interface ProfileTileProps {
  profile: Profile
  core: Core
  /** As large as there is room for, where that has a limit. */
  fillWidth?: boolean
  selected?: boolean
  /** After the profile has been selected, or refused. */
  onTap?: () => void
}

/** One of those who listen to the server's music. A tap selects them. */
export function ProfileTile({ fillWidth = false, ...props }: ProfileTileProps) {
  // Measures only when asked to fill. A measured width of 140 gives a tile of 140; an infinite one
  // can't be drawn and gives 106.
  if (!fillWidth) return <Tile {...props} size={usualSize} />
  return (
    <Measured>
      {({ width }) => <Tile {...props} size={Number.isFinite(width) ? width : usualSize} />}
    </Measured>
  )
}

function Tile({
  profile,
  core,
  selected = false,
  onTap,
  size,
}: Omit<ProfileTileProps, 'fillWidth'> & { size: number }) {
  // Selecting goes by profileId; id appears only in the log point's description.
  const { id, profileId, name } = profile
  // The order matters: onTap may lead elsewhere, so the profile manager is told first.
  const select = () => {
    Loggers.userInput.info(`Selected profile ${profileId}`)
    core.profileManager.selectProfile(profileId)
    onTap?.()
  }
  return (
    <UiLogPoint itemDescription={`Profile selection tile (ID: ${id}, name: ${name})`}>
      <GenericItemTile
        automationId="profile_tile"
        width={size}
        height={size}
        highlightOverlayShape={{ borderRadius: '50%' }}
        image={<ProfileImage profile={profile} core={core} selected={selected} size={size} />}
        caption={
          <BodyText
            bodyTextType="bodyText2"
            highlightValue={selected}
            colorId={colorIds.sectionTitle}
            alignment="center"
            wrapText={false}
            overflowType="ellipsis"
          >
            {name}
          </BodyText>
        }
        onTap={select}
      />
    </UiLogPoint>
  )
}

/**
 * Position decides who gets which colour. Reordering the list or changing its length recolours
 * existing profiles.
 */
const initialColors = [
  ...['#009293', '#a86464', '#b767ff', '#6ab5ff', '#ff6ab7'],
  ...['#006ade', '#74ac31', '#e05d5d', '#727995', '#5de094'],
]

/** What stands for somebody without a picture. Their name decides the colour, so that it stays the same. */
function initialOf(name: string): { letter: string; color: string } {
  // Lower case makes "Anna" and "anna" agree: "a" is 97, and 97 % 10 picks index 7, '#e05d5d'. An
  // empty name gives NaN, which || turns into 0, so the index stays valid.
  const code = name.toLowerCase().charCodeAt(0) || 0
  return { letter: firstLetter(name).toUpperCase(), color: initialColors[code % initialColors.length]! }
}

/** A circle of this size. */
function ProfileImage({
  profile: { name, imageUri },
  core,
  selected = false,
  size,
}: Pick<ProfileTileProps, 'profile' | 'core' | 'selected'> & { size: number }) {
  const { letter, color } = initialOf(name)
  const ring = useThemeColor(colorIds.action) ?? '#800080'
  // Serves both while the picture loads and after it fails, so a failure doesn't change what is
  // seen.
  const initial = (
    <View style={[fill, { alignItems: 'center', justifyContent: 'center', backgroundColor: color }]}>
      <HeadingText headingType="heading3" colorId={colorIds.white}>
        {letter}
      </HeadingText>
    </View>
  )
  // The outer view clips the square picture to a circle. The ring lies on top of it, so selecting
  // doesn't alter the size, and it lets touches through to the tile.
  return (
    <View style={{ width: size, height: size, borderRadius: '50%', overflow: 'hidden' }}>
      <UriImage
        uri={imageUri}
        core={core}
        placeholder={initial}
        errorContent={initial}
        style={{ width: size, height: size }}
      />
      {selected && (
        <View
          pointerEvents="none"
          style={[fill, { borderRadius: '50%', borderWidth: 4, borderColor: ring }]}
        />
      )}
    </View>
  )
}
