import type { CompositionsByForm } from '#src/server_answers/sections/composition_sections.ts'

const irregular = new Map([
  ['March', 'Marches'],
  ['Mass', 'Masses'],
  ['Rhapsody', 'Rhapsodies'],
  ['Ricercar', 'Ricercars'],
  ['Symphony', 'Symphonies'],
  ['Waltz', 'Waltzes'],
])

/** The heading of compositions of one form: "Symphonies". None for those of no form. */
export function compositionFormToPluralString({
  form,
  localizedForm,
}: Pick<CompositionsByForm, 'form' | 'localizedForm'>): string | undefined {
  if (form === undefined) return undefined
  return localizedForm?.localizedNamePlural ?? irregular.get(form) ?? `${form}s`
}
