/*
 * Checks three small helpers of the controls: how automation ids are built, how parts of a page
 * are switched off, and how the tablet queue's panel gets its colour. The first and last are
 * mostly plain calls with expected values; the second taps a mounted list and then asks the shared
 * manager.
 */
import { expect, test, vi } from 'vitest'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { AutomationIdAnchor, derivedAutomationId, derivedMenuItemAutomationId } from './automation_id.tsx'
import { ShowHideContentDebugInfo, showHideContentManager } from './show_hide_content.tsx'
import { tabletQueuePlayerPanelColor } from './tracks/tablet_queue_player_panel.tsx'

test('automation ids are derived from that of the view around', () => {
  expect([undefined, '', 'row'].map(parent => derivedAutomationId(parent, 'title'))).toEqual([
    undefined,
    undefined,
    'row_title',
  ])
  // An underscore goes in only where a capital follows a small letter or a digit, so a run of
  // capitals stays one word. A lone "-" becomes "_", which after the joining underscore gives
  // "m__".
  const keys = {
    'menu.addToQueue': 'm_add_to_queue',
    HTMLParser: 'm_htmlparser',
    track2Name: 'm_track2_name',
  }
  for (const [key, id] of Object.entries({ ...keys, '-': 'm__' }))
    expect(derivedMenuItemAutomationId('m', key)).toBe(id)
  // Nothing follows the last dot, so there is no id at all, rather than a bare "m_".
  expect(derivedMenuItemAutomationId('m', 'menu.')).toBeUndefined()

  const screen = mount(
    <AutomationIdAnchor automationId="row_title">
      <Text>Night Ferry</Text>
    </AutomationIdAnchor>,
  )
  expect(screen.byId('row_title').text).toBe('Night Ferry')
})

test('parts of pages can be switched off once a page has asked about them', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  // This has to come first: asking about an id is what makes the shared manager know it.
  expect(showHideContentManager.hasActiveIds).toBe(false)
  expect(showHideContentManager.getIdEnabled('home.stats')).toBe(true)
  expect(showHideContentManager.getIdEnabled('home.continue')).toBe(true)
  const screen = mount(<ShowHideContentDebugInfo />)
  expect(screen.text).toBe('home.continuehome.stats')
  await screen.tap(screen.all(({ props }) => props.accessibilityLabel === 'home.stats')[0]!)
  expect(showHideContentManager.getIdEnabled('home.stats')).toBe(false)
  expect(log.mock.lastCall?.[0]).toContain('\n+ home.continue: on\n- home.stats: off\n')
  log.mockRestore()
})

test('the panel of the tablet queue has a touch of the artwork', () => {
  // The second colour lies over the first with alpha d9, about 0.85. For red, 14 × 0.85 + 200 ×
  // 0.15 is about 42, which is 2a.
  expect(tabletQueuePlayerPanelColor('#c8323c', '#0e131cd9', '#21262e')).toBe('#2a1821')
  expect(tabletQueuePlayerPanelColor('#c8323c', undefined, '#21262e')).toBe('#c8323c')
  expect(tabletQueuePlayerPanelColor(undefined, '#0e131cd9', '#21262e')).toBe('#21262e')
})
