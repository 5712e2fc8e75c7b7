/*
 * Describes the sections of the composition page, along with compositions grouped by form, which
 * the artist and genre pages show too. Parts form a tree of unlimited depth, so their type is
 * written by hand and their schema refers to itself.
 */
import * as z from 'zod'
import { orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { CompositionId } from '#src/records/object_id.ts'
import { TagJson } from '../tag_json.ts'

/** Such as "symphony". */
export const CompositionForm = z.object({
  name: z.string(),
  localizedName: orNone(z.string()),
  localizedNamePlural: orNone(z.string()),
})
export type CompositionForm = z.infer<typeof CompositionForm>

/**
 * Either name of the form may be missing, so a reader needs a fallback for a group with neither.
 * The composition page sends one such group by itself, other pages a list of them.
 */
export const CompositionsByForm = z.object({
  form: orNone(z.string()),
  localizedForm: orNone(CompositionForm),
  compositions: z.array(CompositionId),
})
export type CompositionsByForm = z.infer<typeof CompositionsByForm>

export const CompositionsByFormData = z.object({ forms: z.array(CompositionsByForm) })
export type CompositionsByFormData = z.infer<typeof CompositionsByFormData>

/** Part of a composition, which may have parts itself. */
export interface Part {
  sequenceNumber?: number | undefined
  title: string
  firstLine?: string | undefined
  role?: string | undefined
  parts: Part[]
}
/**
 * The annotation spares the compiler from inferring a type out of a schema that contains itself.
 * Interface and schema must therefore be changed together.
 */
export const Part: z.ZodType<Part> = z.object({
  sequenceNumber: orNone(wholeNumber),
  title: z.string(),
  firstLine: orNone(z.string()),
  role: orNone(z.string()),
  // Has to be a getter: a plain property would use `Part` while it is still being defined, and
  // throw. The list is required at each level, so a part without parts needs `parts: []`; `{
  // title: 'I' }` is refused.
  get parts() {
    return z.array(Part)
  },
})

export const CompositionPartsData = z.object({ parts: z.array(Part) })
export type CompositionPartsData = z.infer<typeof CompositionPartsData>

/** What only the composition's own page says of it. */
export const CompositionInfoData = z.object({
  compositionId: z.string(),
  lengthSeconds: orNone(wholeNumber),
  compositionStartDate: orNone(z.string()),
  compositionEndDate: orNone(z.string()),
  period: orNone(z.string()),
  form: orNone(z.string()),
  isClassical: orElse(z.boolean(), () => false),
  tags: orNone(z.array(TagJson)),
})
export type CompositionInfoData = z.infer<typeof CompositionInfoData>
