const presentLanguages: Readonly<Record<string, string>> = {
  in: 'id',
  iw: 'he',
  ji: 'yi',
  jw: 'jv',
  mo: 'ro',
}
const presentCountries: Readonly<Record<string, string>> = {
  BU: 'MM',
  DD: 'DE',
  FX: 'FR',
  TP: 'TL',
  YD: 'YE',
  ZR: 'CD',
}

/** A language, perhaps as written in one script or spoken in one country. Withdrawn codes give their present ones. */
export class Locale {
  readonly languageCode: string
  readonly scriptCode: string | undefined
  readonly countryCode: string | undefined

  constructor(languageCode: string, more: { scriptCode?: string; countryCode?: string } = {}) {
    this.languageCode = presentLanguages[languageCode] ?? languageCode
    this.scriptCode = more.scriptCode
    this.countryCode = more.countryCode && (presentCountries[more.countryCode] ?? more.countryCode)
  }

  equals(other: unknown): boolean {
    return (
      other instanceof Locale &&
      other.languageCode === this.languageCode &&
      other.scriptCode === this.scriptCode &&
      other.countryCode === this.countryCode
    )
  }

  /** As catalogs are named: "en", "pt_BR", "zh_Hans". */
  toString(): string {
    return [this.languageCode, this.scriptCode, this.countryCode].filter(Boolean).join('_')
  }

  /** As the web and `Intl` want it: "en", "pt-BR", "zh-Hans". */
  toLanguageTag(): string {
    return this.toString().replaceAll('_', '-')
  }
}
