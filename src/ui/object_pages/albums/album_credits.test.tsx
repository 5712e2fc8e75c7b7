/*
 * Checks that long lists of credits stay cheap to show. A thousand singers are credited in two
 * lists at once, and the number built is counted from the text on the screen, before and after one
 * list is expanded.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { AlbumCredits } from './album_credits.tsx'

givenTestApp()

test('the credits of a whole choir are built as somebody comes near them', async () => {
  const core = new SampleCore()
  await core.objects.storeObject('album', albumMetadata('mass'))
  const singers = await Promise.all(
    Array.from({ length: 1000 }, async (_, index) => {
      // The id is also the name, so each singer on the screen brings the word "singer" into its
      // text, which is what gets counted.
      const artistId = `singer ${index}`
      await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId, name: artistId }))
      return { artistId, roles: [{ name: 'Choir' }] }
    }),
  )
  const credits = { creditedOn: singers, alsoPerformsOn: singers, composers: [], production: [] }
  const { screen } = mountControl(
    <SampleCoreScope core={core}>
      <NavigatorView
        home={
          <ScrollView>
            <AlbumCredits albumId="mass" credits={credits as never} />
          </ScrollView>
        }
      />
    </SampleCoreScope>,
  )
  await settle()
  // Without a match the result is null and reading its length throws, so a page without singers
  // fails the test too.
  const built = () => screen.text.match(/singer/g)!.length
  expect(built()).toBeLessThan(100)
  const [list] = screen.all(({ props }) => 'onLayout' in props)
  // The layout is reported by hand, with a width of 300 and a height of 1000, before the list is
  // expanded.
  await screen.fire(list!, 'onLayout', { x: 0, y: 0, width: 300, height: 1000 })
  await screen.tap('Show more')
  expect(built()).toBeLessThan(100)
})
