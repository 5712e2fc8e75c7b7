const padded = (value: number, digits = 2) => String(value).padStart(digits, '0')

/** Local time without a zone: "2026-01-31T09:05:00.000". For what people of this phone read. */
export function localDateText(date: Date): string {
  const day = [padded(date.getFullYear(), 4), padded(date.getMonth() + 1), padded(date.getDate())].join('-')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(value => padded(value)).join(':')
  return `${day}T${time}.${padded(date.getMilliseconds(), 3)}`
}
