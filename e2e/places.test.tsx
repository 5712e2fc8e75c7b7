/*
 * Compares what the view tree reports about the places of its views with a pile built to hold each
 * case: cut, scrolled away, transparent, covered and free. The test turns the reported places into
 * words, asks who gets a touch beside a small control, and then opens a dialog to see the words
 * change.
 */
import { expect, test } from 'vitest'
import { settleRoutes } from '#src/automation/route_transitions.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { fill } from '#toolkit/views/style.ts'
import { TouchTarget } from '#toolkit/views/touch_area.ts'
import { GalleryVisit } from './gallery_visit.ts'

/**
 * The expected words follow from this size. In the scroller, 60 high, the rows span 0 to 40, 40 to
 * 80 and 80 to 120: the first is whole, the second loses 20 and the third is out of sight. Further
 * down, 'above' starts at 40 and hides all of 'beneath', which starts at 50, but leaves the left
 * 40 of 'half_beneath' free.
 */
const size = { width: 100, height: 40 }

function Pile() {
  const context = useViewContext()
  const open = () => void showDialog(context, () => <View testID="dialog" style={size} />)
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <View testID="behind" pointerEvents="none" style={[fill, { backgroundColor: '#eee' }]} />
      <ScrollView testID="scroller" style={{ height: 60, flex: 0 }}>
        <View testID="whole" style={size} />
        <View testID="half" style={size} />
        <View testID="beyond" style={size} />
      </ScrollView>
      <View style={{ opacity: 0 }}>
        <View testID="transparent" style={size} />
      </View>
      <View style={size}>
        <Pressable testID="half_beneath" style={size} onPress={() => {}} />
        <Pressable testID="beneath" style={[fill, { left: 50 }]} onPress={() => {}} />
        <Pressable testID="above" style={[fill, { left: 40 }]} onPress={() => {}} />
      </View>
      <Text>
        On the first line, at its end,{' '}
        <Text testID="link" onPress={() => {}}>
          {'a\nb'}
        </Text>
      </Text>
      <TouchTarget testID="target">
        <Pressable testID="small" style={{ width: 8, height: 8 }} onPress={open} />
      </TouchTarget>
    </View>
  )
}

const visit = new GalleryVisit([{ name: 'pile', render: () => <NavigatorView home={<Pile />} /> }])

/** In a word, as a person would say it. */
async function look(): Promise<Record<string, string>> {
  // The pile has no 'gallery_back', so it is left out of the comparison.
  const named = [...visit.tree.root.descendants()].filter(
    ({ props }) => props.testID && props.testID !== 'gallery_back',
  )
  const places = await visit.tree.places(named)
  // The order counts: a view without a seen part is 'away' before anything else is asked, and
  // 'cut' is left for views that are neither hidden nor covered. Only heights are compared, so a
  // view cut at its side would still be 'there'.
  const words = places.map(place => {
    if (!place?.seen) return 'away'
    if (place.isHidden) return 'hidden'
    if (place.isCovered) return 'covered'
    return place.seen.height < place.box.height ? 'cut' : 'there'
  })
  return Object.fromEntries(named.map(({ props }, index) => [String(props.testID), words[index]!]))
}

test('the phone knows what is seen of its views, and who gets the touches', async () => {
  await visit.open('pile')
  await visit.id('small').waitFor()
  const seen = {
    behind: 'there',
    scroller: 'there',
    whole: 'there',
    half: 'cut',
    beyond: 'away',
    transparent: 'hidden',
    half_beneath: 'there',
    beneath: 'covered',
    above: 'there',
    link: 'there',
    target: 'there',
    small: 'there',
  }
  expect(await look()).toEqual(seen)

  // The target is as wide as the window, and the control stands in its middle.
  const { x, y, width, height } = await visit.boxOf('target')
  // The control is 8 wide and ends 4 from the middle, so this point lies 11 beyond its edge. It
  // can get the touch only through the target around it.
  const touched = await visit.tree.touchedAt({ x: x + width / 2 + 15, y: y + height / 2 })
  expect(touched?.props.testID).toBe('small')

  await visit.id('small').click()
  await visit.id('dialog').waitFor()
  await settleRoutes(visit.tree.root)
  const { behind, whole, above, dialog } = await look()
  expect([behind, whole, above, dialog]).toEqual(['covered', 'covered', 'covered', 'there'])
})
