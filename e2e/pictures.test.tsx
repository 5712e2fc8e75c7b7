import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { encodePng } from '#platform/painter/picture.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { GalleryVisit } from './gallery_visit.ts'

const name = new ValueNotifier('first')

/** More than load at once, of which one is to show something else before it has come. */
function Pictures() {
  const changing = useValue(name)
  const style = { width: 50, height: 50 }
  return (
    <View>
      {['held/1', 'held/2', 'held/3', changing, 'held/4'].map((picture, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same picture with another source
        <Image key={place} testID={`picture_${place}`} source={`pictures/${picture}`} style={style} />
      ))}
    </View>
  )
}

const visit = new GalleryVisit([{ name: 'pictures', render: () => <Pictures /> }])

test('a picture that changes while others load shows the new one, also when the old one comes late', async () => {
  const body = Buffer.from(
    await encodePng({ width: 1, height: 1, pixels: new Uint8ClampedArray([9, 9, 9, 255]) }),
  )
  const isAskedFor = Promise.withResolvers<void>()
  const mayCome = Promise.withResolvers<void>()
  await visit.page.route('**/pictures/**', async route => {
    if (route.request().url().includes('held')) return
    if (route.request().url().endsWith('first')) {
      isAskedFor.resolve()
      await mayCome.promise
    }
    await route.fulfill({ body, contentType: 'image/png' })
  })
  await visit.open('pictures')
  await isAskedFor.promise
  name.value = 'second'
  await visit.page.waitForTimeout(100)
  mayCome.resolve()
  const shown = () => visit.id('picture_3').evaluate(image => (image as HTMLImageElement).src)
  await expect.poll(shown).toMatch(/second$/)
  await visit.page.unrouteAll()
})
