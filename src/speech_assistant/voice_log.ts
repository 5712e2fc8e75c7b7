import { Loggers } from '#src/logging/logging_category.ts'

/** The assistant's lines in the log. */
export const voiceLog = {
  finer: (text: string) => Loggers.speechAssistant.finer(`voice ${text}`),
  fine: (text: string) => Loggers.speechAssistant.fine(`voice ${text}`),
  info: (text: string) => Loggers.speechAssistant.info(`voice ${text}`),
  warning: (text: string, error?: unknown) => Loggers.speechAssistant.warning(`voice ${text}`, error),
  severe: (text: string, error?: unknown) => Loggers.speechAssistant.severe(`voice ${text}`, error),
}
