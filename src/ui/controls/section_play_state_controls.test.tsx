/*
 * Mounts the controls with a play button, one toggle and one accessory, taps all three, and
 * compares what the owner heard with which buttons are selected. It then does the same with the
 * row disabled but its light toggles looking enabled.
 */
import { expect, test } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { Text } from '#toolkit/views/basic.ts'
import {
  SectionPlayStateControls,
  type SectionPlayStateControlsProps,
} from './section_play_state_controls.tsx'

test('toggles take the state that their owner answers; accessories and disabled toggles stay as they are', async () => {
  const heard: string[] = []
  const view = (props?: Partial<SectionPlayStateControlsProps>) => (
    <SectionPlayStateControls
      playLabel="Play now"
      onPlay={() => heard.push('play')}
      onToggle={(state, name) => {
        heard.push(`${name} ${state}`)
        // Grants each request, so the toggle takes the state that it asked for.
        return state
      }}
      toggleLogName="FavoriteButton"
      toggleActivatedContent={<Text>loved</Text>}
      toggleDeactivatedContent={<Text>not loved</Text>}
      accessories={[
        {
          automationId: 'menu',
          accessibilityLabel: 'More',
          content: <Text>menu</Text>,
          onPressed: () => heard.push('menu'),
          isActive: false,
        },
      ]}
      automationId="folder_play"
      {...props}
    />
  )
  const { screen, show } = mountControl(view())
  const states = () =>
    ['folder_play_toggle', 'menu'].map(
      id => (screen.byId(id).props.accessibilityState as { selected: boolean }).selected,
    )
  for (const id of ['folder_play_button', 'folder_play_toggle', 'menu']) await screen.tap(id)
  // Splicing also empties the list, so that the later check sees only what was heard after the row
  // was disabled.
  expect(heard.splice(0)).toEqual(['play', 'FavoriteButton activated', 'menu'])
  expect(states()).toEqual([true, false])
  expect(screen.has('loved')).toBe(true)

  // Light toggles are another component, so React mounts them anew and the earlier activated state
  // isn't carried over.
  show(view({ isEnabled: false, useLightButtons: true, togglesLookEnabledWhenDisabled: true }))
  for (const id of ['folder_play_button', 'folder_play_toggle', 'menu']) await screen.tap(id)
  expect(heard).toEqual([])
  expect(states()).toEqual([false, false])
  // The toggle can still be pressed; it is its validator that keeps the tap from the owner.
  expect(screen.byId('folder_play_toggle').props.disabled).toBe(false)
})
