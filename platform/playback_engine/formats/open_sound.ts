import type { Input, UrlSource } from 'mediabunny'
import { answerFor, type SoundBytes } from '../sound_bytes.ts'

const reading = {
  getRetryDelay: () => null,
  // What was read ahead and isn't wanted any more may fail.
  handleUnhandledError: () => {},
}

/** Finds the parts of a sound, whatever its format. */
export async function openSound(bytes: SoundBytes): Promise<Input> {
  // Takes a moment to load, which start-up can do without.
  const { ALL_FORMATS, Input, Logging, LogLevel, UrlSource } = await import('mediabunny')
  // It warns of what it finds in files.
  Logging.level = LogLevel.Errors
  const source: UrlSource = new UrlSource('http://sound/', {
    ...reading,
    fetchFn: async (_, init) =>
      answerFor(bytes, new Headers(init?.headers).get('range') ?? undefined, init?.signal),
  })
  return new Input({ source, formats: ALL_FORMATS })
}
