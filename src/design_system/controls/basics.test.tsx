import { expect, test, vi } from 'vitest'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { AutomationIdAnchor, derivedAutomationId, derivedMenuItemAutomationId } from './automation_id.tsx'
import { ShowHideContentDebugInfo, showHideContentManager } from './show_hide_content.tsx'

test('automation ids are derived from that of the view around', () => {
  expect([undefined, '', 'row'].map(parent => derivedAutomationId(parent, 'title'))).toEqual([
    undefined,
    undefined,
    'row_title',
  ])
  const keys = {
    'menu.addToQueue': 'm_add_to_queue',
    HTMLParser: 'm_htmlparser',
    track2Name: 'm_track2_name',
  }
  for (const [key, id] of Object.entries({ ...keys, '-': 'm__' }))
    expect(derivedMenuItemAutomationId('m', key)).toBe(id)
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
