/*
 * Shows the kept log day by day and slice by slice, and puts the chosen slice on the clipboard.
 * One LogBrowser per mounted view holds the choice, the records and the last failure. The controls
 * change these through selectDay, selectSlice and scan, and the browser's notifications render the
 * view again. Copying scans first, so the text comes from the files as they are then.
 */
import { useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryBasicSlider } from '#src/design_system/controls/inputs/basic_slider.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { SupportLogs } from '#src/support/support_logs.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { copyText, useDeeds, useWork } from '../deeds.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { usePolled } from '../read_out.tsx'
import { LogBrowser } from './log_browser.ts'
import type { LogDay } from './log_day.ts'
import { bytesText, copiedLog, countText, dayLabel, runsPastMidnight, spanText } from './log_texts.ts'
import { RecordingSettings } from './recording_settings.tsx'

/** Has the log kept in files, and copies parts of them. */
export function LogsInfo() {
  // Made in the initializer, as a new browser on each render would lose the choice and the
  // records.
  const [browser] = useState(() => new LogBrowser(SupportLogs.logDirectory))
  useListenable(browser)
  useEffect(() => () => browser.dispose(), [browser])
  // Reduced to a yes or no, so that going from starting to on does not scan again; the effect
  // below runs on mount and when this flips.
  const isRecording = usePolled(() => SupportLogs.recording !== 'off')
  // biome-ignore lint/correctness/useExhaustiveDependencies: there are others when recording has begun or ended
  useEffect(() => unawaited(browser.scan(), 'listing the log'), [browser, isRecording])
  const alert = useThemeColor(colorIds.alert)
  // A failed scan leaves the earlier days in place. That is why the day is hidden by the failure
  // and not by missing days.
  const { days, day, failure } = browser
  return (
    <View style={{ gap: 8 }}>
      <RecordingSettings />
      {!days && !failure && <Text>Indexing log files…</Text>}
      {days && !day && <Text>No log files on disk yet.</Text>}
      {Boolean(failure) && (
        <Text style={{ color: alert }}>{`Could not index the log files: ${failure}`}</Text>
      )}
      {day && !failure && <Day day={day} browser={browser} />}
      <Actions browser={browser} />
    </View>
  )
}

const titleOf = (day: LogDay) => `${dayLabel(day)} · ${countText(day.sliceCount, 'slice')}`

function Day({ day, browser }: { day: LogDay; browser: LogBrowser }) {
  // The records belong to the chosen slice, while the counts of files and the size below cover all
  // days.
  const { days = [], records, slice } = browser
  const files = days.flatMap(({ files }) => files)
  const size = bytesText(days.reduce((sum, { totalBytes }) => sum + totalBytes, 0))
  // Index of the last slice. With a single slice it is 0: the slider then still gets a range from
  // 0 to 1, but is disabled. Up to 41 slices it moves in whole steps; beyond that it has no set
  // step.
  const last = day.sliceCount - 1
  return (
    <>
      <PrimaryPopUpMenuButton
        menuItems={days.toReversed().map(day => ({ identifier: day.key, title: titleOf(day) }))}
        face={<BodyText bodyTextType="bodyText3">{titleOf(day)}</BodyText>}
        selectedItemIdentifier={day.key}
        choiceHandler={key => {
          // A chosen day opens at its first slice, the oldest records, unlike the first scan,
          // which opens the newest day at its end.
          unawaited(browser.selectDay(key), 'reading a day of the log')
          return key
        }}
        automationId="dev_panel_log_day"
      />
      <Text>{`slice ${slice + 1} / ${day.sliceCount} · ${spanText(records)}`}</Text>
      <PrimaryBasicSlider
        accessibilityLabel="Slice of the log"
        minValue={0}
        maxValue={Math.max(last, 1)}
        minimumIncrement={last <= 40 ? 1 : undefined}
        initialValue={slice}
        enabledState={last > 0 ? 'enabled' : 'disabled'}
        valueChangeHandler={value => {
          // Slices are whole numbers, but without a set step the slider may give a fraction: 57.6
          // reads slice 57.6 rounded, which is index 58 and shown as 59.
          unawaited(browser.selectSlice(Math.round(value)), 'reading a slice of the log')
          return Math.round(value)
        }}
        automationId="dev_panel_log_slice"
        style={{ marginVertical: -12 }}
      />
      {runsPastMidnight(day, records) && (
        <Text>
          {`filed under ${dayLabel(day)} — these records run past midnight, so the next day starts after them`}
        </Text>
      )}
      <Text>{`${countText(days.length, 'day')} · ${countText(files.length, 'file')} · ${size} on disk`}</Text>
    </>
  )
}

function Actions({ browser }: { browser: LogBrowser }) {
  const act = useDeeds()
  const copy = async () => {
    // The flush has to come before the scan: the scan fixes the size of each file, and nothing
    // written behind that size is read.
    await SupportLogs.flush()
    await browser.scan()
    // Taken after the scan, which may replace the day and move the slice. At index 3 of 4 slices,
    // a day that has grown to 6 is copied at index 5, "slice 6 of 6". The scan does not reject
    // when files can't be read, so the failure has to be asked for here.
    const { day, failure, slice } = browser
    if (failure) return `Could not read the log files: ${failure}`
    if (!day) return 'No log files on disk to copy.'
    await copyText(await copiedLog(day, slice))
    return `Copied ${dayLabel(day)} slice ${slice + 1} of ${day.sliceCount}`
  }
  // While this runs both buttons are disabled, so neither a second copy nor a rescan can be
  // started from here.
  const [isCopying, beginToCopy] = useWork('copying the log', () => act('Copy to clipboard', copy))
  return (
    <ButtonRow>
      <PanelButton
        enabledState={browser.day && !isCopying ? 'enabled' : 'disabled'}
        onTap={beginToCopy}
        automationId="dev_panel_copy_logs"
      >
        Copy Logs
      </PanelButton>
      <PanelButton
        enabledState={isCopying ? 'disabled' : 'enabled'}
        onTap={() => unawaited(browser.scan(), 'listing the log')}
      >
        Rescan
      </PanelButton>
    </ButtonRow>
  )
}
