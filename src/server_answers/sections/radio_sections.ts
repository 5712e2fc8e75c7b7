/*
 * Describes the live radio sections, that is stations, categories and languages, as thin wrappers
 * that require their one key and leave the checks of stations and categories to the records they
 * import.
 */
import * as z from 'zod'
import { LiveRadioCategory, Station } from '#src/records/live_radio.ts'

export const StationsData = z.object({ stations: z.array(Station) })
export type StationsData = z.infer<typeof StationsData>

export const LiveRadioCategoriesData = z.object({ categories: z.array(LiveRadioCategory) })
export type LiveRadioCategoriesData = z.infer<typeof LiveRadioCategoriesData>

export const LiveRadioCategoryData = z.object({ category: LiveRadioCategory })
export type LiveRadioCategoryData = z.infer<typeof LiveRadioCategoryData>

export const LiveRadioLanguagesData = z.object({ languages: z.array(z.string()) })
export type LiveRadioLanguagesData = z.infer<typeof LiveRadioLanguagesData>
