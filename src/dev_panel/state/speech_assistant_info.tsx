import { SpeechAssistantReportsModel } from '#src/speech_assistant/speech_assistant_reports_model.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { ReadOut } from '../read_out.tsx'

/** What was said last, and what became of it. */
export function SpeechAssistantDeveloperInfoWidget() {
  const model = SpeechAssistantReportsModel.instance
  useListenable(model)
  return <ReadOut lines={model.reports.map(String).join('---\n\n').trimEnd().split('\n')} />
}
