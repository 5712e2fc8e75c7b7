const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB']

export const FileSize = {
  /** "1.5 GB". What is an exact number of its unit has no decimals. */
  getReadableSize(
    bytes: number,
    decimals = 1,
    write = (value: number, decimals: number) => value.toFixed(decimals),
  ): string {
    const power = units.findLastIndex((_, power) => bytes >= 1024 ** power)
    const unit = 1024 ** Math.max(power, 0)
    return `${write(bytes / unit, bytes % unit === 0 ? 0 : decimals)} ${units[Math.max(power, 0)]}`
  },
}
