/*
 * Checks which picture an image shows while other pictures are still loading. Two gallery pages
 * follow notifiers that live outside them, so a test can change a page while it is mounted. The
 * tests answer the picture requests themselves: some at once, one late and some not at all, which
 * keeps those loads open for as long as the test needs.
 */
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { encodePng } from '#platform/painter/picture.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { GalleryVisit } from './gallery_visit.ts'

const name = new ValueNotifier('first')

/** More than load at once, of which one is to show something else before it has come. */
function Pictures() {
  // Only the fourth source follows the notifier. As the keys are places, the image at place 3
  // stays the same one when its source goes from 'first' to 'second'.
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

const isTurned = new ValueNotifier(false)

/** After the turn there are new pictures, and the one that was there before. */
function Turning() {
  // The number of names is the key of the View, 1 before the turn and 5 after it. So the whole
  // View is made anew, and 'seen' gets a new image too.
  const names = useValue(isTurned) ? ['held/1', 'held/2', 'held/3', 'held/4', 'seen'] : ['seen']
  const style = { width: 50, height: 50 }
  return (
    <View key={names.length}>
      {names.map(picture => (
        <Image key={picture} testID={picture} source={`pictures/${picture}`} style={style} />
      ))}
    </View>
  )
}

const visit = new GalleryVisit([
  { name: 'pictures', render: () => <Pictures /> },
  { name: 'turning', render: () => <Turning /> },
])

test('a picture that changes while others load shows the new one, also when the old one comes late', async () => {
  const body = Buffer.from(
    await encodePng({ width: 1, height: 1, pixels: new Uint8ClampedArray([9, 9, 9, 255]) }),
  )
  const isAskedFor = Promise.withResolvers<void>()
  const mayCome = Promise.withResolvers<void>()
  await visit.page.route('**/pictures/**', async route => {
    // A route that is neither answered nor continued leaves its request pending.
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
  // The answer for 'first' is let go only now, when the image has had 100 ms to turn to 'second'.
  mayCome.resolve()
  const shown = () => visit.id('picture_3').evaluate(image => (image as HTMLImageElement).src)
  await expect.poll(shown).toMatch(/second$/)
  await visit.page.unrouteAll()
})

test('a picture that was just there is shown at once, however many new ones are on their way', async () => {
  const pixels = new Uint8ClampedArray([9, 9, 9, 255])
  const body = Buffer.from(await encodePng({ width: 1, height: 1, pixels }))
  await visit.page.route('**/pictures/**', async route => {
    if (route.request().url().endsWith('seen')) await route.fulfill({ body, contentType: 'image/png' })
  })
  await visit.open('turning')
  isTurned.value = false
  // The encoded picture is one pixel wide, while an image that has not loaded has a natural width
  // of 0.
  const isSeen = () => visit.id('seen').evaluate(image => (image as HTMLImageElement).naturalWidth === 1)
  await expect.poll(isSeen).toBe(true)
  isTurned.value = true
  await visit.id('held/1').waitFor({ state: 'attached' })
  // Read once and without a poll: the four held pictures never come, so 'seen' must not have to
  // wait for them.
  expect(await visit.id('seen').getAttribute('src')).toBe('pictures/seen')
  await visit.page.unrouteAll()
})
