import { expect, test, vi } from 'vitest'
import { Analytics } from '#src/analytics/analytics.ts'
import { SpeechAssistantReport } from './speech_assistant_report.ts'
import { SpeechAssistantReportsModel } from './speech_assistant_reports_model.ts'

test('the last ten reports are kept, and each is sent', () => {
  const sent = vi.spyOn(Analytics, 'report').mockReturnValue()
  const model = new SpeechAssistantReportsModel()
  const core = { profileManager: { selectedProfile: { profileId: 'anna' } } }
  for (let requestId = 1; requestId <= 12; requestId++) {
    const report = new SpeechAssistantReport({
      assistantName: 'siri',
      requestId,
      agentData: '{"mediaSearch":{}}',
      action: 'exception',
    })
    if (requestId === 12) {
      report.plan = 'search'
      report.searchResultCount = 1
      report.results = ['artist id:7']
      report.selected = 'artist 7'
      report.resultType = 'artist'
      report.action = 'playSearchResult'
    }
    model.addReport(core, report)
  }

  expect(model.reports.map(({ requestId }) => requestId)).toEqual([12, 11, 10, 9, 8, 7, 6, 5, 4, 3])
  expect(`${model.reports[0]}`).toBe(
    '* agent data: {"mediaSearch":{}}\n* plan: search\n* results: 1\n> artist id:7\n* selected: artist 7\n* action: playSearchResult\n',
  )
  expect(`${model.reports[1]}`).toBe('* agent data: {"mediaSearch":{}}\n* plan: null\n* action: exception\n')
  expect(sent.mock.lastCall?.[0].toJson()).toMatchObject({
    type: 'tarnmobile.speech_assistant.play_from_search',
    properties: {
      'search_id:STRING': '12',
      'profile_id:STRING': 'anna',
      'is_success:BOOLEAN': true,
      'action:STRING': 'play_search_result',
      'search_result_count:INTEGER': 1,
      'selected_item_type:STRING': 'artist',
    },
  })
})
