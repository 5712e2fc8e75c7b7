/*
 * Checks how works are put into words: the date made of a start and an end, the two lines of a
 * CompositionRow for each kind of detail, and a work without composers. The tests that render
 * store metadata in a SampleCore first, mount the controls within a theme and that core, and let
 * things settle before they read the screen, since a row finds its work by id.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { CompositionMetadata } from '#src/records/metadata.ts'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { CompositionAttributionTile, compositionDateText } from './composition_attribution_tile.tsx'
import { CompositionRow } from './composition_row.tsx'

givenTestApp()

// The start decides: without it there is no text, even if an end is known. Only years count, so
// two days in 1810 give a single 1810. Two different years come out in ascending order, even when
// the end lies before the start, as with 1808 and 1804.
test.each([
  [undefined, undefined, undefined],
  [undefined, '18080000', undefined],
  ['18100000', undefined, '1810'],
  ['18100304', '18101224', '1810'],
  ['18080000', '18040000', '1804 - 1808'],
])('a work of %s to %s is dated %s', (compositionStartDate, compositionEndDate, text) =>
  expect(compositionDateText({ compositionStartDate, compositionEndDate })).toBe(text),
)

// The dot stands only between two parts that are both there: without a date the names remain
// alone, or an empty text if only the date was asked for.
test.each([
  ['date', '18040000', '1804'],
  ['date', undefined, ''],
  ['dateAndComposer', '18040000', '1804 · X, Y and Z'],
  ['dateAndComposer', undefined, 'X, Y and Z'],
  ['composer', '18040000', 'Composed by X, Y and Z'],
] as const)('with %s and the date %s a row says %j', async (additionalDetailType, date, text) => {
  const core = new SampleCore()
  const composers = ['X', 'Y', 'Z'].map(name => ({ artistId: name, name }))
  const work = { compositionId: 'work', title: 'Sea Wall', composers, compositionStartDate: date }
  // Awaited, so that the work is stored before the row with the same id is mounted.
  await core.objects.storeObject('composition', CompositionMetadata.parse(work))
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <CompositionRow compositionId="work" additionalDetailType={additionalDetailType} automationId="row" />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await settle()
  expect([screen.byId('row_title').text, screen.byId('row_subtitle').text]).toEqual(['Sea Wall', text])
})

// An empty list has to drop the whole phrase in the row and in the tile, not just the names after
// it.
test('a work without composers names none', async () => {
  const core = new SampleCore()
  const work = { compositionId: 'work', title: 'Sea Wall', composers: [] }
  await core.objects.storeObject('composition', CompositionMetadata.parse(work))
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <CompositionRow compositionId="work" additionalDetailType="composer" />
        <CompositionAttributionTile
          composition={core.objects.cached('composition', 'work')}
          facts={undefined}
          isWideScreen={false}
        />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await settle()
  expect([screen.has(/Sea Wall/), screen.has(/Composed by/)]).toEqual([true, false])
})
