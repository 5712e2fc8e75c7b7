/**
 * A number that stays a floating-point one where its kind matters: 3.0 and 3 are the same to JavaScript, but not to a
 * stored preference, an analytics property or a typed message.
 */
export class Double {
  readonly value: number

  constructor(value: number) {
    this.value = value
  }

  equals(other: unknown): boolean {
    return other instanceof Double && Object.is(other.value, this.value)
  }

  valueOf(): number {
    return this.value
  }

  /** Always with a decimal point: "45.0". */
  toString(): string {
    const text = String(this.value)
    return /^-?\d+$/.test(text) ? `${text}.0` : text
  }

  toJSON(): number {
    return this.value
  }
}
