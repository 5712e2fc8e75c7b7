/*
 * Checks the byte form of what a car shows. Bytes written by hand are read through the kinds,
 * which pins down tags, field order and which fields may be missing; one snapshot then goes
 * through the writer and back through the reader.
 */
import { expect, test } from 'vitest'
import type { Kind } from '../channels/kinds.ts'
import { MessageReader, MessageWriter } from '../channels/message_bytes.ts'
import {
  DriveKind,
  InstalledImageRow,
  InstalledRow,
  InstalledSnapshot,
  type InstalledSnapshot as Snapshot,
} from './carplay_installed.ts'

const [none, yes, no] = [0, 1, 2]
/**
 * Tag 3, then four bytes with the lowest first, so this form only fits values from 0 to 255.
 */
const short = (value: number) => [3, value, 0, 0, 0]

const read = <Value>(kind: Kind<Value>, ...bytes: number[]): Value =>
  kind.read(new MessageReader(Uint8Array.from(bytes)))

test('a car tells what it shows in the bytes of its host, which leaves out what it does not know', () => {
  // Nine fields follow in the record's order: 7, 1, 97 is the text 'a', and 141 with index 2 picks
  // 'explicit'.
  const row = [
    167,
    12,
    9,
    7,
    1,
    97,
    none,
    none,
    yes,
    yes,
    no,
    12,
    2,
    ...short(1),
    none,
    none,
    141,
    ...short(2),
  ]
  expect(read(InstalledRow, ...row)).toMatchObject({
    rowId: 'a',
    indexPath: [1, undefined],
    badge: 'explicit',
  })

  const strip = [169, 12, 6, none, yes, yes, ...short(0)]
  expect(read(InstalledImageRow, ...strip, none, 12, 0)).toMatchObject({
    coversEnabled: undefined,
    covers: [],
  })
  // The second none stands where covers belong, which isn't optional.
  expect(() => read(InstalledImageRow, ...strip, none, none)).toThrow()

  expect(read(DriveKind, 148, ...short(8))).toBe('forceNowPlayingButton')
  // The nine names have the indexes 0 to 8, so 9 names nothing.
  expect(() => read(DriveKind, 148, ...short(9))).toThrow()

  const snapshot: Snapshot = {
    connected: true,
    onScreen: true,
    stack: [{ screenId: 'home', title: 'Home' }],
    screens: [],
    maximumItemCount: 500,
    maximumSectionCount: 100,
    alert: { kind: 'alert', titleVariants: ['Oh'], actions: [{ title: 'Dismiss', style: 'cancel' }] },
  }
  const out = new MessageWriter()
  InstalledSnapshot.write(out, snapshot)
  expect(read(InstalledSnapshot, ...out.result)).toEqual(snapshot)
})
