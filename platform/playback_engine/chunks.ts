/** Fails now when the first part can't be had, not only when somebody reads it. */
export async function begun(chunks: AsyncGenerator<Uint8Array>): Promise<AsyncGenerator<Uint8Array>> {
  const { done, value } = await chunks.next()
  return done ? chunks : joined(value, chunks)
}

export async function* joined(
  first: Uint8Array,
  rest: AsyncIterator<Uint8Array>,
): AsyncGenerator<Uint8Array> {
  try {
    yield first
    yield* { [Symbol.asyncIterator]: () => rest }
  } finally {
    // Who leaves at the first part has not come to the rest.
    await rest.return?.()
  }
}

/** In bytes: who reads them gets no more at once. */
const gatheredSize = 128 * 1024

export async function* gathered(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
  let parts: Uint8Array[] = []
  let size = 0
  for await (const chunk of chunks) {
    parts.push(chunk)
    size += chunk.length
    if (size < gatheredSize) continue
    yield Buffer.concat(parts)
    parts = []
    size = 0
  }
  yield Buffer.concat(parts)
}
