/*
 * Maps the server's names of file formats to the lower-case keys used in the code, and turns a key
 * into the text that people read.
 */
import type * as z from 'zod'
import { renamed } from '#common/json_records.ts'
import { S } from '#src/l10n/s.ts'

/** The formats by which lists of files are counted and filtered. */
export const FileFormat = renamed({
  unknown: 'Unknown',
  flac: 'Flac',
  aac: 'Aac',
  alac: 'Alac',
  mp3: 'Mp3',
  wav: 'Wav',
  ogg: 'Ogg',
  aiff: 'Aiff',
  wma: 'Wma',
  tidal: 'Tidal',
  dsf: 'Dsf',
  dff: 'Dff',
  qobuz: 'Qobuz',
  kkbox: 'KKBox',
})
export type FileFormat = z.infer<typeof FileFormat>

const otherNames: Partial<Record<FileFormat, string>> = { ogg: 'Ogg Vorbis', qobuz: 'Qobuz', kkbox: 'KKBox' }

/**
 * `flac` reads FLAC by upper-casing, while `ogg` reads Ogg Vorbis from the table.
 */
export const fileFormatName = (format: FileFormat): string =>
  format === 'unknown' ? S.current.fileFormatUnknown : (otherNames[format] ?? format.toUpperCase())
