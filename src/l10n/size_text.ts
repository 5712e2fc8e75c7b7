import { FileSize } from '#common/file_size.ts'
import { SystemLocaleNumberFormat } from './system_locale_number_format.ts'

const written = (value: number, decimals: number) =>
  SystemLocaleNumberFormat.decimalPatternWithSystemLocale({
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    useGrouping: false,
  }).format(value)

/** "1.5 GB", or "1,5 GB" where people write that. Logs have `FileSize`, which is the same everywhere. */
export const sizeText = (bytes: number, decimals?: number): string =>
  FileSize.getReadableSize(bytes, decimals, written)
