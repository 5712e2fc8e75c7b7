/**
 * Lays out rows as text, column by column: `render` formats and pads each column's cells to one
 * width, then turns the columns into lines framed by bars.
 */
export interface Column<Row> {
  readonly title: string
  readonly alignment: 'left' | 'right'
  readonly formatter: (row: Row) => string
}

/** Rows as a table for texts in a font whose letters are equally wide. */
export class PlainTextTable<Row> {
  readonly rows: readonly Row[]
  readonly columns: readonly Column<Row>[]

  constructor(rows: readonly Row[], columns: readonly Column<Row>[]) {
    this.rows = rows
    this.columns = columns
  }

  render(): string {
    const columns = this.columns.map(({ title, alignment, formatter }) => {
      const cells = [title, ...this.rows.map(formatter)].map(text => ` ${text} `)
      // The title counts too: `N` above `10` gives a width of 4, spaces included.
      const width = Math.max(...cells.map(cell => cell.length))
      const [header, ...others] = cells.map(cell =>
        alignment === 'left' ? cell.padEnd(width) : cell.padStart(width),
      )
      return [header, '-'.repeat(width), ...others]
    })
    // Two more than the rows, for the header and the dashes.
    const lines = Array.from({ length: this.rows.length + 2 }, (_, line) =>
      columns.map(column => column[line]),
    )
    return lines.map(cells => `|${cells.join('|')}|\n`).join('')
  }
}
