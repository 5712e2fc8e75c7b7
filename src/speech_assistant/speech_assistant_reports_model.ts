import { ChangeNotifier } from '#common/change_notifier.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import {
  SpeechAssistantPlayFromSearchAnalyticsEvent,
  type SpeechAssistantReport,
} from './speech_assistant_report.ts'

const keptReports = 10

interface ReportsCore {
  readonly profileManager: { readonly selectedProfile: { readonly profileId: string } | undefined }
}

/** What was said last and what became of it, for developers. Outlives the `Core`. */
export class SpeechAssistantReportsModel extends ChangeNotifier {
  static readonly instance = new SpeechAssistantReportsModel()

  #reports: readonly SpeechAssistantReport[] = []

  /** Newest first. */
  get reports(): readonly SpeechAssistantReport[] {
    return this.#reports
  }

  get isEmpty(): boolean {
    return this.#reports.length === 0
  }

  addReport(core: ReportsCore, report: SpeechAssistantReport): void {
    const profileId = core.profileManager.selectedProfile?.profileId
    Analytics.report(new SpeechAssistantPlayFromSearchAnalyticsEvent(report, profileId))
    this.#reports = [report, ...this.#reports].slice(0, keptReports)
    this.notifyListeners()
  }
}
