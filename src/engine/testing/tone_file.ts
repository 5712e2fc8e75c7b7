/*
 * Builds a mono 16-bit PCM WAV file in memory, a 44-byte header and then the samples, and writes
 * it to the temporary directory.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { directories } from '#platform/files/files.ts'

const sampleRate = 8000

/** A sound file on the phone with one tone, or with silence; gives its path. */
export function toneFile(name: string, seconds: number, frequency = 0): string {
  const length = Math.round(seconds * sampleRate)
  // Two bytes a sample: half a second is 4000 samples, so 8044 bytes.
  const file = Buffer.alloc(44 + length * 2)
  // The four spaces hold the place of the size written next.
  file.write('RIFF    WAVEfmt ', 'latin1')
  file.writeUInt32LE(file.length - 8, 4)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(sampleRate, 24)
  file.writeUInt32LE(sampleRate * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36, 'latin1')
  file.writeUInt32LE(length * 2, 40)
  for (let index = 0; index < length; index++) {
    // Frequency 0 makes every sine 0, hence silence; the peak of 8000 fits 16 bits.
    const sample = 8000 * Math.sin((2 * Math.PI * frequency * index) / sampleRate)
    file.writeInt16LE(Math.round(sample), 44 + index * 2)
  }
  const path = join(directories.temporary, name)
  writeFileSync(path, file)
  return path
}
