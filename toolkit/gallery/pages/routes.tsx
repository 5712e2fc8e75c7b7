/*
 * Shows what can come after or lie over a page: pushed screens, dialogs, menus, sheets, floating
 * boxes, balloons and messages. Each of the three pages is the home of its own NavigatorView.
 * Views pass their context to the show functions; where an answer is wanted, the contents pop
 * their route with a value, and the awaiting caller writes it into state. The box and the balloon
 * work otherwise: they are objects kept in state, opened and closed through calls on them or their
 * layer.
 */
import { useState } from 'react'
import { useViewContext } from '../../tree/view_context.ts'
import { Balloon } from '../../views/balloon.tsx'
import { Pressable, Text, View } from '../../views/basic.ts'
import { showDialog } from '../../views/dialog.tsx'
import { FloatingEntry, floatingLayerKey } from '../../views/floating.tsx'
import { Menu, showMenu } from '../../views/menu.tsx'
import { MessageHost, messagesKey } from '../../views/message_host.tsx'
import { NavigatorView, Route, useBackGuard } from '../../views/navigator.tsx'
import { PageFrame } from '../../views/page_frame.tsx'
import { ScrollView } from '../../views/scroll_view.tsx'
import { DraggableSheet, showSheet } from '../../views/sheet.tsx'
import type { GalleryPage } from '../gallery.tsx'

function Button({ id, label, onPress }: { id: string; label: string; onPress: () => void }) {
  return (
    <Pressable
      testID={id}
      style={{ padding: 12, borderRadius: 8, backgroundColor: '#8882', alignItems: 'center' }}
      pressedStyle={{ backgroundColor: '#8885' }}
      onPress={onPress}
    >
      <Text>{label}</Text>
    </Pressable>
  )
}

const rows = Array.from({ length: 40 }, (_, index) => `Row ${index + 1}`)

const paper = { backgroundColor: '#fff', color: '#000' } as const

/**
 * Each push builds another Screen with a depth one higher, so the stack can grow without end.
 * Every screen has its own `mayGo` and its own answer, which a push or pop of another screen
 * doesn't touch.
 */
function Screen({ depth }: { depth: number }) {
  const context = useViewContext()
  const [mayGo, setMayGo] = useState(true)
  // The function closes over the `mayGo` of this render, so the guard answers with what the
  // button's label says.
  useBackGuard(() => mayGo)
  return (
    <View ref={context.ref} style={[paper, { flex: 1, padding: 16, gap: 12 }]}>
      <Text accessibilityRole="header" style={{ fontSize: 24 }}>
        Screen {depth}
      </Text>
      <Button
        id="push"
        label="Next screen"
        onPress={() => context.navigator?.push(new Route({ build: () => <Screen depth={depth + 1} /> }))}
      />
      <Button id="pop" label="Back" onPress={() => context.navigator?.pop()} />
      <Button
        id="guard"
        label={mayGo ? 'Going back is allowed' : 'Going back is refused'}
        onPress={() => setMayGo(!mayGo)}
      />
      <Overlays />
    </View>
  )
}

/**
 * The handlers wait for the overlay to close before they set the answer. Popping with 'yes' gives
 * "Answer: yes"; a result of null or undefined, thus no value chosen, becomes 'none'. The
 * context's ref is on the menu's button and not on the outer view, so this context belongs to the
 * button when the menu opens.
 */
