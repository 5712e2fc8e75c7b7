/*
 * Holds the codec to its own round trip and to the format of the flatbuffers library, in both
 * directions: the library's ByteBuffer reads what the codec wrote, and the codec reads what the
 * library's Builder made.
 */
import { Builder, ByteBuffer } from 'flatbuffers'
import { expect, test } from 'vitest'
import { RecordCodec } from './record_codec.ts'
import { albumEntity } from './testing/library_model.ts'

const codec = new RecordCodec(albumEntity)

test.each([
  [[1, 'a1', 'Ännchen von Tharau 🎶', -1, true, -5_000_000_000, ['Folk', '', 'Lied'], '{}', 2 ** 53 - 1]],
  [[0, '', undefined, 0, false, undefined, [], undefined, 0]],
  [
    [
      -(2 ** 53) + 1,
      'x'.repeat(200_000),
      'ä'.repeat(200_000),
      2 ** 32,
      undefined,
      -1,
      undefined,
      '',
      2 ** 31,
    ],
  ],
])('values come back as they were, with none kept apart from defaults', values => {
  expect(codec.read(codec.write(values))).toEqual(values)
})

test('a record is a standard table', () => {
  const buffer = new ByteBuffer(
    codec.write([7, 'a1', '', undefined, true, undefined, ['Folk'], undefined, 0]),
  )
  const table = buffer.readInt32(0)
  // Gives the place of a value from the start of the table, or 0 if it is absent; id 1 is looked
  // up at byte 4 of the directory, just after its two sizes.
  const slot = (id: number) => buffer.__offset(table, 2 + 2 * id)
  const slots = (buffer.readInt16(table - buffer.readInt32(table)) - 4) / 2
  expect(slots).toBe(albumEntity.lastProperty.id + 1)
  expect(buffer.readInt64(table + slot(1))).toBe(7n)
  expect(buffer.__string(table + slot(2))).toBe('a1')
  expect(buffer.__string(table + slot(3))).toBe('')
  // Ids 4, 7 and 9 were written as undefined, and id 6 belongs to no property of the model.
  expect([4, 6, 7, 9].map(slot)).toEqual([0, 0, 0, 0])
  expect(buffer.readInt8(table + slot(5))).toBe(1)
  expect(buffer.__string(buffer.__vector(table + slot(8)))).toBe('Folk')
})

test('reads a record that another builder made, with fewer and with unknown slots', () => {
  const builder = new Builder()
  const title = builder.createString('Löwenherz')
  const unknown = builder.createString('gone')
  builder.startObject(6)
  builder.addFieldInt64(0, -3n, 0n)
  builder.addFieldOffset(2, title, 0)
  // Slot 5 is that of id 6, which the model lacks, so its text must not turn up among the values.
  builder.addFieldOffset(5, unknown, 0)
  builder.finish(builder.endObject())
  expect(codec.read(builder.asUint8Array())).toEqual([
    -3,
    undefined,
    'Löwenherz',
    ...Array(6).fill(undefined),
  ])
})
