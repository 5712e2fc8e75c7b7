/*
 * Limits a listen-later status to two words; other text fails to parse.
 */
import * as z from 'zod'

export const ListenLaterStatus = z.enum(['listenLater', 'played'])
export type ListenLaterStatus = z.infer<typeof ListenLaterStatus>
