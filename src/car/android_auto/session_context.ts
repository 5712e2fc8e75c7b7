import { clock } from '#common/clock.ts'
import { CarConnection } from '#src/connectivity/car/car_connection.ts'
import { localDiskLogLevel } from '#src/logging/logging_category.ts'
import type { TextEntry } from '#src/support/support_archive.ts'
import { SupportLogs } from '#src/support/support_logs.ts'

/** In which situation the phone is, for those who look for the cause of a trouble in the car. */
export async function readAaSessionContext(time: number = clock.now()): Promise<string> {
  const facts = {
    captured_at: new Date(time).toISOString(),
    car_connected: await new CarConnection().isConnected(),
    recording_level: localDiskLogLevel()?.name ?? 'off',
    push_upload_enabled: SupportLogs.isRemoteUploadEnabled,
  }
  return Object.entries(facts)
    .map(([name, value]) => `${name}: ${value}`)
    .join('\n')
}

/** What goes along when the user sends the logs because of the car. */
export const aaReportTextEntries = async (): Promise<readonly TextEntry[]> => [
  { name: 'aa_session_context.txt', contents: await readAaSessionContext() },
]
