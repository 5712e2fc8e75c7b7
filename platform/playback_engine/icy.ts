import { isUtf8 } from 'node:buffer'

/** Not all stations know UTF-8. */
const textOf = (bytes: Buffer) =>
  isUtf8(bytes) ? bytes.toString() : new TextDecoder('windows-1252').decode(bytes)

/**
 * Takes the titles out of a radio stream: after every so many bytes of sound there is a length, in sixteens, and a text
 * of that length.
 */
export async function* withoutTitles(
  chunks: AsyncIterable<Uint8Array>,
  interval: number,
  onTitle: (title: string) => void,
): AsyncGenerator<Uint8Array> {
  let soundLeft = interval
  let text: { missing: number; parts: Uint8Array[] } | undefined
  for await (let chunk of chunks) {
    while (chunk.length > 0) {
      if (text) {
        const part = chunk.subarray(0, text.missing)
        text.parts.push(part)
        text.missing -= part.length
        chunk = chunk.subarray(part.length)
      } else if (soundLeft === 0) {
        text = { missing: (chunk[0] as number) * 16, parts: [] }
        chunk = chunk.subarray(1)
      } else {
        const sound = chunk.subarray(0, soundLeft)
        soundLeft -= sound.length
        chunk = chunk.subarray(sound.length)
        yield sound
      }
      if (text?.missing === 0) {
        const [, title] = /StreamTitle='(.*?)';/s.exec(textOf(Buffer.concat(text.parts))) ?? []
        if (title !== undefined) onTitle(title)
        text = undefined
        soundLeft = interval
      }
    }
  }
}
