/*
 * Checks which badges are drawn for a track, and in what colour, by mounting them over a sample
 * core. Each case stores a track, reads it back, mounts it and lets things settle before it looks,
 * since whether a track is downloaded is known only from a promise. Icons are drawn as text, so a
 * mark is recognised by the character of its icon code.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { iconCodes } from '#toolkit/text/icon_names.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import type { Style } from '#toolkit/views/style.ts'
import { AlbumBadgeSet, inheritedDownloadStatusKey } from './album_badge_set.tsx'
import { objectKinds } from './object_kinds.tsx'
import { SampleCore, SampleCoreScope } from './testing/sample_core.tsx'

givenTestApp()

// The track's own download goes before its album's: once isDownloaded has resolved to true, the
// request type that the download manager gives for the track decides between the two icons.
test.each([
  ['manual', 'downloadComplete'],
  ['smart', 'smartDownload'],
] as const)('a track of a %s download is marked so, whatever is known of its album', async (by, icon) => {
  const core = new SampleCore()
  const downloadManager = { ...core.downloadManager, requestContextTypeFromTrack: () => by }
  // Replaces the manager on this one core. It has to happen before mounting, as the badges take
  // the manager from the core when they are rendered.
  Object.defineProperty(core, 'downloadManager', { value: downloadManager })
  await core.objects.storeObject('track', trackMetadata('river'))
  const river = (await core.objects.readObject('track', 'river'))!
  Object.defineProperty(river, 'isDownloaded', { value: Promise.resolve(true) })
  const { screen } = mountControl(
    <SampleCoreScope core={core}>
      <AlbumBadgeSet object={river} includedBadgeTypes={badgesIn.playlistLine} />
    </SampleCoreScope>,
  )
  await settle()
  expect(screen.text).toBe(String.fromCodePoint(iconCodes[icon]))
})

// The status comes from the list around the track, and counts only if the track can be downloaded
// at all. So the first row shows the queue mark, while with false the status is dropped and
// nothing is drawn.
test.each([
  ['enqueued', true, iconCodes.downloadQueued],
  ['enqueued', false, undefined],
  ['completed', false, undefined],
] as const)(
  'in a download that is %s, a track that can be on the phone (%s) is marked so',
  async (status, can, icon) => {
    const core = new SampleCore()
    await core.objects.storeObject('track', trackMetadata('river', { isDownloadSupported: can }))
    const river = (await core.objects.readObject('track', 'river'))!
    const { screen } = mountControl(
      <SampleCoreScope core={core}>
        <Inherited of={inheritedDownloadStatusKey} value={status}>
          <AlbumBadgeSet object={river} includedBadgeTypes={badgesIn.playlistLine} />
        </Inherited>
      </SampleCoreScope>,
    )
    await settle()
    expect(screen.text).toBe(icon === undefined ? '' : String.fromCodePoint(icon))
  },
)

test.each([
  ['light', '#2c2c2e'],
  ['dark', '#ffffff'],
] as const)(
  'in the %s theme, the marks on a track’s cover are seen on their ground',
  async (theme, color) => {
    const core = new SampleCore()
    await core.objects.storeObject('track', trackMetadata('river', { hasLyrics: true }))
    const river = (await core.objects.readObject('track', 'river'))!
    // The theme data is light in both rows, so the two colours can only come from the type given
    // to TarnTheme.
    const { screen } = mountControl(
      <TarnTheme type={theme}>
        <MainThemeProvider data={new LightThemeData()}>
          <SampleCoreScope core={core}>
            {objectKinds.track.tile(river, { size: 150, showDateAdded: false })}
          </SampleCoreScope>
        </MainThemeProvider>
      </TarnTheme>,
    )
    await settle()
    const mark = screen.byText(String.fromCodePoint(iconCodes.lyrics))
    expect((flattenStyle(mark.props.style) as Style).color).toBe(color)
  },
)
