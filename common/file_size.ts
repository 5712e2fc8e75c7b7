const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB']

export const FileSize = {
  /** "1.5 GB". What is an exact number of its unit has no decimals. */
  getReadableSize(bytes: number, decimals = 1): string {
    const power = units.findLastIndex((_, power) => bytes >= 1024 ** power)
    const unit = 1024 ** Math.max(power, 0)
    return `${(bytes / unit).toFixed(bytes % unit === 0 ? 0 : decimals)} ${units[Math.max(power, 0)]}`
  },
}
