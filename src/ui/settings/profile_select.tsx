/*
 * Draws one tile for each profile and lays the same tiles out in one of two ways: a wrapping row
 * on a wide screen, a grid elsewhere.
 */
import { AdaptiveTileGrid } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { ProfileTile } from '#src/ui/objects/profile_tile.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'

const gap = 24

/** Those who listen to the server's music; a tap selects one of them. */
export function ProfileSelect() {
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const { profileManager } = core
  // The profiles and the selected one are read afresh below on each render, so a change that the
  // manager tells of reaches the tiles.
  useListenable(profileManager)
  const { profiles, selectedProfile } = profileManager
  // The tiles are made before the layout is chosen, since both use them. Only the wrapping row
  // needs a width of its own, because there `fillWidth` has no grid cell to fill.
  const tiles = profiles.map(profile => (
    <View key={profile.profileId} testID="settings_profile_tile" style={isWideScreen && { width: 107 }}>
      <ProfileTile
        profile={profile}
        core={core}
        fillWidth
        selected={profile.profileId === selectedProfile?.profileId}
      />
    </View>
  ))
  if (isWideScreen) return <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap }}>{tiles}</View>
  return (
    <AdaptiveTileGrid
      count={tiles.length}
      render={index => tiles[index]}
      minCrossAxisCount={3}
      maxTileExtent={200}
      mainAxisSpacing={gap}
      crossAxisSpacing={gap}
      childAspectRatio={0.8}
      adaptiveMinExtent={WideScreenLayout.minWideExtent}
    />
  )
}
