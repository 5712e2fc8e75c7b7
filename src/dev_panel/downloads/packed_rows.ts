/** The rows of a long table in one text: a thread takes that over at once, but hundreds of thousands of texts one by one. */
export const packRows = (rows: readonly (readonly string[])[]): string =>
  rows.map(row => JSON.stringify(row)).join('\n')

export interface TableRows {
  readonly count: number
  at(index: number): readonly string[]
}

/** Each row is read when it is shown. */
export function unpackedRows(packed: string): TableRows {
  const lines = packed === '' ? [] : packed.split('\n')
  return { count: lines.length, at: index => JSON.parse(lines[index]!) }
}
