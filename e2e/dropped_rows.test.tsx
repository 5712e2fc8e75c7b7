/*
 * A small reorderable list is dragged with a real mouse, and its callbacks write what happened
 * into a variable of the test. The component also hands its state setter out, so the test can
 * change the rows at the very moment of the drop.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { Pressable, Text } from '#toolkit/views/basic.ts'
import { ReorderArea, ReorderHandle, ReorderItem } from '#toolkit/views/reorder.tsx'
import { GalleryVisit } from './gallery_visit.ts'

let moves: string[]
let showRows: (rows: string) => void

function Rows() {
  const [rows, setRows] = useState('abcd')
  showRows = setRows
  const order = [...rows]
  return (
    <ReorderArea order={order} onReorder={(from, to) => moves.push(`${order[from]} before ${order[to]}`)}>
      {order.map((name, index) => (
        <ReorderItem key={name} name={name} index={index}>
          <Pressable style={{ height: 60 }} onLongPress={() => moves.push('long press')}>
            <ReorderHandle testID={name}>
              <Text>{name}</Text>
            </ReorderHandle>
          </Pressable>
        </ReorderItem>
      ))}
    </ReorderArea>
  )
}

const visit = new GalleryVisit([{ name: 'rows', render: () => <Rows /> }])

test('a dropped row is the one that moves, however long it was held and whatever came into the list', async () => {
  moves = []
  await visit.open('rows')
  const { mouse } = visit.page
  const { x, y } = await visit.boxOf('a')
  await mouse.move(x + 2, y + 2)
  await mouse.down()
  // Long enough for a long press to be noticed, which would add an entry to the moves and fail the
  // comparison.
  await visit.page.waitForTimeout(700)
  // Rows are 60 high, so 62 down takes a just past b.
  await mouse.move(x + 2, y + 62, { steps: 5 })
  // The page looks where the row is once a frame.
  await visit.page.evaluate(
    () => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))),
  )
  await mouse.up()
  // Now a is at 1 and c at 3. The old places 0 and 2, looked up in the new order, would give "x
  // before b".
  showRows('xabcd')
  await expect.poll(() => moves).toEqual(['a before c'])
})