function Overlays() {
  const context = useViewContext()
  const [answer, setAnswer] = useState('nothing yet')
  return (
    <View style={{ gap: 12 }}>
      <Text testID="answer">Answer: {answer}</Text>
      <Button
        id="dialog"
        label="Dialog"
        onPress={async () =>
          setAnswer(
            (await showDialog<string>(
              context,
              route => (
                <View style={[paper, { width: 300, padding: 24, gap: 16, borderRadius: 12 }]}>
                  <Text style={{ fontSize: 18 }}>Delete this?</Text>
                  <Button id="yes" label="Yes" onPress={() => route.navigator?.pop('yes')} />
                </View>
              ),
              { label: 'Question' },
            )) ?? 'none',
          )
        }
      />
      <Pressable
        ref={context.ref}
        testID="menu"
        style={{ alignSelf: 'flex-start', padding: 12, borderRadius: 8, backgroundColor: '#8882' }}
        onPress={async () =>
          setAnswer(
            (await showMenu(
              context,
              frame => (
                <Menu
                  frame={frame}
                  entries={[
                    { value: 'name', view: <Text>By name</Text>, testID: 'by_name' },
                    { value: 'date', view: <Text>By date</Text>, testID: 'by_date' },
                    'divider',
                    { value: 'never', view: <Text style={{ opacity: 0.5 }}>Never</Text>, isActive: false },
                  ]}
                  style={[paper, { borderRadius: 8, boxShadow: '0 4px 16px rgba(0,0,0,0.3)' }]}
                />
              ),
              { label: 'Sort' },
            )) ?? 'none',
          )
        }
      >
        <Text>Menu</Text>
      </Pressable>
      <Button id="sheet" label="Sheet" onPress={() => openSheet(context, setAnswer)} />
    </View>
  )
}

/**
 * Also called from within its own contents: "Another" opens a second sheet over the first with the
 * same context and setter. Each call waits for its own sheet, so the answer shown is that of the
 * sheet closed last. Finishing the second with "Done" and then closing the first without a value
 * gives 'done', then 'none'.
 */
async function openSheet(
  context: ReturnType<typeof useViewContext>,
  setAnswer: (answer: string) => void,
): Promise<void> {
  const answer = await showSheet<string>(context, route => (
    <DraggableSheet
      testID="sheet_content"
      first={0.5}
      least={0.3}
      most={0.9}
      style={[paper, { borderTopStartRadius: 16, borderTopEndRadius: 16, padding: 16, gap: 12 }]}
    >
      <Text style={{ fontSize: 18 }}>Drag me</Text>
      <Button id="done" label="Done" onPress={() => route.navigator?.pop('done')} />
      <Button id="second_sheet" label="Another" onPress={() => openSheet(context, setAnswer)} />
      <ScrollView testID="rows" style={{ flex: 1 }}>
        {rows.map(row => (
          <Text key={row} style={{ paddingVertical: 12 }}>
            {row}
          </Text>
        ))}
      </ScrollView>
    </DraggableSheet>
  ))
  setAnswer(answer ?? 'none')
}

/** Stands at the first size that its content asks for, above a strip along the window's lower edge. */
function SizedSheet() {
  // Lives outside the DraggableSheet and is passed in as `first`, so a press inside the sheet
  // changes the size it is asked to stand at: 0.3, then 0.5.
  const [first, setFirst] = useState(0.3)
  return (
    <View style={{ flex: 1 }}>
      <View style={{ flex: 1 }}>
        <DraggableSheet testID="sized" first={first} least={0} most={1} style={[paper, { padding: 16 }]}>
          <Button id="grow" label="Grow" onPress={() => setFirst(first + 0.2)} />
        </DraggableSheet>
      </View>
      <View style={[paper, { height: 34 }]} />
    </View>
  )
}

/**
 * Three ways to size a sheet: by a share that its content changes, by the content's own height of
 * 300, and fixed to the whole height, where `first`, `least` and `most` are all 1. No result is
 * awaited here.
 */
