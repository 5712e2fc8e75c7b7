/** The forms of a text for a count. Those that aren't given are served by `other`. */
export interface PluralForms<Text = string> {
  zero?: Text
  one?: Text
  two?: Text
  few?: Text
  many?: Text
  other: Text
}

export type Plural = <Text>(count: number, forms: PluralForms<Text>) => Text

/** How one language chooses the form for a count. Forms of a text need the rules of the language they are written in. */
export function pluralOf(languageTag: string): Plural {
  let rules: Intl.PluralRules | undefined
  const categoryOf = (count: number): keyof PluralForms => {
    // Asked for a language it doesn't know, Intl would take the rules of the machine's own.
    if (!rules && Intl.PluralRules.supportedLocalesOf(languageTag).length === 0) return 'other'
    rules ??= new Intl.PluralRules(languageTag)
    return rules.select(count)
  }

  return (count, forms) => {
    if (typeof count !== 'number') throw new TypeError(`A count must be a number, not ${count}`)
    // A form for exactly 0, 1 or 2 goes before any rule: few languages have a category for 0.
    const exact = count === 0 ? forms.zero : count === 1 ? forms.one : count === 2 ? forms.two : undefined
    if (exact !== undefined) return exact
    const category = categoryOf(count)
    return forms[category] ?? (category === 'two' ? forms.few : undefined) ?? forms.other
  }
}
