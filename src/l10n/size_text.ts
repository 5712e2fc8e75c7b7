/*
 * Lends `FileSize.getReadableSize` a short name, called without `FileSize` as `this`.
 */
import { FileSize } from '#common/file_size.ts'

export const sizeText = FileSize.getReadableSize