function Sheets() {
  const context = useViewContext()
  return (
    <View style={{ padding: 16, gap: 12 }}>
      <Button
        id="sized_sheet"
        label="Sized by its content"
        onPress={() => showSheet(context, () => <SizedSheet />)}
      />
      <Button
        id="plain_sheet"
        label="As high as its content"
        onPress={() =>
          showSheet(
            context,
            () => (
              <View testID="plain" style={{ padding: 24, height: 300 }}>
                <Text>Drag me down</Text>
              </View>
            ),
            { style: [paper, { borderTopStartRadius: 16, borderTopEndRadius: 16, maxWidth: 480 }] },
          )
        }
      />
      <Button
        id="full_sheet"
        label="Over the whole height"
        onPress={() =>
          showSheet(context, () => (
            <DraggableSheet testID="full" first={1} least={1} most={1} style={[paper, { padding: 24 }]}>
              <Text>Drag me down</Text>
              <ScrollView testID="rows" style={{ flex: 1 }}>
                {rows.map(row => (
                  <Text key={row} style={{ paddingVertical: 12 }}>
                    {row}
                  </Text>
                ))}
              </ScrollView>
            </DraggableSheet>
          ))
        }
      />
    </View>
  )
}

function Floating() {
  const context = useViewContext()
  // The function given to useState runs for the first render, so one entry lasts as long as the
  // view. Its contents name `entry` before the constant is set, which works because it is read
  // only when "Remove" is pressed.
  const [entry] = useState(
    () =>
      new FloatingEntry(() => (
        <View
          testID="floating_box"
          style={[
            paper,
            { position: 'absolute', top: 200, end: 24, padding: 16, boxShadow: '0 2px 12px #0006' },
          ]}
        >
          <Text>I float</Text>
          <Button id="remove_floating" label="Remove" onPress={() => entry.remove()} />
        </View>
      )),
  )
  // Kept in state for the same reason: a balloon made anew on each render would know nothing of
  // the open one, and `isOpen` could not choose between closing and opening.
  const [balloon] = useState(
    () =>
      new Balloon({
        build: () => <Text>This is what the button is for</Text>,
        style: { padding: 12, borderRadius: 4, backgroundColor: '#3451d1', color: '#fff' },
        arrow: { color: '#3451d1', distance: 4 },
      }),
  )
  // An entry that already has a layer is left alone, so a second press on "Float a box" doesn't
  // insert it twice. Where the context has no floating layer or no message host, the press does
  // nothing.
  return (
    <View style={{ padding: 16, gap: 12 }}>
      <Button
        id="float"
        label="Float a box"
        onPress={() => entry.layer || context.read(floatingLayerKey)?.insert(entry)}
      />
      <Button id="message" label="Message" onPress={() => context.read(messagesKey)?.show(message)} />
      <Pressable
        ref={context.ref}
        testID="balloon"
        style={{ alignSelf: 'flex-end', padding: 12, borderRadius: 8, backgroundColor: '#8882' }}
        onPress={() => (balloon.isOpen ? balloon.close() : balloon.open(context))}
      >
        <Text>Balloon</Text>
      </Pressable>
    </View>
  )
}

/**
 * Stands below the component that uses it, but is read only on a press, when the whole module has
 * long been run. Its action is there to be shown and undoes nothing.
 */
const message = { text: 'Two tracks were removed', action: { label: 'Undo', onPress: () => {} } }

/**
 * Floating has to be inside MessageHost, since it looks for the host through its context under
 * messagesKey. The host's bar is given a `bottom` of 60.
 */
const Frame = () => (
  <PageFrame
    style={paper}
    bottomSheet={
      <View style={{ padding: 12, backgroundColor: '#3451d1', color: '#fff' }}>
        <Text>Bottom sheet</Text>
      </View>
    }
    bottomBar={
      <View style={{ padding: 16, backgroundColor: '#8883', alignItems: 'center' }}>
        <Text>Bottom bar</Text>
      </View>
    }
  >
    <MessageHost barStyle={{ bottom: 60 }}>
      <Floating />
    </MessageHost>
  </PageFrame>
)

export const routePages: GalleryPage[] = [
  { name: 'routes', render: () => <NavigatorView home={<Screen depth={1} />} /> },
  { name: 'sheets', render: () => <NavigatorView home={<Sheets />} /> },
  { name: 'floating', render: () => <NavigatorView home={<Frame />} /> },
]
