/*
 * Checks the answer that a person gets for each kind of address, recording state and outcome of
 * the upload. The recording state and the upload are replaced by spies, so nothing is sent.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { reportLastSession } from './car_report_info.tsx'

givenTestApp()
afterEach(() => vi.restoreAllMocks())

/**
 * The spaces around it stand for a careless paste, which must be accepted. The signature must not
 * come back in an answer: the failing case throws an error with the whole address as its message,
 * and the pattern allows only the error's name.
 */
const address = ' https://support.example/slot?signature=x '
const sent = async () => true

test.each<[string, typeof SupportLogs.recording, typeof sent, answer: RegExp]>([
  ['support.example/slot', 'on', sent, /^That is not a support upload URL\.$/],
  ['ftp://support.example', 'on', sent, /^That is not a support upload URL\.$/],
  [address, 'off', sent, /^Recording is off/],
  [address, 'starting', sent, /Try again in a moment\.$/],
  [address, 'on', sent, /^Uploaded/],
  // The files from before the trouble are there.
  [address, 'failed', sent, /^Uploaded/],
  [address, 'on', async () => false, /^Nothing was uploaded/],
  [
    address,
    'on',
    () => Promise.reject(new RangeError(address)),
    /^Could not build the report \(RangeError\)\.$/,
  ],
])('a report to %s while recording is %s', async (to, recording, upload, answer) => {
  vi.spyOn(SupportLogs, 'recording', 'get').mockReturnValue(recording)
  const uploadTo = vi.spyOn(SupportLogs, 'uploadTo').mockImplementation(upload)
  expect(await reportLastSession(to)).toMatch(answer)
  // Addresses and states that are refused never get as far as an upload, so there are no arguments
  // to check.
  if (uploadTo.mock.calls[0])
    expect(uploadTo).toHaveBeenCalledWith(new URL(address), {
      extraTextEntries: [
        { name: 'aa_session_context.txt', contents: expect.stringContaining('car_connected: false') },
      ],
    })
})
