import { snakeCaseOf } from '#common/json_records.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { Plan } from './plan.ts'
import type { VoiceSearchResultType } from './voice_search_result.ts'

/** How a request ended. */
export type ReportAction =
  'playUserPlaylist' | 'resumeCurrent' | 'shuffleLibrary' | 'playSearchResult' | 'returnError' | 'exception'

type Beginning = Pick<SpeechAssistantReport, 'assistantName' | 'requestId' | 'agentData' | 'action'> &
  Partial<Pick<SpeechAssistantReport, 'searchResultCount' | 'resultType'>>

/** What became of something that was said; filled in on the way. */
export class SpeechAssistantReport {
  readonly assistantName: 'siri' | 'android_auto'
  readonly requestId: number
  /** What the assistant sent. */
  readonly agentData: string
  action: ReportAction
  searchResultCount: number | undefined
  /** The first of what was found, a line for each. */
  results: readonly string[] = []
  /** What was taken of it. */
  selected: string | undefined
  plan: Plan | undefined
  resultType: VoiceSearchResultType | undefined

  constructor({ assistantName, requestId, agentData, action, searchResultCount, resultType }: Beginning) {
    this.assistantName = assistantName
    this.requestId = requestId
    this.agentData = agentData
    this.action = action
    this.searchResultCount = searchResultCount
    this.resultType = resultType
  }

  get isSuccess(): boolean {
    return this.action !== 'returnError' && this.action !== 'exception'
  }

  toString(): string {
    const { action, agentData, plan = null, results, searchResultCount, selected } = this
    const lines = [
      `* agent data: ${agentData}`,
      `* plan: ${plan}`,
      ...(searchResultCount === undefined ? [] : [`* results: ${searchResultCount}`]),
      ...(searchResultCount === undefined ? [] : results.map(result => `> ${result}`)),
      ...(selected === undefined ? [] : [`* selected: ${selected}`]),
      `* action: ${action}`,
    ]
    return lines.map(line => `${line}\n`).join('')
  }
}

export class SpeechAssistantPlayFromSearchAnalyticsEvent extends AnalyticsEvent {
  constructor(report: SpeechAssistantReport, profileId: string | undefined) {
    super('tarnmobile.speech_assistant.play_from_search', {
      properties: {
        assistant_name: report.assistantName,
        request_data: report.agentData,
        search_id: `${report.requestId}`,
        profile_id: profileId,
        is_success: report.isSuccess,
        plan: report.plan,
        action: snakeCaseOf(report.action),
        search_result_count: report.searchResultCount,
        selected_item_type: report.resultType,
      },
    })
  }
}
