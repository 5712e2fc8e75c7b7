import type { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { PlainPage } from '#src/ui/app_body/plain_page.tsx'
import type { DailyPickTreatment } from '#src/ui/home/daily_picks/daily_picks_treatment.ts'

export interface DailyPicksPageProps {
  boxes: readonly DailyPicksBox[]
  /** One for each box. */
  treatments: readonly DailyPickTreatment[]
  selectedBox: DailyPicksBox | undefined
  /** For which the albums were picked. */
  date: string | undefined
}

/** All albums of one daily pick. It only says its name yet. */
export const DailyPicksPage = (_: DailyPicksPageProps) => <PlainPage name="Daily Picks" />
