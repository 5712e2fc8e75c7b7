/*
 * Four small pages are driven by keys alone, and after the presses the tests ask the document
 * which element has the focus. Where elements have text, the check also demands that nothing
 * covers them, since a focus behind a bar is of no use. Where they have none, the test id tells
 * them apart. Most checks poll, because scrolling and rendering go on after a key press.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { TextInput } from '#toolkit/views/text_input.tsx'
import { GalleryVisit } from './gallery_visit.ts'

/** As most pages of the application: a list, of which a bar covers the end. */
function Page() {
  // The numbers stay with their rows when others are taken out, so a row's text tells which one it
  // is, while its height follows its present place.
  const [rows, setRows] = useState(() => Array.from({ length: 100 }, (_, index) => index))
  return (
    <View style={{ flex: 1 }}>
      <ScrollView style={{ flex: 1 }} contentContainerStyle={{ paddingBottom: 100 }}>
        <LazyList
          count={rows.length}
          render={index => (
            <Pressable
              key={rows[index]}
              testID="row"
              style={{ height: index % 3 === 0 ? 40 : 110 }}
              onPress={() => setRows(rows.toSpliced(index, 1))}
            >
              <Text>{rows[index]}</Text>
            </Pressable>
          )}
        />
      </ScrollView>
      <View
        style={{ position: 'absolute', bottom: 0, start: 0, end: 0, height: 80, backgroundColor: '#aaa' }}
      >
        <Pressable testID="bar" style={{ height: 50 }} onPress={() => {}}>
          <Text>bar</Text>
        </Pressable>
      </View>
    </View>
  )
}

/**
 * A card takes 85% of the width, so the next one is partly in sight.
 */
const Cards = () => (
  <Pager
    count={6}
    pageFraction={0.85}
    style={{ height: 200 }}
    render={page => (
      <Pressable testID={`card_${page}`} style={{ flex: 1, marginEnd: 16 }} onPress={() => {}}>
        <Text>{page}</Text>
      </Pressable>
    )}
  />
)

const Form = () => (
  <View>
    <Pressable testID="above" style={{ height: 40 }} onPress={() => {}} />
    <TextInput testID="field" style={{ height: 40 }} />
    <Pressable testID="below" style={{ height: 40 }} onPress={() => {}} />
  </View>
)

/** A menu over a page that changes meanwhile. */
function Menu() {
  const [isOpen, setIsOpen] = useState(false)
  // Part of the buttons' keys: a higher version makes React remove both and mount new ones, so the
  // element that opened the menu is no longer in the document.
  const [version, setVersion] = useState(0)
  const button = (testID: string, onPress: () => void) => (
    <Pressable key={`${testID} ${version}`} testID={testID} style={{ height: 40 }} onPress={onPress} />
  )
  return (
    <View style={{ flex: 1 }}>
      <ScrollView style={{ flex: 1 }}>
        {button('other', () => {})}
        {button('open', () => setIsOpen(true))}
      </ScrollView>
      {isOpen && (
        <View>
          <Pressable testID="renew" style={{ height: 40 }} onPress={() => setVersion(version + 1)} />
          <Pressable testID="close" style={{ height: 40 }} onPress={() => setIsOpen(false)} />
        </View>
      )}
    </View>
  )
}

const visit = new GalleryVisit([
  { name: 'page', render: () => <Page /> },
  { name: 'cards', render: () => <Cards /> },
  { name: 'form', render: () => <Form /> },
  { name: 'menu', render: () => <Menu /> },
])
const { open, id } = visit

/** What has the focus, unless something else is seen in its place. */
const seenFocus = () =>
  visit.page.evaluate(() => {
    const focused = document.activeElement!
    const { x, y, width, height } = focused.getBoundingClientRect()
    // Looks one pixel inside the upper and the lower edge, in the middle of the width. A row 110
    // high at 600 is tried at 601 and 709, so a bar that starts at 690 makes it hidden. Outside
    // the window no element is found, which counts as hidden too.
    const isSeen = [1, height - 1].every(edge => {
      const top = document.elementFromPoint(x + width / 2, y + edge)
      return focused.contains(top)
    })
    return isSeen ? focused.textContent : `${focused.textContent}, hidden`
  })

test('the arrow keys go through a list that is longer than the screen, row by row', async () => {
  await open('page')
  await id('row').first().focus()
  // Rows 0 to 20 are 7 × 40 + 14 × 110 = 1820 pixels high together, so the list has to scroll
  // along.
  for (let row = 1; row <= 20; row++) {
    await visit.page.keyboard.press('ArrowDown')
    await expect.poll(seenFocus).toBe(String(row))
  }
})

test('who goes on from card to card while these still move sees where the focus is', async () => {
  await open('cards')
  await id('card_0').focus()
  for (let card = 1; card <= 4; card++) {
    // Waits only until the card exists, not until the pager rests, so that Tab is pressed during
    // the movement.
    await id(`card_${card}`).waitFor({ state: 'attached' })
    await visit.page.keyboard.press('Tab')
  }
  await expect.poll(seenFocus).toBe('4')
})

test('who takes rows out by a key goes on with the next one', async () => {
  await open('page')
  // The key is pressed on row 1 and leads to row 2. Enter takes that out and 3 has the focus, then
  // 3 goes and it is 4.
  await id('row').nth(1).press('ArrowDown')
  await visit.page.keyboard.press('Enter')
  await expect.poll(seenFocus).toBe('3')
  await visit.page.keyboard.press('Enter')
  await expect.poll(seenFocus).toBe('4')
})

/**
 * For elements without text, which the function above couldn't tell apart.
 */
const focused = () => visit.page.evaluate(() => (document.activeElement as HTMLElement).dataset.testid)

test('who closes a menu goes on at its button, also when that has been made anew', async () => {
  await open('menu')
  await id('other').press('ArrowDown')
  await visit.page.keyboard.press('Enter')
  await id('renew').waitFor()
  // Renewing the buttons must leave the focus in the menu, as the next arrow has to lead from
  // there to "close".
  for (const item of ['renew', 'close']) {
    await visit.page.keyboard.press('ArrowDown')
    expect(await focused()).toBe(item)
    await visit.page.keyboard.press('Enter')
  }
  await expect.poll(focused).toBe('open')
})

test('the arrow keys go on from a field, up and down, and through its text to the sides', async () => {
  await open('form')
  await id('above').press('ArrowDown')
  await visit.page.keyboard.type('oe')
  // This arrow has to move the cursor between o and e. If it left the field, the n wouldn't make
  // "one" of them.
  await visit.page.keyboard.press('ArrowLeft')
  await visit.page.keyboard.type('n')
  expect(await id('field').inputValue()).toBe('one')
  await visit.page.keyboard.press('ArrowDown')
  expect(await focused()).toBe('below')
})
