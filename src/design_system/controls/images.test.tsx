/*
 * Checks the picture catalogue against the theme and the disk: a variant's path is worked out, a
 * badge is mounted in a dark theme, and each file that a catalogue entry can lead to must exist.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { type AssetName, assetPath } from '#assets/asset.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { brightnessAwareAsset, TarnImage, TarnImages } from './images.tsx'

test('a picture comes in the variant for the theme, or in the first there is', () => {
  // These variants have no folder for dark screens, so the light one is taken.
  const variant = brightnessAwareAsset('assets/images/logo.png', 'dark', { high: 'light' })
  expect(variant).toBe('assets/images/light/logo.png')
  const screen = mount(
    <TarnTheme type="dark">
      <TarnImage image="signalPathLossless" testID="badge" />
    </TarnTheme>,
  )
  expect(screen.byId('badge').props.source).toMatch(/bitmap\/dark\/signal_path_lossless.png$/)
})

test('all pictures of the catalogue are there', () => {
  // Entries with variants are tried with both biases, so an entry with one folder yields the same
  // path twice; drawings are checked by their plain path.
  const files = Object.values(TarnImages).flatMap(
    ({ source, variants }: { source: AssetName; variants?: object }) =>
      variants
        ? (['dark', 'light'] as const).map(bias => brightnessAwareAsset(source, bias, variants))
        : [source],
  )
  // Comparing the missing paths with an empty list makes a failure name them.
  expect(files.filter(file => !existsSync(assetPath(file)))).toEqual([])
})
